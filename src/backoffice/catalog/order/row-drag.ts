/*
 * Follows one pressed handle until its drag ends: finds the row under the pointer, marks the side
 * where the dragged row would land, and scrolls near the edges. Pointer moves and the frame loop
 * share the last position, so the target can be found anew while the pointer rests and the list
 * scrolls. Nothing is reordered here; the caller asks for the landing and then ends the drag.
 */
import { scrollAtEdge } from './edge-scroll';
import { type OrderedRows, rowAround } from './ordered-rows';

/** Pixels; less is a press that trembled. */
const DRAG_BEGINS = 6;

const MARKS = ['catalog-drop-before', 'catalog-drop-after'];

/** Where a row would land. */
export interface Landing {
  row: HTMLElement;
  target: HTMLElement;
  after: boolean;
}

/** One press on a handle, until the pointer is lifted. */
export interface RowDrag {
  pointer: number;
  move: (event: PointerEvent) => void;
  /** Null when the row stays where it is. */
  landing: () => Landing | null;
  end: () => void;
}

/** `gone` is called when the list was drawn anew under the pointer. */
export function beginRowDrag(
  { pointerId, clientX, clientY }: PointerEvent,
  handle: HTMLElement,
  container: HTMLElement,
  rows: OrderedRows,
  gone: () => void,
): RowDrag {
  const row = rowAround(handle)!;
  const start = { x: clientX, y: clientY };
  let at = start;
  let isActive = false;
  let frame = 0;
  let target: HTMLElement | null = null;
  let after = false;

  const clearMarks = () => {
    for (const marked of container.querySelectorAll(MARKS.map(mark => `.${mark}`).join()))
      marked.classList.remove(...MARKS);
  };
  const findTarget = () => {
    clearMarks();
    target = isActive ? rowAt(at.x, at.y, container, rows) : null;
    // A row of another group is no target, so it gets no mark and landing gives null.
    if (target && !rows.areTogether(row, target)) target = null;
    if (!target) return;
    const { top, height } = target.getBoundingClientRect();
    // For a row from 140 to 160 the middle is 150: 145 lands before it, 150 already after it.
    after = at.y >= top + height / 2;
    if (target !== row) target.classList.add(MARKS[after ? 1 : 0]!);
  };
  const follow = () => {
    // Returning without asking for another frame also stops the loop.
    if (!container.isConnected || !row.isConnected) return gone();
    if (scrollAtEdge(container, at.y)) findTarget();
    frame = requestAnimationFrame(follow);
  };

  handle.focus({ preventScroll: true });
  handle.setPointerCapture(pointerId);
  return {
    pointer: pointerId,
    move(event) {
      at = { x: event.clientX, y: event.clientY };
      // Measured in a straight line from the press: 3 across and 5 down is about 5.8, still a
      // press. Once active, a drag stays so even when the pointer comes back.
      if (!isActive && Math.hypot(at.x - start.x, at.y - start.y) >= DRAG_BEGINS) {
        isActive = true;
        row.classList.add('catalog-row-dragging');
        frame = requestAnimationFrame(follow);
      }
      findTarget();
    },
    landing: () => (target && target !== row ? { row, target, after } : null),
    end() {
      cancelAnimationFrame(frame);
      clearMarks();
      row.classList.remove('catalog-row-dragging');
      // The browser may have let go of the pointer already, and releasing one that is no longer
      // active throws.
      if (handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
    },
  };
}

/** Above the first row it is the first, and below the last the last. */
function rowAt(x: number, y: number, container: HTMLElement, rows: OrderedRows): HTMLElement | null {
  const { left, right } = container.getBoundingClientRect();
  if (x < left || x > right) return null;
  // A captured pointer can report places outside the window, where elementFromPoint finds nothing.
  // In a window 700 high, 720 is looked up as 699.
  const found = rowAround(document.elementFromPoint(x, Math.min(innerHeight - 1, Math.max(0, y))));
  if (found && container.contains(found)) return found;
  const all = rows.all();
  const [first, last] = [all[0], all[all.length - 1]];
  if (first && y < first.getBoundingClientRect().top) return first;
  if (last && y > last.getBoundingClientRect().bottom) return last;
  return null;
}
