import { draw, html, type Markup } from '../../shared/html';
import { $ } from './provider-helpers';

const SHOWN_FOR = 3500;

let hiding: ReturnType<typeof setTimeout> | undefined;

/** The console's one notice: a new text takes the place of the one before. */
export function toast(message: string, kind: '' | 'error' = ''): void {
  const place = $('#providerToast');
  // An open dialog lies over everything outside it.
  const host = document.querySelector('#providerModal[open]') ?? document.body;
  if (place.parentElement !== host) host.append(place);
  place.textContent = message;
  place.className = `toast show ${kind}`.trim();
  clearTimeout(hiding);
  hiding = setTimeout(() => {
    place.className = 'toast';
  }, SHOWN_FOR);
}

export function toastFailure(failure: unknown): void {
  toast((failure as Error).message, 'error');
}

export function openModal(title: string, body: Markup, eyebrow = 'Kuvo POS PROVIDER'): void {
  const dialog = $<HTMLDialogElement>('#providerModal');
  $('.eyebrow', dialog).textContent = eyebrow;
  $('h2', dialog).textContent = title;
  draw($('.sheet-body', dialog), body);
  if (!dialog.open) dialog.showModal();
  $('[autofocus]', dialog)?.focus();
}

export function closeModal(): void {
  $<HTMLDialogElement>('#providerModal').close();
}

/** However it closes, nothing of it stays: a password may have been typed. */
export function bindModal(): void {
  const dialog = $<HTMLDialogElement>('#providerModal');
  dialog.addEventListener('close', () => {
    document.body.append($('#providerToast'));
    draw($('.sheet-body', dialog), html``);
  });
  // A press that only ends beside the dialog was a slip.
  let began: EventTarget | null = null;
  dialog.addEventListener('pointerdown', ({ target }) => {
    began = target;
  });
  dialog.addEventListener('click', ({ target }) => {
    if (target === dialog && began === dialog) closeModal();
  });
}
