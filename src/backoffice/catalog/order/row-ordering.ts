import { idOf, orderedRows, rowAround } from './ordered-rows';
import { beginRowDrag, type RowDrag } from './row-drag';
import { movedBeside, movedByOne } from './visible-order';

export interface RowOrdering {
  /** Holds the table: its rows carry `data-item-order-id`, and the handles in them `data-item-drag`. */
  container: HTMLElement;
  /** Gets the new order of the rows on screen that belong together. No handle works until it is done. */
  onReorder: (ids: number[], movedId: number) => unknown;
  disabled?: boolean;
  /** The data attribute, as a property, that is the same in rows that may change places. */
  groupAttribute?: string;
}

/** Undoes the binding of a container. */
const bindings = new WeakMap<Element, () => void>();

/** Makes the handles of a table work. Whoever draws the table again binds it again. */
export function bind({ container, onReorder, disabled = false, groupAttribute }: RowOrdering): void {
  if (!(container instanceof HTMLElement)) return;
  bindings.get(container)?.();

  const rows = orderedRows(container, groupAttribute);
  const listeners: (() => void)[] = [];
  let drag: RowDrag | null = null;
  const endDrag = () => {
    const ended = drag;
    drag = null;
    ended?.end();
  };
  const unbind = () => {
    endDrag();
    for (const remove of listeners) remove();
  };
  bindings.set(container, unbind);

  const refreshHandles = () => {
    for (const { handle, isAlone } of rows.handles()) handle.disabled = disabled || isAlone;
  };
  const commit = async (row: HTMLElement, ids: number[]) => {
    const before = rows.idsAround(row);
    if (ids.every((id, place) => id === before[place])) return;
    for (const { handle } of rows.handles()) handle.disabled = true;
    try {
      await onReorder(ids, idOf(row));
    } catch {
      // Whoever saves the order tells why it wasn't saved.
    } finally {
      if (bindings.get(container) === unbind) refreshHandles();
    }
  };

  const listen = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    handler: (event: HTMLElementEventMap[Name]) => void,
  ) => {
    container.addEventListener(name, handler);
    listeners.push(() => container.removeEventListener(name, handler));
  };
  listen('pointerdown', event => {
    const handle = liveHandle(event);
    if (!handle || drag || !event.isPrimary || event.button !== 0) return;
    drag = beginRowDrag(event, handle, container, rows, endDrag);
  });
  listen('pointermove', event => {
    if (drag?.pointer === event.pointerId) drag.move(event);
  });
  listen('pointerup', event => {
    if (drag?.pointer !== event.pointerId) return;
    const landing = drag.landing();
    endDrag();
    if (!landing) return;
    const { row, target, after } = landing;
    void commit(row, movedBeside(rows.idsAround(row), idOf(row), idOf(target), after));
  });
  for (const loss of ['pointercancel', 'lostpointercapture'] as const)
    listen(loss, event => {
      if (drag?.pointer === event.pointerId) endDrag();
    });
  listen('keydown', event => {
    const handle = liveHandle(event);
    const row = rowAround(handle);
    const step = ({ ArrowUp: -1, ArrowDown: 1 } as const)[event.key];
    if (!row || (!step && event.key !== 'Escape')) return;
    event.preventDefault();
    if (step) void commit(row, movedByOne(rows.idsAround(row), idOf(row), step));
    else endDrag();
  });
  refreshHandles();
}

function liveHandle({ target }: Event): HTMLButtonElement | null {
  const handle = (target as Element).closest<HTMLButtonElement>('button[data-item-drag]');
  return handle?.disabled ? null : handle;
}
