/*
 * Opens, fills and places the small dialog that explains one control. showHelpPopover turns the
 * control into a key, decides with the help mode and the dismissed tips whether to open, and hands
 * the control to explainControl. The dialog has to be in the page before it is placed, because
 * positionHelpPopover finds it there, takes its control from state.helpTarget and measures its
 * height. That function needs no argument, so it can run again whenever the layout changes.
 */
import { html, nodesOf, raw } from '../../../shared/page/html';
import { animateKuvoCopy, kuvoAvatar } from '../../../shell/account/kuvo-speech';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { changeHelpPreferences } from '../../../shell/help/help-preferences';
import { closeHelpCenter, closeHelpPopover, explainControl, POPOVER_ID } from '../../../shell/help/help-surfaces';
import { openHelpCenter } from '../../../shell/help/help-wiring';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { helpDescriptor, helpKey } from './help-descriptors';

const WIDTH = 390;
const EDGE = 12;

/** Somebody asked for these beside their field, and reads them while filling it in. */
const STAYS_OPEN = '[name="sale_start_time"], [name="sale_end_time"]';

const popover = () => $('#help-root .help-popover');

/** Explains a control beside it; `force` also to those who want no help, or not this one again. */
export function showHelpPopover(control: HTMLElement, force = false): void {
  if (!state.boot || !control.isConnected || control.closest('#help-root, #tutorial-root')) return;
  const key = helpKey(control);
  // The attribute has no value, so the dataset gives an empty string for a pinned dialog; a plain
  // truth test would miss it. A pinned dialog yields only to a forced call.
  if (!force && popover()?.dataset['pinned'] !== undefined) return;
  // Whoever has come to another control has left the one that is still explained.
  closeHelpPopover();
  // Stands after the close on purpose: moving to a control whose tip was dismissed leaves no
  // popover open at all.
  if (!force && !isWanted(key)) return;
  closeHelpCenter();
  explainControl(control);
  $('#help-root')!.append(popoverOf(control, key, force && control.matches(STAYS_OPEN)));
  animateKuvoCopy($('#help-root .help-popover dl'));
  positionHelpPopover();
}

/**
 * With 'always' even dismissed tips open again, with 'new' only those not dismissed, and in other
 * modes nothing opens unless forced.
 */
function isWanted(key: string): boolean {
  return state.helpMode === 'always' || (state.helpMode === 'new' && !state.dismissedTips.has(key));
}

function popoverOf(control: HTMLElement, key: string, isPinned: boolean): DocumentFragment {
  const { title, purpose, how, effect, tip } = helpDescriptor(control);
  const sections = [
    ['What this does', purpose],
    ['How to use it', how],
    ['What happens', effect],
    ['Good to know', tip],
  ].map(([heading, text]) => html`<dt>${tr(heading)}</dt><dd>${text}</dd>`);
  const made =
    nodesOf(html`<section class="help-popover" id="${POPOVER_ID}" role="dialog" aria-label="${trAbout(title, 'Help for {x}')}" data-tip-key="${key}"${isPinned && ' data-pinned'}>
    <header>${raw(kuvoAvatar())}<h2>${title}</h2><button type="button" class="modal-close" data-help-keep aria-label="${tr('Close help')}">×</button></header>
    <dl>${raw(sections)}</dl>
    <footer>
      <button type="button" class="button plain" data-help-dismiss>${tr('Dismiss this tip')}</button>
      <button type="button" class="button" data-help-more>${tr('Help Center')}</button>
      <button type="button" class="button primary" data-help-keep>${tr('Keep showing')}</button>
    </footer>
  </section>`);
  // Two buttons carry this attribute, the cross and "Keep showing". Both only close the dialog and
  // send nothing, so the tip can open again.
  for (const button of made.querySelectorAll('[data-help-keep]')) button.addEventListener('click', closeHelpPopover);
  made.querySelector('[data-help-more]')!.addEventListener('click', () => void openHelpCenter());
  made.querySelector('[data-help-dismiss]')!.addEventListener('click', () => void dismiss(key));
  return made;
}

/**
 * Sends the whole list with the new key added, not the key alone. The popover is already closed
 * when the answer comes, so a failure shows only as a notice.
 */
async function dismiss(key: string): Promise<void> {
  closeHelpPopover();
  try {
    await changeHelpPreferences({ dismissed_tips: [...state.dismissedTips, key] });
    toast(tr('Tip dismissed. You can restore it from Kuvo POS Guide.'));
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** Keeps an open explanation beside its control. On narrow screens its style puts it at the bottom. */
export function positionHelpPopover(): void {
  const shown = popover();
  const target = state.helpTarget;
  if (!shown || !target?.isConnected) return;
  const width = Math.min(WIDTH, innerWidth - 2 * EDGE);
  shown.style.setProperty('--width', `${width}px`);
  // The height is read after --width is set, since a narrower dialog wraps its text into more
  // lines.
  const { left, top } = placeBeside(target.getBoundingClientRect(), width, shown.offsetHeight);
  shown.style.setProperty('--left', `${Math.max(EDGE, left)}px`);
  shown.style.setProperty('--top', `${Math.max(EDGE, top)}px`);
}

/** At the right of the control; where there is no room, at its left, and else below or above it. */
function placeBeside(control: DOMRect, width: number, height: number): { left: number; top: number } {
  // With a window 1000 wide and a control from 600 to 700, the right side would end at 712 + 390 =
  // 1102, past 988, so the dialog goes left to 600 - 390 - 12 = 198.
  let left = control.right + EDGE;
  let top = control.top;
  if (left + width > innerWidth - EDGE) left = Math.max(EDGE, control.left - width - EDGE);
  if (left < EDGE) {
    left = Math.max(EDGE, Math.min(control.left, innerWidth - width - EDGE));
    top = control.bottom + EDGE;
  }
  // In a window 800 high, a dialog 200 high at 700 would end at 900, past 788, so it moves up to
  // 700 - 200 - 12 = 488.
  if (top + height > innerHeight - EDGE) top = Math.max(EDGE, control.top - height - EDGE);
  return { left, top };
}
