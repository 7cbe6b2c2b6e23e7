import type { Copies } from '../copies';

/** The test plays the other copies of the app. */
export class FakeCopies implements Copies {
  /** Names that another copy has. */
  readonly elsewhere = new Set<string>();
  /** Names that this copy has, with what tells it that they are lost. */
  readonly here = new Map<string, () => void>();

  async claim(name: string, { takesOver, onLost }: Parameters<Copies['claim']>[1]) {
    if (this.elsewhere.has(name) && !takesOver) return null;
    this.elsewhere.delete(name);
    this.here.set(name, onLost);
    return () => void this.here.delete(name);
  }

  /** Another copy takes over whatever this one has. */
  takeAll(): void {
    for (const [name, onLost] of this.here) {
      this.here.delete(name);
      this.elsewhere.add(name);
      onLost();
    }
  }
}
