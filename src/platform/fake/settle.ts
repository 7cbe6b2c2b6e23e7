declare function setImmediate(run: () => void): void;

/** Lets promises settle, and what they start in turn. */
export async function settle(): Promise<void> {
  for (let round = 0; round < 5; round++) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}
