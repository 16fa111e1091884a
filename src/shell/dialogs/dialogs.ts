import { dropDoubleTap } from '../../shared/page/double-tap';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { leaveChanges } from '../../shared/screen/leaving';
import { $, $$ } from '../dom';
import { noteScreen } from '../late-replies';
import { state } from '../state';
import { tr } from '../texts/language';
import type { WatchOptions } from './unsaved-changes';

export interface DialogOptions {
  title: string;
  subtitle?: string;
  /** The subtitle is a merchant's name for something, which no language changes. */
  subtitleIsName?: boolean;
  body: Markup;
  footer?: Markup;
  wide?: boolean;
  /** A panel of full height on the right. */
  drawer?: boolean;
  /** Leaves only the dialog's own buttons to close it. */
  locked?: boolean;
  /** False: closing by a press outside never asks. */
  trackChanges?: boolean;
  /** Changes that wait outside the fields: closing asks about them, too. */
  draft?: WatchOptions['getDraft'];
  /** What × and Escape do instead of closing: a step of something leads back to it. */
  back?: () => unknown;
  /** Runs once the dialog is gone, whoever closed it. */
  onClose?: () => void;
}

/** Something on top of the screen wants an answer first. */
export function isDialogOpen(): boolean {
  return !!$('#modal-root')?.childElementCount || !!$('.modal-backdrop');
}

/** The payment of a bill is open, or what was opened from it and leads back there. */
export function isPaymentOpen(): boolean {
  return !!$('#payment-form, #adjustment-form, .split-layer, [data-back-to-payment]');
}

/** What had the focus before the dialog. */
let opener: HTMLElement | null = null;
let afterClose: (() => void) | undefined;
/** The page's dialog; layers of their own keep the keys inside themselves. */
let dialog: Element | null = null;
/** The address that it lies over. */
let address = '';

const afterAll: (() => void)[] = [];

/** Runs once no dialog is open any more: those that take each other's place count as one. */
export function afterDialogs(work: () => void): void {
  if (isDialogOpen()) afterAll.push(work);
  else work();
}

/** Shows the page's one dialog in place of an open one. */
export function modal(options: DialogOptions): void {
  const root = $('#modal-root');
  if (!root) return;
  const onRegister = state.route === 'pos';
  const replaced = afterClose;
  opener ??= document.activeElement as HTMLElement | null;
  // Its next page: quick presses on "Older" are several. On the register, it's the next payment.
  const isSame = !onRegister && $('#app-modal-title', root)?.textContent === options.title;
  forgetDialog(root);
  draw(root, dialogMarkup(options, onRegister));
  address = location.hash;
  dialog = root.firstElementChild;
  coverPage();
  if (!isSame) dropDoubleTap();
  afterClose = options.onClose;

  const backdrop = root.querySelector<HTMLElement>('.modal-backdrop')!;
  if (options.trackChanges !== false && !onRegister)
    globalThis.NalvoModalExit?.watch(backdrop, options.draft && { getDraft: options.draft });
  const close = options.back ?? (() => closeModal());
  backdrop.querySelector('.modal-close')?.addEventListener('click', () => leaveChanges(backdrop, tr, close));
  if (!options.locked && !onRegister) closeOnOutsidePress(backdrop);
  const first = $('[autofocus]', backdrop) ?? (!onRegister && emptyFirstField(backdrop));
  (first || $('.modal', backdrop))?.focus({ preventScroll: true });
  replaced?.();
}

const TYPED = 'input:not([type]), [type="text"], [type="search"], [type="tel"], [type="email"], [type="password"]';

/** Where somebody with a keyboard begins to type a new record. */
function emptyFirstField(backdrop: HTMLElement): HTMLElement | false {
  const first = $$<HTMLInputElement>(TYPED, backdrop).find(
    // A folded part takes no focus.
    field => field.offsetParent && !field.disabled && !field.readOnly && !field.closest('details:not([open])'),
  );
  return !!first && !first.value && matchMedia('(hover: hover)').matches && first;
}

function dialogMarkup(options: DialogOptions, onRegister: boolean): Markup {
  const { title, subtitle, subtitleIsName, body, footer, wide, drawer, locked } = options;
  const frame = onRegister && ' pos-dialog-frame pos-visible-viewport';
  return html`<div class="modal-backdrop${frame}">
    <section class="modal${wide && ' wide'}${drawer && ' drawer'}" role="dialog" aria-modal="true" tabindex="-1" aria-labelledby="app-modal-title">
      <header class="modal-head">
        <div>
          <h2 id="app-modal-title">${title}</h2>
          ${raw(subtitle ? html`<p${raw(subtitleIsName && html` data-no-translate`)}>${subtitle}</p>` : null)}
        </div>
        ${raw(!locked && html`<button type="button" class="modal-close" aria-label="${tr('Close')}">×</button>`)}
      </header>
      <div class="modal-body">${raw(body)}</div>
      ${raw(footer && html`<footer class="modal-foot">${raw(footer)}</footer>`)}
    </section>
  </div>`;
}

/** Closes on a press that starts and ends beside the dialog; one that only ends there was a slip. */
function closeOnOutsidePress(backdrop: HTMLElement): void {
  let startedOutside: boolean | undefined;
  let touched = Number.NEGATIVE_INFINITY;
  const notePress = (event: Event) => {
    const { isPrimary, button } = event as PointerEvent;
    if (isPrimary === false || button > 0) return;
    // A touch is followed by a mouse press of its own.
    if (event.type === 'mousedown' && event.timeStamp - touched < 1000) return;
    if (event.type === 'touchstart') touched = event.timeStamp;
    startedOutside = event.target === backdrop;
  };
  const presses = 'PointerEvent' in globalThis ? ['pointerdown'] : ['touchstart', 'mousedown'];
  for (const press of presses) backdrop.addEventListener(press, notePress, true);

  // The field that was being filled in keeps the focus, and gets it back when its dialog stays.
  backdrop.addEventListener('mousedown', event => {
    if (event.target === backdrop) event.preventDefault();
  });

  backdrop.addEventListener('click', event => {
    // The second press of a double-click was meant for what lay there, such as "Older" above a shorter last page.
    if (event.target !== backdrop || event.detail > 1) return;
    const slipped = startedOutside === false;
    startedOutside = undefined;
    if (slipped) return;
    leaveChanges(backdrop, tr, closeModal);
  });
}

const SHEETS = '#main-content form[data-sheet-address]';

/** What somebody has changed and not saved, out of these. What is being saved comes last. */
function changedParts(parts: string): HTMLElement[] {
  const changed = $$(parts).filter(part => globalThis.NalvoModalExit?.hasChanges(part));
  return changed.sort((one, other) => Number(isBusy(one)) - Number(isBusy(other)));
}

const isBusy = (part: Element): boolean => part.matches('form[aria-busy]');

/** Somebody has typed something in a sheet of settings. While it is being saved, its own page draws it anew. */
export function isSheetTyped(): boolean {
  const [sheet] = changedParts(SHEETS);
  return !!sheet && !isBusy(sheet);
}

/** The page is drawn anew in any case: its sheets belong to what was left. */
export function dropSheets(): void {
  for (const sheet of $$(SHEETS)) globalThis.NalvoModalExit?.unwatch(sheet);
}

/** Goes on with what draws the page anew, once the changes in its sheets of settings may go. */
export function leaveSheet(goOn: () => unknown): void {
  const [sheet] = changedParts(SHEETS);
  const close = () => {
    dropSheets();
    goOn();
  };
  if (sheet) leaveSaved(sheet, close);
  else goOn();
}

/** Whoever goes on while a sheet is being saved loses nothing: they go as soon as it is, and stay when it can't be. */
function leaveSaved(host: Element, goOn: () => unknown): void {
  if (!isBusy(host)) {
    leaveChanges(host, tr, goOn);
    return;
  }
  const observer = new MutationObserver(() => {
    if (host.hasAttribute('aria-busy')) return;
    observer.disconnect();
    if (!globalThis.NalvoModalExit?.hasChanges(host)) goOn();
  });
  observer.observe(host, { attributes: true });
}

/** The page's dialog, the layers above it, and sheets of settings. */
const TYPED_IN = `#modal-root > .modal-backdrop, ${SHEETS}`;

/**
 * Whether another address, such as the one before, has to wait for an answer: the page goes back to its own, and on only
 * when all that was changed on it may go.
 */
export function isHeldByChanges(): boolean {
  const wanted = location.hash;
  const addressOf = (part: HTMLElement) => part.dataset['sheetAddress'] ?? address;
  const held = changedParts(TYPED_IN).find(part => addressOf(part) !== wanted);
  if (!held) return false;
  history.pushState(null, '', addressOf(held) || location.pathname + location.search);
  leaveSaved(held, () => {
    dropSheets();
    closeModal();
    location.replace(wanted || '#');
  });
  return true;
}

/**
 * The browser asks before a reload, a closed tab or a link to another page takes along what was typed in the office. The
 * register keeps its ticket by itself, and nothing may hold it.
 */
export function holdPageWithChanges(): void {
  addEventListener('beforeunload', event => {
    if (state.route !== 'pos' && changedParts(TYPED_IN).length) event.preventDefault();
  });
}

/** Removes the dialog. The outlet chooser stays until an outlet is chosen, unless forced. */
export function closeModal(force = false): void {
  const root = $('#modal-root');
  if (!root || (state.outletSelectionRequired && !force)) return;
  if (state.route === 'pos' || root.firstElementChild) dropDoubleTap();
  forgetDialog(root);
  root.textContent = '';
  coverPage();
  returnFocus();
  const closed = afterClose;
  afterClose = undefined;
  closed?.();
  if (!isDialogOpen()) for (const work of afterAll.splice(0)) work();
}

/** What lies below the dialog, or below the lock, can't be reached by keyboard either. */
export function coverPage(): void {
  const isLocked = document.body.classList.contains('pos-locked');
  const covered = isLocked || !!dialog?.isConnected;
  for (const id of ['app-shell', 'auth-screen']) {
    const screen = $(`#${id}`);
    if (screen && screen.inert !== covered) screen.inert = covered;
  }
  const dialogs = $('#modal-root');
  if (dialogs && dialogs.inert !== isLocked) dialogs.inert = isLocked;
}

/** Another screen comes. What was opened together with its address belongs to it, and stays. */
export function closeLeftDialog(): void {
  if (!$('#modal-root')?.childElementCount || address !== location.hash) closeModal();
}

/** Notes the screen and its dialog: what opens late, over the dialog or in its place, stays away once that has gone. */
export function noteDialog(): () => boolean {
  const sameScreen = noteScreen();
  const shown = () => $('#modal-root')?.firstElementChild;
  const dialog = shown();
  return () => sameScreen() && shown() === dialog;
}

let openings = 0;

/**
 * The same for what reads before it opens a dialog: on a slow line, people press once more, or on the next row. Only what was
 * asked for last opens, and never over what somebody types by then.
 */
export function noteOpening(): () => boolean {
  const own = ++openings;
  const tab = () => state.activeTab[state.route];
  const asked = tab();
  const stillHere = noteDialog();
  return () => own === openings && tab() === asked && stillHere();
}

/** Ends the questions that lie above the page's dialog. Browsers show theirs even above a lock or a sign-in screen. */
export function cancelQuestions(): void {
  for (const question of $$('dialog')) question.dispatchEvent(new Event('cancel'));
  $('[data-sign-out-cancel]')?.click();
  // No camera goes on behind them.
  if ($('#modal-root video')) closeModal();
}

function forgetDialog(root: Element): void {
  const exit = globalThis.NalvoModalExit;
  exit?.dismiss();
  const backdrop = root.querySelector('.modal-backdrop');
  if (backdrop) exit?.unwatch(backdrop);
}

/** On the register a text field that gets the focus back would bring up the keyboard. */
function returnFocus(): void {
  if (state.route !== 'pos' && opener?.isConnected) opener.focus({ preventScroll: true });
  opener = null;
}
