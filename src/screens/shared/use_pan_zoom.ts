/*
 * Translates pointer events into changes of a `CropView`, and such a view into the styles that
 * place the picture. Each move compares the pointers before and after the event: the shift of
 * their center moves the picture, and the change in their distance zooms it.
 */
import { type CSSProperties, type PointerEvent, type RefObject, useState } from 'react';
import type { CropView } from './crop_view';

type Point = { readonly x: number; readonly y: number };

/** Pointer handlers for a picture behind a frame. One finger moves the picture; two fingers move and zoom it. */
export function usePanZoom(frame: RefObject<HTMLElement | null>, view: CropView) {
  // Changed in place, so that the handlers of every render share the same pointers and tracking
  // them causes no render.
  const [pointers] = useState(() => new Map<number, Point>());
  const removePointer = (event: PointerEvent) => pointers.delete(event.pointerId);
  return {
    onPointerDown(event: PointerEvent) {
      // Keeps the events of this pointer coming when it leaves the frame, so that its release is
      // still noticed.
      event.currentTarget.setPointerCapture(event.pointerId);
      pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
    },
    onPointerMove(event: PointerEvent) {
      const previous = [...pointers.values()];
      // A mouse that hovers without being pressed isn't in the map. This also ensures that
      // `centerOf` gets at least one point, without which its `reduce` would throw.
      if (!frame.current || !pointers.has(event.pointerId)) return;
      pointers.set(event.pointerId, { x: event.clientX, y: event.clientY });
      const current = [...pointers.values()];
      // Moves are given as fractions of the frame: 30px in a frame 300px wide is 0.1.
      const { width, height } = frame.current.getBoundingClientRect();
      view.move(
        (centerOf(current).x - centerOf(previous).x) / width,
        (centerOf(current).y - centerOf(previous).y) / height,
      );
      // Fingers that go from 100px to 150px apart multiply the zoom by 1.5. The fallback to 1
      // avoids dividing by zero if both were at the same point.
      if (current.length > 1)
        view.zoomTo((view.zoom * distanceBetween(current)) / (distanceBetween(previous) || 1));
    },
    onPointerUp: removePointer,
    onPointerCancel: removePointer,
  };
}

/** Scales and positions the picture so that the frame shows the selected area. */
export function croppedPictureStyle({ area, picture }: CropView): CSSProperties {
  // Percentages of the frame: for a picture 400 wide and an area 200 wide that starts at 100, the
  // width is 200% and `left` is -50%, so the middle half fills the frame.
  return {
    left: `${(-area.x / area.width) * 100}%`,
    top: `${(-area.y / area.height) * 100}%`,
    width: `${(picture.width / area.width) * 100}%`,
    height: `${(picture.height / area.height) * 100}%`,
  };
}

function centerOf(points: readonly Point[]): Point {
  const sum = points.reduce((total, { x, y }) => ({ x: total.x + x, y: total.y + y }));
  return { x: sum.x / points.length, y: sum.y / points.length };
}

/**
 * Further fingers affect only the center. A map keeps the place of an updated key, so both lists
 * start with the same two pointers.
 */
function distanceBetween([first, second]: readonly Point[]): number {
  return Math.hypot(first!.x - second!.x, first!.y - second!.y);
}
