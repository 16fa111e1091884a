/*
 * Puts a modal question over the page and turns the first answer into a boolean: true from the
 * confirm button, false from Cancel, Escape or, outside the `pos` route, a press on the bare
 * backdrop. Waiting tickets and a typed-in sheet are looked up once, while drawing; the count of
 * unprinted jobs is renewed by an event as long as the question stands. Each answer runs through
 * one closing step, which removes the listeners and the dialog before the promise resolves.
 */
import { dropDoubleTap } from '../../shared/page/double-tap';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { ticket } from '../../subsystems';
import { isSheetTyped } from '../dialogs/dialogs';
import { $, $$ } from '../dom';
import { state } from '../state';
import { tr } from '../texts/language';
import { unprintedJobs } from './unprinted-jobs';

/** Asks before a sign-out; an open dialog stays where it is. */
export function confirmWorkAccountSignOut(): Promise<boolean> {
  // Read before Cancel takes the focus, or closing couldn't hand it back.
  const focused = document.activeElement as HTMLElement | null;
  const backdrop = document.createElement('div');
  backdrop.className = 'modal-backdrop';
  draw(
    backdrop,
    html`<section class="modal sign-out-question" role="dialog" aria-modal="true" aria-labelledby="sign-out-title">
      <h2 id="sign-out-title">${tr('Sign out of Kuvo POS?')}</h2>
      ${raw(unorderedNote(ticket.waitingTickets()))}
      ${raw(isSheetTyped() && html`<p class="note warn">${tr('Any unsaved changes in this window will be lost.')}</p>`)}
      <p class="note warn" data-unprinted hidden></p>
      <div class="sign-out-answers">
        <button type="button" class="button" data-sign-out-cancel>${tr('Cancel')}</button>
        <button type="button" class="button primary" data-sign-out-confirm>${tr('Sign out')}</button>
      </div>
    </section>`,
  );
  document.body.append(backdrop);
  dropDoubleTap();
  const tellUnprinted = () => {
    const note = $('[data-unprinted]', backdrop)!;
    const count = unprintedJobs();
    note.hidden = !count;
    note.textContent = tr('Not printed yet: {count}').replace('{count}', String(count));
  };
  tellUnprinted();
  // This listener sits on the window and would outlive the dialog, so `answer` removes the same
  // function again.
  addEventListener('nalvo-print-jobs-changed', tellUnprinted);
  const cancel = $('[data-sign-out-cancel]', backdrop)!;
  // Enter or Space pressed straight away thus answers no.
  cancel.focus();

  return new Promise(resolve => {
    const answer = (confirmed: boolean) => {
      document.removeEventListener('keydown', onKey, true);
      removeEventListener('nalvo-print-jobs-changed', tellUnprinted);
      backdrop.remove();
      dropDoubleTap();
      // The element may have been drawn anew meanwhile; a detached one can't take the focus.
      if (focused?.isConnected) focused.focus({ preventScroll: true });
      resolve(confirmed);
    };
    // Keys belong to the question alone, wherever the focus is.
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' && event.key !== 'Tab') return;
      event.preventDefault();
      event.stopPropagation();
      if (event.key === 'Escape') answer(false);
      else
        $$('button', backdrop)
          .find(button => button !== document.activeElement)
          ?.focus();
    };
    // Capturing lets this run before handlers further down; removal needs the same `true`.
    document.addEventListener('keydown', onKey, true);
    cancel.addEventListener('click', () => answer(false));
    $('[data-sign-out-confirm]', backdrop)!.addEventListener('click', () => answer(true));
    backdrop.addEventListener('click', event => {
      // Clicks inside the dialog bubble up here too, with another target.
      if (event.target === backdrop && state.route !== 'pos') answer(false);
    });
  });
}

/** Whoever sells here next doesn't see them. */
function unorderedNote(places: string[]): Markup | null {
  if (!places.length) return null;
  const text = tr('Not ordered yet: {count}. Nobody else sees these tickets on this POS.');
  // Two places, T2 and Take Away, give the count 2 and the line "T2, Take Away".
  return html`<p class="note warn">${text.replace('{count}', String(places.length))}<br><b data-no-translate>${places.join(', ')}</b></p>`;
}
