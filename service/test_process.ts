import { fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { startService } from './service';

/** Where a service that runs in a process of its own is found. */
export interface SeparateService {
  readonly url: string;
  readonly tcpPort: number;
  close(): Promise<void>;
}

export async function startSeparateService(): Promise<SeparateService> {
  const child = fork(fileURLToPath(import.meta.url), { execArgv: ['--import', 'tsx'] });
  const [found] = await once(child, 'message');
  const close = async () => {
    child.kill();
    await once(child, 'exit');
  };
  return { ...found, close };
}

// In the process of its own.
if (process.argv[1] === fileURLToPath(import.meta.url) && process.send) {
  const { url, tcpPort } = await startService();
  process.send({ url, tcpPort });
}
