/**
 * Resolves in a new task, after all callbacks of settled promises have run. Unlike a timer, it
 * isn't throttled in a hidden page.
 */
export function nextTask(): Promise<void> {
  // While the user types on a slow phone, an ordinary task can be delayed by up to half a second.
  if ('scheduler' in globalThis && !document.hidden) {
    return scheduler.postTask(() => {}, { priority: 'user-blocking' });
  }
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
