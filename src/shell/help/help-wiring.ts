import { framework } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { state } from '../state';
import {
  clearHelpTimer,
  closeHelpSurface,
  isExplaining,
  scheduleHelp,
  scheduleHelpClose,
  stopHelpInspector,
} from './help-surfaces';
import { helpControl } from './help-targets';

/** Keyboards stop on a control on purpose; pointers pass over many. */
const FOCUS_DELAY = 220;

const inHelp = (node: EventTarget | null) => node instanceof Element && !!node.closest('#help-root');
const inTour = (node: EventTarget | null) => node instanceof Element && !!node.closest('#tutorial-root');

/** Has the page explain its controls to those who want it; once, at the start. */
export function watchForHelp(): void {
  document.addEventListener('pointerover', ({ target, pointerType }) => {
    const control = pointerType !== 'touch' && helpControl(target);
    if (control && mayExplain(target)) scheduleHelp(control);
  });
  document.addEventListener('pointerout', ({ target, relatedTarget }) => {
    const control = helpControl(target);
    if (control && !control.contains(relatedTarget as Node | null) && !inHelp(relatedTarget)) scheduleHelpClose();
  });
  document.addEventListener('focusin', ({ target }) => {
    if (mayExplain(target)) scheduleHelp(helpControl(target), FOCUS_DELAY);
  });
  document.addEventListener('focusout', ({ relatedTarget }) => {
    if (!inHelp(relatedTarget)) scheduleHelpClose();
  });
  for (const press of PRESSES) addEventListener(press, explainInstead, true);
  addEventListener('keydown', closeExplanation, true);
  watchHelpRoot();
  addEventListener('resize', () => framework.positionHelpPopover());
  addEventListener('scroll', () => framework.positionHelpPopover(), true);
  $('#zav-guide-button')?.addEventListener('click', () => void openHelpCenter());
}

const mayExplain = (node: EventTarget | null) => !state.helpInspect && !inHelp(node) && !inTour(node);

/** All that a press consists of: the register acts on some of it before the click. */
const PRESSES = ['pointerdown', 'touchstart', 'mousedown', 'pointerup', 'touchend', 'mouseup', 'click'];

/** While somebody asks what the controls do, a press explains one and does nothing else. */
function explainInstead(event: Event): void {
  const { target, type } = event;
  if (!state.helpInspect || inHelp(target) || !(target instanceof Element) || target.closest('#zav-guide-button'))
    return;
  const control = helpControl(target);
  if (!control) return;
  event.stopImmediatePropagation();
  // A list would open already now. Without its touch, no click would follow.
  if (type === 'mousedown' || type === 'click') event.preventDefault();
  if (type !== 'click') return;
  stopHelpInspector();
  setTimeout(() => framework.showHelpPopover(control, true));
}

/** Escape closes an explanation before any dialog hears of it. */
function closeExplanation(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || !isExplaining() || document.body.classList.contains('nav-open')) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  closeHelpSurface();
}

/** An explanation stays as long as the pointer is on it. */
function watchHelpRoot(): void {
  const root = $('#help-root');
  root?.addEventListener('pointerenter', clearHelpTimer);
  root?.addEventListener('pointerleave', ({ relatedTarget }) => {
    if (!state.helpTarget?.contains(relatedTarget as Node | null)) scheduleHelpClose();
  });
}

export async function openHelpCenter(): Promise<void> {
  try {
    await framework.openHelpCenter();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
