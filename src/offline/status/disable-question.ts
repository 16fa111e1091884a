/*
 * Draws a dialog with two buttons and turns the press of either into a promise of true for
 * disabling or false for keeping. The dialog has to be drawn first, since the listeners are
 * attached to buttons found on the page.
 */
import { html, raw } from '../../shared/page/html';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { tr } from '../../shell/texts/language';

/** Asks whether this device shall stop working offline; what waits is sent in any case. */
export function confirmDisableOfflineMode(pending: number): Promise<boolean> {
  // For 1 the text says "1 queued operation remains", for 2 "2 queued operations remain"; 0 takes
  // the other sentence.
  const consequence = pending
    ? `${pending} queued operation${pending === 1 ? ' remains' : 's remain'} stored and will still synchronize when online.`
    : 'The saved outlet copy will remain private but cannot create new offline work.';
  modal({
    title: tr('Disable offline mode on this device?'),
    locked: true,
    body: html`<p>${tr(consequence)}</p>`,
    footer: html`${raw([
      html`<button type="button" class="button" data-keep-offline>${tr('Keep enabled')}</button>`,
      html`<button type="button" class="button primary" data-disable-offline>${tr('Disable on this device')}</button>`,
    ])}`,
  });
  return new Promise(resolve => {
    // Only these two buttons settle the promise, and the dialog is closed before the caller goes
    // on.
    const answer = (disable: boolean) => () => {
      closeModal(true);
      resolve(disable);
    };
    $('[data-keep-offline]')!.addEventListener('click', answer(false));
    $('[data-disable-offline]')!.addEventListener('click', answer(true));
  });
}
