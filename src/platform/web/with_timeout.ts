/** Settles like the given promise, or rejects if that takes longer than the timeout. */
export function withTimeout<T>(milliseconds: number, work: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('Timed out')), milliseconds);
    work.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}
