import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

/** The room service as clients mostly meet it: somewhere else, with nothing inside to reach for. */
export async function startServiceProcess() {
  const child = fork(fileURLToPath(import.meta.url), { execArgv: ['--import', 'tsx'] });
  const [{ url, tcpPort }] = await Promise.race([
    once(child, 'message'),
    once(child, 'exit').then(([code]) => {
      throw new Error(`The service has ended with ${code}`);
    }),
  ]);
  const close = async () => {
    child.kill();
    if (child.exitCode === null && child.signalCode === null) await once(child, 'exit');
  };
  return { url: String(url), tcpPort: Number(tcpPort), close };
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { startService } = await import('../service/service');
  const { url, tcpPort } = await startService();
  process.send?.({ url, tcpPort });
  // Whoever wanted it may be gone without a word.
  process.once('disconnect', () => process.exit());
}
