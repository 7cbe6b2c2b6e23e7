declare function setImmediate(run: () => void): void;

/** Waits until pending promises have settled, including those that they start. */
export async function settle(): Promise<void> {
  for (let round = 0; round < 5; round++) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}
