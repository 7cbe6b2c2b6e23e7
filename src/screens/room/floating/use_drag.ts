import { type CSSProperties, type PointerEvent, useRef, useState } from 'react';
import { useRoom } from '../room_context';

/** Smaller movements count as part of a tap. */
const DRAG_THRESHOLD_PX = 6;

/**
 * Makes a panel draggable by its header, within the surrounding element. `place` is null until the
 * first drag. After that, it is the style for a grid that fills the surrounding element and keeps
 * the panel inside. While there is too little height for dragging, the panel returns to its docked
 * position.
 */
export function useDrag() {
  const { canDrag } = useRoom().windows;
  const [place, setPlace] = useState<CSSProperties | null>(null);
  const drag = useRef({ x: 0, y: 0, left: 0, top: 0, isDragging: false });

  const onPointerDown = ({
    currentTarget,
    clientX: x,
    clientY: y,
    pointerId,
    target,
  }: HeadPointerEvent) => {
    if (!canDrag || (target instanceof Element && target.closest('button'))) return;
    const containerRect = currentTarget.offsetParent!.getBoundingClientRect();
    const headRect = currentTarget.getBoundingClientRect();
    drag.current = {
      x,
      y,
      left: headRect.left - containerRect.left,
      top: headRect.top - containerRect.top,
      isDragging: false,
    };
    currentTarget.setPointerCapture(pointerId);
  };

  const onPointerMove = ({ currentTarget, clientX, clientY, pointerId }: HeadPointerEvent) => {
    if (!currentTarget.hasPointerCapture(pointerId)) return;
    const dragStart = drag.current;
    const [right, down] = [clientX - dragStart.x, clientY - dragStart.y];
    dragStart.isDragging ||= Math.hypot(right, down) > DRAG_THRESHOLD_PX;
    if (!dragStart.isDragging) return;
    setPlace({
      gridTemplateColumns: gridTrack(dragStart.left + right),
      gridTemplateRows: gridTrack(dragStart.top + down),
    });
  };

  return { place: canDrag ? place : null, handle: { onPointerDown, onPointerMove } };
}

type HeadPointerEvent = PointerEvent<HTMLElement>;

/** The grid track before the panel. It shrinks if there isn't enough space for the panel after it. */
function gridTrack(offset: number): string {
  return `minmax(0, ${Math.max(0, offset)}px) max-content`;
}
