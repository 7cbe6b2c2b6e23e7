declare function setImmediate(run: () => void): void;

/** Lets promises settle, and what they start in turn. */
export async function settle(): Promise<void> {
  for (let turn = 0; turn < 5; turn++) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}
