import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { root } from './install.mjs';

const FOLDER = join(root, '.cache');
const LOCK_FILE = join(FOLDER, 'build_lock');
/** An older lock belongs to a process that has ended, even if another process now has the same id. */
const MAX_LOCK_AGE_MS = 10 * 60_000;

/** Calls `run` while no other process is installing or building in this folder, since they would interfere. */
export async function withBuildLock(run) {
  mkdirSync(FOLDER, { recursive: true });
  while (!acquireLock()) await setTimeout(200);
  try {
    return run();
  } finally {
    rmSync(LOCK_FILE, { force: true });
  }
}

function acquireLock() {
  try {
    writeFileSync(LOCK_FILE, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    if (isStale()) rmSync(LOCK_FILE, { force: true });
    return false;
  }
}

/** Whether the process that holds the lock has ended without releasing it. */
function isStale() {
  try {
    const holder = Number(readFileSync(LOCK_FILE, 'utf8'));
    const age = Date.now() - statSync(LOCK_FILE).mtimeMs;
    if (holder === process.pid || age > MAX_LOCK_AGE_MS) return true;
    // The file may not contain the process id yet.
    if (holder) process.kill(holder, 0);
    return false;
  } catch (error) {
    return error.code === 'ESRCH';
  }
}
