/**
 * Resolves in a task of its own: everything that settled promises have set going is done by then.
 * Unlike a timer it isn't slowed down in a hidden page.
 */
export function nextTask(): Promise<void> {
  // While somebody types on a slow phone, an ordinary task waits for up to half a second.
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
