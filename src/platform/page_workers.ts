/** All that work for the page. Some browsers throw away whom nothing refers to, in the middle of their work. */
const working = new Set<Worker>();

/** Has somebody work beside the page until `endWorker`. */
export function startWorker(PageWorker: new () => Worker): Worker {
  const worker = new PageWorker();
  working.add(worker);
  return worker;
}

export function endWorker(worker: Worker): void {
  worker.terminate();
  working.delete(worker);
}
