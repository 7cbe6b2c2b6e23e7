/** Settles like the work, or rejects if the work takes longer than this. */
export function withTimeout<T>(milliseconds: number, work: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Timed out')), milliseconds);
    work.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}
