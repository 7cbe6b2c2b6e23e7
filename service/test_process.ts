import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

/** A service in its own process, whose state tests can't access. */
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

// Runs in the child process.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const { startService } = await import('./service');
  const { url, tcpPort } = await startService();
  process.send?.({ url, tcpPort });
  // The parent process may have crashed without stopping this one.
  process.once('disconnect', () => process.exit());
}
