/** Keeps running workers referenced: some browsers garbage-collect the others in the middle of their work. */
const runningWorkers = new Set<Worker>();

/** Starts a worker, which runs until `endWorker`. */
export function startWorker(PageWorker: new () => Worker): Worker {
  const worker = new PageWorker();
  runningWorkers.add(worker);
  return worker;
}

export function endWorker(worker: Worker): void {
  worker.terminate();
  runningWorkers.delete(worker);
}
