// drag.ts: things that move with the pointer held on them. A finger comes down on them also to scroll the page: it counts
// once it has gone sideways, or lifts where it came down.

import { clamp01 } from '../core/maths';

export interface Drag {
  /** Where the pointer is, px in the page: it may have left the thing. */
  to(x: number, y: number): void;
  /** The browser has taken the pointer for something else: nothing has happened. */
  undo(): void;
}

interface Held {
  readonly id: number; // of the pointer
  readonly x: number; // px, where it came down
  readonly y: number;
  drag: Drag | null; // none while it doesn't count
}

const SLIP = 6; // px that a finger may roll

/**
 * `begin` hears where the pointer came down, as soon as it counts. Other pointers wait until it is gone. What is dragged
 * `freely`, also up and down, scrolls no page.
 */
export function onDrag(el: HTMLElement, begin: (x: number, y: number) => Drag, freely = false): void {
  let held: Held | null = null;
  const follow = (by: Held, { clientX, clientY }: PointerEvent) => {
    by.drag ??= begin(by.x, by.y);
    by.drag.to(clientX, clientY);
  };
  el.style.touchAction = freely ? 'none' : 'pan-y';
  el.addEventListener('pointerdown', (event) => {
    if (event.button !== 0 || (held && el.hasPointerCapture(held.id))) return;
    event.preventDefault();
    el.setPointerCapture(event.pointerId);
    held = { id: event.pointerId, x: event.clientX, y: event.clientY, drag: null };
    if (freely || event.pointerType !== 'touch') follow(held, event);
  });
  el.addEventListener('pointermove', (event) => {
    if (held?.id === event.pointerId && (held.drag || goesAside(held, event))) follow(held, event);
  });
  el.addEventListener('pointerup', (event) => {
    if (held?.id !== event.pointerId) return;
    if (held.drag || isTap(held, event)) follow(held, event);
    held = null;
  });
  el.addEventListener('pointercancel', ({ pointerId }) => {
    if (held?.id !== pointerId) return;
    held.drag?.undo();
    held = null;
  });
}

/** px sideways, and up or down. */
const way = ({ x, y }: Held, event: PointerEvent) => [
  Math.abs(event.clientX - x),
  Math.abs(event.clientY - y),
];

/** As browsers tell it from scrolling. */
function goesAside(held: Held, event: PointerEvent): boolean {
  const [aside, up] = way(held, event);
  return aside >= SLIP && aside > up;
}

const isTap = (held: Held, event: PointerEvent) => Math.max(...way(held, event)) < SLIP;

/**
 * Tells how far across and down the field the pointer is, 0 to 1. `keep` remembers how things are, and returns what brings
 * them back.
 */
export function onDragWithin(
  field: HTMLElement,
  tell: (across: number, down: number) => void,
  keep: () => () => void,
  freely = false,
): void {
  const begin = () => {
    const { left, top, width, height } = field.getBoundingClientRect(); // once: its page may leave before the pointer does
    const to = (x: number, y: number) => tell(clamp01((x - left) / width), clamp01((y - top) / height));
    return { to, undo: keep() };
  };
  onDrag(field, begin, freely);
}
