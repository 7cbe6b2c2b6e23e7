declare function setImmediate(run: () => void): void;

/** Lets promises settle, including those that they start. */
export async function settle(): Promise<void> {
  for (let round = 0; round < 5; round++) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}
