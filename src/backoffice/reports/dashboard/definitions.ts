/**
 * Opens and closes the explanations behind the "?" buttons, one at a time, and keeps them inside
 * the window. Hover and focus show one, a click pins it, and Escape, blur, a second click or a
 * click elsewhere in the root closes it. The caller has to run the returned function before
 * binding the same root again, or the root's click listener stays behind.
 */
const [WIDEST, MARGIN, GAP] = [340, 12, 8];

/** Makes the "?" of each figure tell what it means. Returns what ends the listening outside of them. */
export function bindDefinitions(root: HTMLElement): () => void {
  const holders = [...root.querySelectorAll<HTMLElement>('[data-definition]')];
  const all = holders.map(holder => {
    const button = holder.querySelector('button')!;
    const tooltip = holder.querySelector<HTMLElement>('[role="tooltip"]')!;
    // The list of all holders is read only once an event arrives, when the map has long filled it.
    const own = { isPinned: false, hide, show };
    function hide(): void {
      button.setAttribute('aria-expanded', 'false');
      tooltip.hidden = true;
      own.isPinned = false;
    }
    function show(): void {
      for (const other of all) if (other !== own) other.hide();
      // Has to be visible before it is placed: a hidden element has a height of 0.
      tooltip.hidden = false;
      button.setAttribute('aria-expanded', 'true');
      place(tooltip, button);
    }
    button.addEventListener('pointerenter', show);
    button.addEventListener('pointerleave', () => own.isPinned || hide());
    button.addEventListener('focus', show);
    button.addEventListener('blur', hide);
    button.addEventListener('click', () => {
      if (own.isPinned) return hide();
      own.isPinned = true;
      show();
    });
    button.addEventListener('keydown', event => {
      if (event.key !== 'Escape') return;
      // Keeps the key press from also reaching listeners further up.
      event.stopPropagation();
      hide();
    });
    return own;
  });
  const pressOutside = ({ target }: Event) => {
    if (!(target as Element).closest('[data-definition]')) for (const { hide } of all) hide();
  };
  root.addEventListener('click', pressOutside);
  return () => root.removeEventListener('click', pressOutside);
}

function place(tooltip: HTMLElement, button: HTMLElement): void {
  // In a window 320 wide the width is 296 and the left edge 12. At 1000 it is 340, and a button at
  // 900 gets its tooltip at 648. The width is set before the height is read, because the text
  // wraps to it.
  const width = Math.min(WIDEST, innerWidth - 2 * MARGIN);
  const { left, bottom } = button.getBoundingClientRect();
  const { style } = tooltip;
  style.width = `${width}px`;
  style.left = `${Math.max(MARGIN, Math.min(left, innerWidth - width - MARGIN))}px`;
  style.top = `${Math.max(MARGIN, Math.min(bottom + GAP, innerHeight - tooltip.offsetHeight - MARGIN))}px`;
}
