import { dropDoubleTap } from '../../shared/page/double-tap';
import { keepFocusInside } from '../../shared/page/focus';
import { draw, html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { closeWithBack } from '../../shared/page/phone-back';
import { customerIcon } from './customer-icons';
import { state } from './menu-state';

/** Where the focus was before the first dialog opened. */
let opener: HTMLElement | null = null;
let turn = 0;
let waiting: (() => void)[] = [];
let letBackGo: (() => void) | null = null;

const host = () => document.getElementById('guest-modal')!;

export function isDialogOpen(): boolean {
  return !!host().firstElementChild;
}

/** Changes whenever a dialog opens or closes: what was asked for before may no longer be wanted. */
export function dialogTurn(): number {
  return turn;
}

/** Until the guest has closed what is open. */
export function dialogClosed(): Promise<void> {
  return new Promise(done => waiting.push(done));
}

/**
 * Shows the page's one dialog in place of any other. Without a header of class "modal-head" of its own, the dialog's
 * first heading becomes one, with the small line above it.
 */
export function modal(content: Markup): void {
  turn++;
  if (!isDialogOpen()) opener = document.activeElement as HTMLElement | null;
  letBackGo ??= closeWithBack(closeModal);
  draw(
    host(),
    html`<div class="backdrop"><section class="sheet" role="dialog" aria-modal="true" tabindex="-1">${raw(content)}</section></div>`,
  );
  dropDoubleTap();
  const backdrop = host().firstElementChild as HTMLElement;
  const dialog = backdrop.firstElementChild as HTMLElement;
  nameDialog(dialog, headerOf(dialog));
  backdrop.addEventListener('click', ({ target }) => {
    if (target === backdrop || (target as Element).closest('[data-dialog-close]')) closeModal();
  });
  backdrop.addEventListener('keydown', event => {
    if (event.key === 'Escape') {
      // What opens next would be closed by the same key.
      event.preventDefault();
      closeModal();
    } else if (event.key === 'Tab') keepFocusInside(dialog, event);
  });
  const field = dialog.querySelector<HTMLElement>('[autofocus]');
  if (field) field.focus({ preventScroll: true });
  // The page lays itself out for the focus: once is enough, when the dialog is whole and translated. Phones bring up
  // their keyboard only for a field that gets the focus at once.
  else queueMicrotask(() => dialog.contains(document.activeElement) || dialog.focus({ preventScroll: true }));
}

/** What was typed at checkout is kept. */
export function closeModal(): void {
  rememberCheckout();
  if (!isDialogOpen()) return;
  turn++;
  letBackGo?.();
  letBackGo = null;
  host().replaceChildren();
  dropDoubleTap();
  if (opener?.isConnected) opener.focus({ preventScroll: true });
  opener = null;
  const waited = waiting;
  waiting = [];
  for (const done of waited) done();
}

export function rememberCheckout(): void {
  const form = document.getElementById('guest-checkout') as HTMLFormElement | null;
  if (!form) return;
  const typed = Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));
  // An address outlives a look at another way to order.
  state.checkoutDraft = { ...state.checkoutDraft, ...typed };
}

function headerOf(dialog: HTMLElement): HTMLElement {
  let header = dialog.querySelector<HTMLElement>(':scope > .modal-head');
  if (!header) {
    header = document.createElement('header');
    header.className = 'modal-head';
    const heading = dialog.querySelector('h2, h3');
    const above = heading?.previousElementSibling;
    if (above?.matches('.eyebrow')) header.append(above);
    if (heading) header.append(heading);
    dialog.prepend(header);
  }
  header.append(
    nodesOf(
      html`<button type="button" class="close" data-dialog-close aria-label="Close dialog">${raw(customerIcon('close'))}</button>`,
    ),
  );
  return header;
}

function nameDialog(dialog: HTMLElement, header: HTMLElement): void {
  const heading = header.querySelector('h1, h2, h3');
  if (!heading) {
    dialog.setAttribute('aria-label', 'Order details');
    return;
  }
  heading.id = 'guest-dialog-title';
  dialog.setAttribute('aria-labelledby', heading.id);
}
