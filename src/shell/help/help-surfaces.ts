import { framework } from '../../subsystems';
import { $ } from '../dom';
import { state } from '../state';

const OPEN_DELAY = 420;
const CLOSE_DELAY = 220;
const POPOVER_ID = 'nalvo-context-help';

const popover = () => $('#help-root .help-popover');

export function clearHelpTimer(): void {
  if (state.helpTimer) clearTimeout(state.helpTimer);
  state.helpTimer = null;
}

/** Explains a control once somebody has stayed on it for a moment. */
export function scheduleHelp(control: HTMLElement | null, delay: number = OPEN_DELAY): void {
  clearHelpTimer();
  if (!control || control.id === 'zav-guide-button' || control === state.helpTarget) return;
  state.helpTimer = setTimeout(() => framework.showHelpPopover(control), delay);
}

/** Leaves time to reach the explanation with the pointer. */
export function scheduleHelpClose(): void {
  clearHelpTimer();
  if (popover()?.dataset['pinned'] === undefined) state.helpTimer = setTimeout(closeHelpPopover, CLOSE_DELAY);
}

export function closeHelpPopover(): void {
  clearHelpTimer();
  popover()?.remove();
  if (state.helpTarget?.getAttribute('aria-describedby') === POPOVER_ID)
    state.helpTarget.removeAttribute('aria-describedby');
  state.helpTarget = null;
}

export function closeHelpCenter(): void {
  $('#help-root .help-center-backdrop')?.remove();
}

export function closeTutorial(): void {
  $('#tutorial-root')?.replaceChildren();
}

/** Has presses work again instead of explaining; false when they already did. */
export function stopHelpInspector(): boolean {
  if (!state.helpInspect) return false;
  state.helpInspect = false;
  document.body.classList.remove('help-inspect-mode');
  $('#help-root .help-inspector-status')?.remove();
  return true;
}

/** Closes the topmost help; false when none is open. */
export function closeHelpSurface(): boolean {
  if (stopHelpInspector()) return true;
  const surfaces: [open: unknown, close: () => void][] = [
    [popover(), closeHelpPopover],
    [$('#help-root .help-center-backdrop'), closeHelpCenter],
    [$('#tutorial-root')?.firstElementChild, closeTutorial],
  ];
  const topmost = surfaces.find(([open]) => open);
  topmost?.[1]();
  return !!topmost;
}
