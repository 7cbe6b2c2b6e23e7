/*
 * Runs the real app in a child process and closes one of its outputs, to check that failed log
 * writes don't end it.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { afterEach, expect, test } from 'vitest';
import { cleanUp, createTempDirectory } from './testing';

afterEach(cleanUp);

/** Keeps writing to both outputs, and notifies the test each time. */
const KEEP_LOGGING = `data:text/javascript,setInterval(() => {
  console.log('a line');
  console.error('a line');
  process.send('logged');
}, 10)`;

test.each(['stdout', 'stderr'] as const)(
  'the app keeps running after its %s was closed',
  async (output) => {
    const env = {
      SERVICE_URL: 'http://127.0.0.1',
      PORT: '0',
      PICTURE_DIRECTORY: await createTempDirectory(),
    };
    const app = fork(new URL('./main.ts', import.meta.url), {
      execArgv: ['--import', 'tsx', '--import', KEEP_LOGGING],
      env: { ...process.env, ...env },
      silent: true,
    });
    // Listening starts early, so an exit at any later point is noticed.
    const exit = once(app, 'exit');
    for await (const line of createInterface(app.stdout!)) if (line.includes('is running')) break;
    app[output]!.destroy();
    // Ten more messages show that the app survived several failed writes. If it exits instead, the
    // race ends the wait, and the check of `exitCode` fails.
    for (let lines = 0; lines < 10; lines++) await Promise.race([once(app, 'message'), exit]);
    expect(app.exitCode).toBeNull();
    app.kill();
    await exit;
  },
);
