/*
 * Reads an outlet's queue and shows one of three dialogs: a notice when the queue is not active,
 * the ticket form when there are no kinds of table, or a list of the kinds with their counts. The
 * open list is read again on a timer and by its button, and both go through one guarded refresh.
 * Polling needs no stop call: it ends once the list element has left the document. Taking a number
 * is left to the ticket form, and going back from a listed kind starts the whole read again.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { openDialog, partOfDialog } from '../../shared/page/page-dialog';
import type { GuestQueue, GuestReply } from '../../shared/requests/service/guests';
import { text } from './online-order-texts';
import type { QueueCategory, QueueOptions } from './queue-options';
import { openTicketForm, partyRange, tellFailure } from './queue-ticket';

const POLL_MS = 5000;

/** Shows the outlet's queue, and gives the guest a number in it. */
export async function queue(options: QueueOptions): Promise<void> {
  // Taken before the request, because only a comparison with the dialog after the wait shows that
  // the guest moved on.
  const before = openDialog();
  try {
    const reply = await readQueue(options);
    // On a slow network the guest may have gone on to something else, or pressed twice.
    if (openDialog() === before) showQueue(options, reply);
  } catch (failure) {
    tellFailure(options, failure);
  }
}

async function readQueue({ url, request }: QueueOptions): Promise<GuestQueue> {
  return (await request<GuestReply<'GET /queue'>>(url)).data;
}

/**
 * The order of the cases matters: an inactive queue gets the notice even if categories came along.
 */
function showQueue(options: QueueOptions, { active, note, categories = [] }: GuestQueue): void {
  const { modal, close } = options;
  if (!active) {
    modal(html`<div class="sheet-body"><h2>${text('Queue is not active')}</h2>
      <div class="sheet-foot"><button type="button" class="button primary" data-queue-done autofocus>${text('Done')}</button></div></div>`);
    partOfDialog('queue-done').addEventListener('click', close);
    return;
  }
  // Without kinds there is no list to return to, so the form's back button closes the dialog.
  if (!categories.length) {
    openTicketForm(options, null, close);
    return;
  }
  modal(html`<header class="modal-head">
    <button type="button" class="link-button" data-queue-home>‹ ${text('Home')}</button>
    <h2>${text('Please select table type')}</h2>
  </header>
  <div class="sheet-body" data-queue-list>
    ${raw(note && html`<p class="note" data-no-translate>${note}</p>`)}
    <ul class="queue-rows" data-queue-rows></ul>
    <div class="sheet-foot"><button type="button" class="button" data-queue-refresh>${text('Refresh queue')}</button></div>
  </div>`);
  partOfDialog('queue-home').addEventListener('click', close);
  // Comes after `modal`, because the list's parts are looked up in the drawn dialog.
  followQueue(options, categories);
}

/** Keeps the open list as it is now, until another dialog takes its place. */
function followQueue(options: QueueOptions, first: QueueCategory[]): void {
  // This element stands for the life of the list: once another dialog replaces it, `isConnected`
  // is false and late replies are dropped.
  const list = partOfDialog('queue-list');
  const rows = partOfDialog('queue-rows');
  const button = partOfDialog('queue-refresh');
  // Starts empty, so the first `show` differs in its kinds and draws the rows.
  let shown: QueueCategory[] = [];
  const show = (categories: QueueCategory[]) => {
    if (kindsOf(categories) === kindsOf(shown)) showCounts(rows, categories);
    else draw(rows, rowsMarkup(categories));
    shown = categories;
  };
  let isReading = false;
  // A button that is really disabled would lose the focus with every poll.
  const setReading = (reading: boolean) => {
    isReading = reading;
    button.setAttribute('aria-disabled', String(reading));
  };
  const refresh = async () => {
    // The timer and the button share this check, so one list never has two reads under way.
    if (isReading || !list.isConnected) return;
    setReading(true);
    try {
      const reply = await readQueue(options);
      if (!list.isConnected) return;
      // Otherwise the queue was closed or lost its kinds, and `showQueue` replaces this dialog,
      // which also ends the polling.
      if (reply.active && reply.categories?.length) show(reply.categories);
      else showQueue(options, reply);
    } catch (failure) {
      if (list.isConnected) tellFailure(options, failure);
    } finally {
      // Runs after the early return and after a failure too; a flag left set would block later
      // reads.
      setReading(false);
    }
  };
  const poll = () =>
    setTimeout(async () => {
      // The next timer is set only after the read has ended, so a reply that takes 2 seconds puts
      // 7 seconds between two requests. A hidden page keeps the timer but sends nothing.
      if (!list.isConnected) return;
      if (document.visibilityState !== 'hidden') await refresh();
      poll();
    }, POLL_MS);

  // One listener on the list itself, since the rows and their buttons may be drawn anew.
  rows.addEventListener('click', ({ target }) => {
    const id = (target as Element).closest<HTMLElement>('[data-queue-take]')?.dataset['queueTake'];
    const category = shown.find(each => String(each.id) === id);
    if (category) openTicketForm(options, category, () => void queue(options));
  });
  button.addEventListener('click', () => void refresh());
  show(first);
  poll();
}

/** What makes the rows new ones: everything but who waits. */
function kindsOf(categories: readonly QueueCategory[]): string {
  // The order counts as well, because `showCounts` matches rows and categories by their place.
  return JSON.stringify(categories.map(({ id, name, min_people, max_people }) => [id, name, min_people, max_people]));
}

function rowsMarkup(categories: readonly QueueCategory[]): Markup {
  const rows = categories.map(
    category => html`<li>
      <b data-no-translate>${category.name}</b><small>${partyRange(category)}</small>
      <span class="queue-waiting"><strong data-queue-waiting aria-live="polite">${category.waiting ?? 0}</strong> ${text('tables in queue')}</span>
      <button type="button" class="button primary" data-queue-take="${category.id}" aria-label="${text('Take')} · ${category.name}">${text('Take')}</button>
    </li>`,
  );
  return html`${raw(rows)}`;
}

function showCounts(rows: HTMLElement, categories: readonly QueueCategory[]): void {
  rows.querySelectorAll('[data-queue-waiting]').forEach((count, place) => {
    const waiting = String(categories[place]!.waiting ?? 0);
    // Unchanged text is left alone, so the live region is not touched by every poll.
    if (count.textContent !== waiting) count.textContent = waiting;
  });
}
