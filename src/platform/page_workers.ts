/**
 * References all running workers, because some browsers garbage-collect unreferenced workers in the
 * middle of their work.
 */
const runningWorkers = new Set<Worker>();

/** Starts a worker that runs until `endWorker` is called. */
export function startWorker(PageWorker: new () => Worker): Worker {
  const worker = new PageWorker();
  runningWorkers.add(worker);
  return worker;
}

export function endWorker(worker: Worker): void {
  worker.terminate();
  runningWorkers.delete(worker);
}
