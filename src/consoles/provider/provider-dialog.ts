import { draw, html, type Markup } from '../../shared/page/html';
import { noticePlace } from '../../shared/page/notice-place';
import { $ } from './provider-helpers';

export const toast = noticePlace(toastPlace, 'toast', 3500);

/** An open dialog lies over everything outside it. */
function toastPlace(): Element {
  const place = $('#providerToast');
  const host = document.querySelector('#providerModal[open]') ?? document.body;
  if (place.parentElement !== host) host.append(place);
  return place;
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
  // A press that only ends beside the dialog was a slip, and so is the second one of a double-click on what opened it.
  let began: EventTarget | null = null;
  dialog.addEventListener('pointerdown', ({ target }) => {
    began = target;
  });
  dialog.addEventListener('click', ({ target, detail }) => {
    if (target === dialog && began === dialog && detail < 2) closeModal();
  });
}
