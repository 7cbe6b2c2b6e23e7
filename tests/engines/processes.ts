import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const cleanups: (() => void)[] = [];
process.once('exit', stopAll);

/** Ends all that was started here, and takes away what it has written. */
export function stopAll(): void {
  for (const end of cleanups.splice(0).reverse()) end();
}

/** Where programs find nothing of other ones: the environment for those that belong together. */
export function makeHome(): Record<'HOME' | 'TMPDIR' | 'XDG_RUNTIME_DIR', string> {
  const folder = mkdtempSync(join(tmpdir(), 'phone-'));
  cleanups.push(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  return { HOME: folder, TMPDIR: folder, XDG_RUNTIME_DIR: folder };
}

/** Runs a program, and resolves with what it says when it is ready, or at once. */
export function start(
  command: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  ready = /^/,
): Promise<string> {
  // A group of its own: browsers are many processes.
  const program = spawn(command, args, { env: { ...process.env, ...env }, detached: true });
  cleanups.push(() => {
    try {
      process.kill(-program.pid!, 'SIGKILL');
    } catch {
      // All of it has ended by itself.
    }
  });
  return new Promise((resolve, reject) => {
    let output = '';
    const readOutput = (chunk: Buffer | string) => {
      output += chunk;
      const match = ready.exec(output);
      if (match) resolve(match[1] ?? '');
    };
    readOutput('');
    program.stdout.on('data', readOutput);
    program.stderr.on('data', readOutput);
    program.once('error', reject);
    program.once('exit', () => reject(new Error(`${command} has ended:\n${output}`)));
  });
}
