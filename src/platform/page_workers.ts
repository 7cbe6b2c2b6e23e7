/** All that work for the page. Some browsers throw away whom nothing refers to, in the middle of their work. */
const runningWorkers = new Set<Worker>();

/** Has somebody work beside the page until `endWorker`. */
export function startWorker(PageWorker: new () => Worker): Worker {
  const worker = new PageWorker();
  runningWorkers.add(worker);
  return worker;
}

export function endWorker(worker: Worker): void {
  worker.terminate();
  runningWorkers.delete(worker);
}
