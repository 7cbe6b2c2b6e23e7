import { Component, type ComponentProps, createRef } from 'react';

const TAP_PAUSE_MS = 500;

interface Layout {
  /** The visible rows, with their distance from the top of the screen. */
  readonly rows: ReadonlyMap<Element, number>;
  readonly sheetHeight: number | undefined;
}

/**
 * A list of people with buttons to answer them. When somebody is added or removed, a finger may be
 * about to tap the row that was there before: each row that is new in its place is pale for a moment
 * and ignores taps. Keys and screen readers work immediately.
 */
export class PersonList extends Component<ComponentProps<'ul'>> {
  private readonly list = createRef<HTMLUListElement>();

  override getSnapshotBeforeUpdate(): Layout {
    return this.measureLayout();
  }

  override componentDidUpdate(_props: unknown, _state: unknown, before: Layout) {
    for (const [row, top] of this.measureLayout().rows) {
      const distance = Math.abs(top - (before.rows.get(row) ?? Number.POSITIVE_INFINITY));
      // A row may move by a pixel, when it gets or loses the line above it.
      if (distance > 1)
        row.animate({ opacity: [0.4, 1], pointerEvents: ['none', 'none'] }, TAP_PAUSE_MS);
    }
    // Keeps the sheet's height for a moment: if it became lower at once, a tap could miss it and close it.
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
