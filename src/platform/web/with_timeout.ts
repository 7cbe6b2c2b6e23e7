/** Settles like the work, or rejects if that takes longer. */
export function withTimeout<T>(milliseconds: number, work: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Timed out')), milliseconds);
    work.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}
