import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const cleanups: (() => void)[] = [];
process.once('exit', stopAll);

/** Ends all programs that were started here, and deletes their files. */
export function stopAll(): void {
  for (const end of cleanups.splice(0).reverse()) end();
}

/**
 * Creates an empty home directory. Returns the environment for programs that share
 * it, isolated from all others.
 */
export function makeHome(): Record<'HOME' | 'TMPDIR' | 'XDG_RUNTIME_DIR', string> {
  const folder = mkdtempSync(join(tmpdir(), 'phone-'));
  cleanups.push(() => rmSync(folder, { recursive: true, force: true, maxRetries: 10 }));
  return { HOME: folder, TMPDIR: folder, XDG_RUNTIME_DIR: folder };
}

/**
 * Starts a program. Resolves once the output matches `ready`, with its
 * first group. By default, resolves immediately.
 */
export function start(
  command: string,
  args: string[],
  env: NodeJS.ProcessEnv,
  ready = /^/,
): Promise<string> {
  // Uses a separate process group, since browsers consist of many processes.
  const program = spawn(command, args, { env: { ...process.env, ...env }, detached: true });
  cleanups.push(() => {
    try {
      process.kill(-program.pid!, 'SIGKILL');
    } catch {
      // All processes in the group have already ended.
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
