import { framework } from '../../subsystems';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import { state } from '../state';
import { clearHelpTimer, scheduleHelp, scheduleHelpClose, stopHelpInspector } from './help-surfaces';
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
  document.addEventListener('click', explainInstead, true);
  watchHelpRoot();
  addEventListener('resize', () => framework.positionHelpPopover());
  addEventListener('scroll', () => framework.positionHelpPopover(), true);
  $('#zav-guide-button')?.addEventListener('click', () => void openHelpCenter());
}

const mayExplain = (node: EventTarget | null) => !state.helpInspect && !inHelp(node) && !inTour(node);

/** While somebody asks what the controls do, a press explains one and does nothing else. */
function explainInstead(event: Event): void {
  const { target } = event;
  if (!state.helpInspect || inHelp(target) || (target as Element).closest('#zav-guide-button')) return;
  const control = helpControl(target);
  if (!control) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  stopHelpInspector();
  setTimeout(() => framework.showHelpPopover(control, true));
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
