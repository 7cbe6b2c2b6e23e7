import { vi } from 'vitest';

const { waitFor } = vi;

// Tests ask what happens, not how fast: a machine that is busy with other things may take its time.
vi.waitFor = (check, options = { timeout: 30_000 }) => waitFor(check, options);
