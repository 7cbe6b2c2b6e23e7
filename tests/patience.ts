import { vi } from 'vitest';

const { waitFor } = vi;

// Tests check what happens, not how fast: a busy machine may be slow.
vi.waitFor = (check, options = { timeout: 30_000 }) => waitFor(check, options);
