import { html, nodesOf } from '../../shared/page/html';
import { framework } from '../../subsystems';
import { $ } from '../dom';
import { state } from '../state';
import { tr } from '../texts/language';

const OPEN_DELAY = 420;
const CLOSE_DELAY = 220;
export const POPOVER_ID = 'nalvo-context-help';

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

/** The explanation that is about to open speaks of this control. */
export function explainControl(control: HTMLElement): void {
  state.helpTarget = control;
  control.setAttribute('aria-describedby', POPOVER_ID);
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

/** From now on the next press explains a control instead of using it. */
export function startHelpInspector(): void {
  closeHelpCenter();
  closeHelpPopover();
  stopHelpInspector();
  state.helpInspect = true;
  document.body.classList.add('help-inspect-mode');
  const status = nodesOf(html`<div class="help-inspector-status" role="status">
    <span aria-hidden="true">?</span>
    <p><strong>${tr('Explain mode is on')}</strong> ${tr('Tap or click any control to read what it does. Its normal action will not run.')}</p>
    <button type="button" class="button">${tr('Cancel')}</button>
  </div>`);
  status.querySelector('button')!.addEventListener('click', stopHelpInspector);
  $('#help-root')!.append(status);
}

/** Has presses work again instead of explaining; false when they already did. */
export function stopHelpInspector(): boolean {
  if (!state.helpInspect) return false;
  state.helpInspect = false;
  document.body.classList.remove('help-inspect-mode');
  $('#help-root .help-inspector-status')?.remove();
  return true;
}

/** Somebody asks what a control does, or reads it. */
export function isExplaining(): boolean {
  return state.helpInspect || !!popover();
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
