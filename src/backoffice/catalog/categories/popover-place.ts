const [WIDEST, MARGIN, EDGE, GAP] = [640, 16, 24, 8];
const [LOWEST, HIGHEST, ENOUGH] = [160, 520, 240];

interface Place {
  width: number;
  maxHeight: number;
  left: number;
  /** One of the two says on which side of the trigger it opens. */
  top?: number;
  bottom?: number;
}

/** Where a popover lies, in pixels of the window: below its trigger, or above when there is more room. */
export function placeAt(
  trigger: Pick<DOMRect, 'top' | 'right' | 'bottom'>,
  view: { width: number; height: number },
): Place {
  const width = Math.min(WIDEST, view.width - 2 * MARGIN);
  const [above, below] = [trigger.top - EDGE, view.height - trigger.bottom - EDGE];
  const opensBelow = below >= ENOUGH || below >= above;
  return {
    width,
    maxHeight: Math.min(HIGHEST, Math.max(LOWEST, opensBelow ? below : above)),
    left: Math.max(MARGIN, Math.min(trigger.right - width, view.width - MARGIN - width)),
    ...(opensBelow ? { top: trigger.bottom + GAP } : { bottom: view.height - trigger.top + GAP }),
  };
}
