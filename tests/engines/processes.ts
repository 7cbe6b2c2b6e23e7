import { spawn } from 'node:child_process';

const running = new Set<() => void>();
process.once('exit', () => {
  for (const end of running) end();
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.once(signal, () => process.exit(1));
}

/**
 * Runs a program until `end` is called or this process ends, with all that it has started itself.
 * Resolves with what it says when it is ready.
 */
export async function start(
  command: string,
  args: string[],
  ready: RegExp,
  env: NodeJS.ProcessEnv = {},
): Promise<{ said: string; end(): void }> {
  const program = spawn(command, args, {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
    // A group of its own: browsers are many processes.
    detached: true,
  });
  const end = () => {
    running.delete(end);
    try {
      process.kill(-program.pid!, 'SIGKILL');
    } catch {
      // All of it has ended already.
    }
  };
  running.add(end);
  let told = '';
  const said = await new Promise<string>((resolve, reject) => {
    const read = (chunk: Buffer | string) => {
      told += chunk;
      const match = ready.exec(told);
      if (match) resolve(match[1] ?? '');
    };
    read('');
    program.stdout.on('data', read);
    program.stderr.on('data', read);
    program.once('error', reject);
    program.once('exit', () => reject(new Error(`${command} has ended:\n${told}`)));
  });
  return { said, end };
}
