import { type CSSProperties, type PointerEvent, type RefObject, useState } from 'react';
import type { CropView } from './crop_view';

type Point = { readonly x: number; readonly y: number };

/** What lets fingers move a picture under its frame; two of them also bring it closer. */
export function usePanZoom(frame: RefObject<HTMLElement | null>, view: CropView) {
  const [fingers] = useState(() => new Map<number, Point>());
  const release = (event: PointerEvent) => fingers.delete(event.pointerId);
  return {
    onPointerDown(event: PointerEvent) {
      event.currentTarget.setPointerCapture(event.pointerId);
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    },
    onPointerMove(event: PointerEvent) {
      const before = [...fingers.values()];
      if (!frame.current || !fingers.has(event.pointerId)) return;
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY });
      const now = [...fingers.values()];
      const { width, height } = frame.current.getBoundingClientRect();
      view.move(
        (middle(now).x - middle(before).x) / width,
        (middle(now).y - middle(before).y) / height,
      );
      if (now.length > 1) view.zoomTo((view.zoom * spread(now)) / (spread(before) || 1));
    },
    onPointerUp: release,
    onPointerCancel: release,
  };
}

/** Where the whole picture lies, so that the frame shows the view's part of it. */
export function placeUnderFrame({ area, picture }: CropView): CSSProperties {
  return {
    left: `${(-area.x / area.width) * 100}%`,
    top: `${(-area.y / area.height) * 100}%`,
    width: `${(picture.width / area.width) * 100}%`,
    height: `${(picture.height / area.height) * 100}%`,
  };
}

function middle(points: readonly Point[]): Point {
  const sum = points.reduce((all, { x, y }) => ({ x: all.x + x, y: all.y + y }));
  return { x: sum.x / points.length, y: sum.y / points.length };
}

function spread([first, second]: readonly Point[]): number {
  return Math.hypot(first!.x - second!.x, first!.y - second!.y);
}
