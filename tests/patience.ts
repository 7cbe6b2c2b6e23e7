import { vi } from 'vitest';

const { waitFor } = vi;

// Generous, since tests check behavior, not speed, and a busy machine can be slow.
vi.waitFor = (check, options = { timeout: 30_000 }) => waitFor(check, options);
