import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

/** A service as clients mostly meet it: in a process of its own, with nothing inside to reach for. */
export interface SeparateService {
  readonly url: string;
  readonly tcpPort: number;
  close(): Promise<void>;
}

export async function startSeparateService(): Promise<SeparateService> {
  const child = fork(fileURLToPath(import.meta.url), { execArgv: ['--import', 'tsx'] });
  const exit = once(child, 'exit');
  const [addresses] = await Promise.race([
    once(child, 'message'),
    exit.then(([code]) => {
      throw new Error(`The service has ended with ${code}`);
    }),
  ]);
  const close = async () => {
    child.kill();
    await exit;
  };
  return { ...addresses, close };
}

// In the process of its own.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { startService } = await import('./service');
  const { url, tcpPort } = await startService();
  process.send?.({ url, tcpPort });
  // Whoever wanted it may be gone without a word.
  process.once('disconnect', () => process.exit());
}
