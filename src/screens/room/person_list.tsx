import { Component, type ComponentProps, createRef } from 'react';

const PAUSE_MS = 500;

interface Places {
  /** How far down the screen each row stands. */
  readonly rows: ReadonlyMap<Element, number>;
  /** Of all that the list stands in. */
  readonly height: number;
}

/**
 * People whom the user answers. Where somebody has come or gone, a finger may be on its way to whoever stood there: each
 * row that is new in its place is pale for a moment, and takes no touch. Keys and screen readers needn't wait.
 */
export class PersonList extends Component<ComponentProps<'ul'>> {
  private readonly list = createRef<HTMLUListElement>();

  override getSnapshotBeforeUpdate(): Places {
    return this.places();
  }

  override componentDidUpdate(_props: unknown, _state: unknown, before: Places) {
    for (const [row, top] of this.places().rows) {
      const way = Math.abs(top - (before.rows.get(row) ?? Number.POSITIVE_INFINITY));
      // A row may only get or lose the line above it.
      if (way > 1) row.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, PAUSE_MS);
    }
    // Beside a sheet that has become lower, a tap would close it.
    const minHeight = `${before.height}px`;
    this.surroundings.animate({ minHeight: [minHeight, minHeight] }, PAUSE_MS);
  }

  override render() {
    return <ul {...this.props} ref={this.list} />;
  }

  private get surroundings(): HTMLElement {
    return this.list.current!.parentElement!;
  }

  private places(): Places {
    const rows = [...this.list.current!.children].map((place) => place.firstElementChild!);
    return {
      rows: new Map(rows.map((row) => [row, row.getBoundingClientRect().top])),
      height: this.surroundings.offsetHeight,
    };
  }
}
