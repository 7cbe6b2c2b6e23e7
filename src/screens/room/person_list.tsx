import { Component, type ComponentProps, createRef } from 'react';

const TAP_PAUSE_MS = 500;

interface Layout {
  /** The visible rows, with their distance from the top of the screen. */
  readonly rows: ReadonlyMap<Element, number>;
  readonly sheetHeight: number | undefined;
}

/**
 * A list of people with buttons for responding to them. When somebody is added or removed, rows move,
 * and the user might tap the wrong one. So rows that have just appeared or moved are dimmed and ignore
 * taps for a moment. Keyboards and screen readers can use them immediately.
 */
export class PersonList extends Component<ComponentProps<'ul'>> {
  private readonly list = createRef<HTMLUListElement>();

  override getSnapshotBeforeUpdate(): Layout {
    return this.measureLayout();
  }

  override componentDidUpdate(_props: unknown, _state: unknown, before: Layout) {
    for (const [row, top] of this.measureLayout().rows) {
      const distance = Math.abs(top - (before.rows.get(row) ?? Number.POSITIVE_INFINITY));
      // A row may move by a pixel when the border above it appears or disappears.
      if (distance > 1)
        row.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, TAP_PAUSE_MS);
    }
    // Keeps the sheet's height for a moment. If it shrank immediately, a tap could miss the sheet
    // and close it.
    const minHeight = `${before.sheetHeight}px`;
    this.sheet?.animate({ minHeight: [minHeight, minHeight] }, TAP_PAUSE_MS);
  }

  override render() {
    return <ul {...this.props} ref={this.list} />;
  }

  private get sheet(): HTMLElement | null {
    return this.list.current!.closest<HTMLElement>('[role=dialog] > *');
  }

  private measureLayout(): Layout {
    const rows = new Map<Element, number>();
    const view = this.list.current!.getBoundingClientRect();
    for (const row of this.list.current!.children) {
      const { top, bottom } = row.getBoundingClientRect();
      if (bottom > view.top && top < view.bottom) rows.set(row.firstElementChild!, top);
    }
    return { rows, sheetHeight: this.sheet?.offsetHeight };
  }
}
