import { makeAutoObservable, observableRef } from 'mobx';
import type { ReactNode } from 'react';
import { onBack } from '../../ui/back';

interface OpenPage {
  readonly key: number;
  readonly name: string;
  readonly content: ReactNode;
  readonly close: () => void;
}

/** The pages that are open above the list of games, the last one on top. */
class GamePages {
  open: readonly OpenPage[] = [];
  private lastKey = 0;

  constructor() {
    makeAutoObservable(this, { open: observableRef });
  }

  /** Resolves when the user has come back from the page. A page with a name replaces the last one. */
  show(content: ReactNode, name = ''): Promise<void> {
    if (name) this.open.find((page) => page.name === name)?.close();
    this.lastKey += 1;
    const key = this.lastKey;
    return new Promise((resolve) => {
      const close = () => {
        forgetBack();
        this.forget(key);
        resolve();
      };
      const forgetBack = onBack(close);
      this.add({ key, name, content, close });
    });
  }

  closeAll(): void {
    for (const page of this.open) page.close();
  }

  private add(page: OpenPage): void {
    this.open = [...this.open, page];
  }

  private forget(key: number): void {
    this.open = this.open.filter((page) => page.key !== key);
  }
}

export const gamePages = new GamePages();
