/**
 * Fits the panel into the window next to its button, with a margin around it. The width is set
 * before the height is measured, because it decides how the content wraps.
 */
const [MARGIN, GAP, WIDEST] = [12, 8, 750];

/** Puts the panel below its button, or above when there is more room. */
export function placePanel(panel: HTMLElement, trigger: Element): void {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const { style } = panel;
  const { top: above, bottom: below, left } = trigger.getBoundingClientRect();
  style.maxHeight = `${height - 2 * MARGIN}px`;
  const panelWidth = Math.min(WIDEST, width - 2 * MARGIN);
  style.width = `${panelWidth}px`;
  const panelHeight = panel.getBoundingClientRect().height;
  // In a window 800 high, a panel of 400 under a button from 500 to 540 would end at 948, past
  // 788. There is more room above, so its top is 500 - 400 - 8 = 92.
  const isAbove = below + GAP + panelHeight > height - MARGIN && above > height - below;
  const top = Math.max(MARGIN, isAbove ? above - panelHeight - GAP : Math.min(below + GAP, height - 180));
  style.top = `${top}px`;
  style.left = `${Math.max(MARGIN, Math.min(left, width - panelWidth - MARGIN))}px`;
  style.maxHeight = `${Math.max(160, height - top - MARGIN)}px`;
}
