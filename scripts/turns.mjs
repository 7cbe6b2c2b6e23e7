import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { root } from './install.mjs';

const FOLDER = join(root, '.cache');
const TURN = join(FOLDER, 'turn');
/** Whoever holds it longer is another process with the number of one that has ended. */
const LONGEST_TURN_MS = 10 * 60_000;

/** Installs and builds of the same folder would break each other: each waits for the one before it. */
export async function inTurn(work) {
  mkdirSync(FOLDER, { recursive: true });
  while (!takeTurn()) await setTimeout(200);
  try {
    return work();
  } finally {
    rmSync(TURN, { force: true });
  }
}

function takeTurn() {
  try {
    writeFileSync(TURN, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    if (isOver()) rmSync(TURN, { force: true });
    return false;
  }
}

/** Whether the process that has the turn ended without giving it back. */
function isOver() {
  try {
    const holder = Number(readFileSync(TURN, 'utf8'));
    const age = Date.now() - statSync(TURN).mtimeMs;
    if (holder === process.pid || age > LONGEST_TURN_MS) return true;
    // Its number may not be written yet.
    if (holder) process.kill(holder, 0);
    return false;
  } catch (error) {
    return error.code === 'ESRCH';
  }
}
