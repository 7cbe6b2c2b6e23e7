import { Component, type ComponentProps, createRef } from 'react';

const PAUSE_MS = 500;

type Places = ReadonlyMap<Element, number>;

/**
 * People whom the user answers. Where somebody has come or gone, each row that is new in its place takes no touch for a
 * moment: a finger on its way was for whoever stood there. Keys and screen readers needn't wait.
 */
export class PersonList extends Component<ComponentProps<'ul'>> {
  private readonly list = createRef<HTMLUListElement>();

  override getSnapshotBeforeUpdate(): Places {
    return this.places();
  }

  override componentDidUpdate(_props: unknown, _state: unknown, before: Places) {
    for (const [row, top] of this.places()) {
      const way = Math.abs(top - (before.get(row) ?? Number.POSITIVE_INFINITY));
      // A row may only get or lose the line above it.
      if (way > 1) row.animate({ pointerEvents: ['none', 'none'] }, PAUSE_MS);
    }
  }

  override render() {
    return <ul {...this.props} ref={this.list} />;
  }

  /** How far down the screen each row stands. */
  private places(): Places {
    const rows = [...this.list.current!.children].map((place) => place.firstElementChild!);
    return new Map(rows.map((row) => [row, row.getBoundingClientRect().top]));
  }
}
