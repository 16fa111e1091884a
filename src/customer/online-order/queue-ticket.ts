/*
 * Draws the form for a queue number, sends it, and replaces it with the ticket. What happens after
 * a failure depends on whether the service refused: a refusal leaves the same form open for
 * another try, while anything else reopens it with a warning, since the number may have been given
 * all the same. The form can be for one kind of table or for none in particular, and the caller
 * decides where its back button leads.
 */
import { html, raw } from '../../shared/page/html';
import { answered, partOfDialog } from '../../shared/page/page-dialog';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply, GuestSent } from '../../shared/requests/service/guests';
import { textArea, textField } from '../../shared/screen/fields';
import { text } from './online-order-texts';
import type { QueueCategory, QueueOptions } from './queue-options';

const MOST_PEOPLE = 100;
const USUAL_PARTY = 2;
/** The service gives a number for each request. */
const UNANSWERED = 'No answer came, but you may be in the queue. Ask the staff before you take another number.';

export function partyRange({ min_people, max_people }: QueueCategory): string {
  return `${min_people}–${max_people} ${text('people')}`;
}

/**
 * Takes whatever was thrown, as a `catch` may receive something other than an `Error`.
 */
export function tellFailure({ toast }: Pick<QueueOptions, 'toast'>, failure: unknown): void {
  toast(failure instanceof Error ? failure.message : String(failure), 'error');
}

/** Asks who queues, for a kind of table or for any, and gives them their number. `unanswered` was sent before. */
export function openTicketForm(
  options: QueueOptions,
  category: QueueCategory | null,
  back: () => void,
  unanswered?: GuestSent<'POST /queue'>,
): void {
  const { modal, member, request, url } = options;
  // Without a category the party may be 1 to 100; with one, its own range holds.
  const { min_people: least = 1, max_people: most = MOST_PEOPLE } = category ?? {};
  // Moves the usual party into the range: a kind for 4 to 6 suggests 4, and one for a single
  // person suggests 1.
  const people = Math.min(Math.max(USUAL_PARTY, least), most);
  // What the guest sent before wins over the member's record, so a correction is not undone when
  // the form is drawn again.
  const name = { name: 'name', label: text('Your name'), value: unanswered?.name ?? member?.name, required: true };
  const phone = { name: 'phone', label: text('Phone'), value: unanswered?.phone ?? member?.phone, required: true };
  const party = {
    name: 'party_size',
    label: text('Number of people'),
    value: unanswered?.party_size ?? people,
    required: true,
  };
  modal(html`<header class="modal-head">
    <p class="eyebrow">${text('Queue ticket')}</p>
    <h2${raw(category && html` data-no-translate`)}>${category?.name ?? text('Get queue number')}</h2>
    ${raw(category && html`<p>${partyRange(category)}</p>`)}
  </header>
  <form class="sheet-body" data-queue-ticket>
    <input type="hidden" name="category_id" value="${category?.id}">
    ${raw(textField({ ...name, more: html`maxlength="120" autocomplete="name"` }))}
    ${raw(textField({ ...phone, more: html`maxlength="40" autocomplete="tel"` }, 'tel'))}
    ${raw(textField({ ...party, more: html`min="${least}" max="${most}" step="1" inputmode="numeric"` }, 'number'))}
    ${raw(textArea({ name: 'notes', label: text('Notes'), value: unanswered?.notes, more: html`maxlength="300"` }))}
    ${raw(unanswered && html`<p class="field-error" role="alert">${text(UNANSWERED)}</p>`)}
    <div class="sheet-foot two-buttons">
      <button type="button" class="button" data-queue-back>${text('Back')}</button>
      <button class="button primary" data-queue-send>${text('Get queue number')}</button>
    </div>
  </form>`);
  // The parts are looked up after `modal` has drawn them; those of an earlier form are no longer
  // the ones on the page.
  const send = partOfDialog<HTMLButtonElement>('queue-send');
  partOfDialog('queue-back').addEventListener('click', back);
  partOfDialog<HTMLFormElement>('queue-ticket').addEventListener('submit', async event => {
    // Has to happen before the first `await`, or the browser would submit the form itself and
    // leave the page.
    event.preventDefault();
    // Each request may give another number, so a second submit is ignored while the first is under
    // way.
    if (send.disabled) return;
    send.disabled = true;
    // Read before the first `await`, because `currentTarget` is null once the event has been
    // dispatched.
    const form = event.currentTarget as HTMLFormElement;
    const typed = new FormData(form);
    // The values are strings, so a party of 4 is sent as "4".
    const fields = Object.fromEntries(typed) as GuestSent<'POST /queue'>;
    try {
      const { data } = await request<GuestReply<'POST /queue'>>(url, {
        method: 'POST',
        body: JSON.stringify(fields),
      });
      // The guest may have opened another dialog during the request; the ticket then waits instead
      // of replacing it.
      await answered(form, options);
      showTicket(options, category, data.ticket);
    } catch (failure) {
      // A lost answer does not mean a lost request. The fields go back into a new form, which
      // warns before a second number is taken.
      if (!isRefusal(failure)) {
        await answered(form, options);
        openTicketForm(options, category, back, fields);
        return;
      }
      // Enabled before it is focused, since a disabled button cannot take the focus.
      send.disabled = false;
      send.focus();
      tellFailure(options, failure);
    }
  });
}

function showTicket({ modal, close }: QueueOptions, category: QueueCategory | null, ticket: string): void {
  modal(html`<div class="sheet-body queue-number">
    <p class="eyebrow">${text('Queue ticket')}</p>
    <h2${raw(category && html` data-no-translate`)}>${category?.name ?? text('Queue ticket')}</h2>
    <output data-no-translate>${ticket}</output>
    <p>${text('Keep this number and wait to be called.')}</p>
    <div class="sheet-foot"><button type="button" class="button primary" data-queue-done autofocus>${text('Done')}</button></div>
  </div>`);
  // Done closes the dialog for good and does not lead back to the list.
  partOfDialog('queue-done').addEventListener('click', close);
}
