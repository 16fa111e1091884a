/*
 * Shows an outlet's blocked contacts as a searchable list and lets people with the rights add,
 * edit or remove them. renderBlacklist reads the list, draws the page and wires its buttons;
 * openContact opens one dialog for both a new and a stored contact. The list read for the page
 * also serves the dialog, which finds the edited row in it and checks for duplicates against it.
 * After a successful save or removal the page is redrawn, so the list is read again rather than
 * patched in place.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { BlockedContact } from '../../../shared/records';
import { leavesPageOld } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn, textArea, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { ask } from '../../../shared/screen/layer';
import { listScreen } from '../../../shared/screen/list-screen';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import { wordsIn } from '../../../shared/texts/own-words';
import type { OnlineServicePage } from '../../framework/pages/online-service';

const ADDRESS = '/api/features/blacklist';

/** A coupon that a guest has is "Added" too. */
const WORDS = { added: ['Added', 'Ditambahkan', '添加时间', '추가 일시', '追加日時'] } as const;

/**
 * Besides filling the page, this serves the dialog's saver as its way to read the list anew.
 */
async function readContacts({ api, store }: OnlineServicePage): Promise<BlockedContact[]> {
  return (await api<ReplyTo<'GET /api/features/blacklist'>>(`${ADDRESS}?store_id=${store?.id}`)).data;
}

/** Whom the outlet serves only in person. */
export async function renderBlacklist(page: OnlineServicePage): Promise<void> {
  const { api, tr, can, toast, host, head, number, dateTime } = page;
  const contacts = await readContacts(page);
  // The user may have gone elsewhere during the request; drawing now would overwrite the page that
  // took this one's place.
  if (!page.isHere()) return;
  const add = html`<button type="button" class="button primary" data-add-contact>＋ ${tr('Add')}</button>`;
  draw(
    host,
    html`${raw(head)}
      <div class="note with-link"><span>${tr('Blocked contacts cannot place QR or online orders, join the queue, or make reservations at this outlet.')}</span>${raw(can('features', 'create') && add)}</div>
      <section data-records></section>`,
  );
  const records = host.querySelector<HTMLElement>('[data-records]')!;
  listScreen<BlockedContact>({
    tr,
    host: records,
    inCard: true,
    searchLabel: `${tr('Phone number')} / ${tr('Email')}`,
    // A missing reason leaves just a gap in the text, since join turns undefined and null into
    // empty strings.
    searchText: contact => [contactOf(contact), contact.data?.reason, dateTime(contact.create_time)].join(' '),
    // The figure is the whole list, even while a search narrows the rows.
    count: (_shown, all) => `${number(all)} ${tr('record(s)')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: html`<div class="empty"><strong>${tr('No blocked customers')}</strong></div>`,
      columns: [
        {
          title: tr('Blocked contact'),
          cell: contact => html`<strong>${contactOf(contact)}</strong>`,
          isName: true,
        },
        { title: tr('Reason'), cell: ({ data }) => html`${data?.reason || '—'}`, isName: true },
        { title: wordsIn(WORDS).added, cell: ({ create_time }) => html`${dateTime(create_time)}` },
      ],
      actions: ({
        id,
      }) => html`${raw(can('features', 'update') && html`<button type="button" data-edit-contact="${id}">${tr('Edit')}</button>`)}
        ${raw(can('features', 'delete') && html`<button type="button" class="danger" data-remove-contact="${id}">${tr('Delete')}</button>`)}`,
    },
  }).show(contacts);

  // Without the create right the button was not drawn, hence the optional call.
  host.querySelector('[data-add-contact]')?.addEventListener('click', () => openContact(page, contacts));
  // One listener on the section serves the buttons of rows that the list draws later, too.
  records.addEventListener('click', async ({ target }) => {
    const { editContact, removeContact } = (target as Element).closest('button')?.dataset ?? {};
    // Data attributes are text, while openContact compares ids strictly, so the id must become a
    // number first.
    if (editContact) openContact(page, contacts, Number(editContact));
    if (!removeContact) return;
    const title = tr('Remove this contact from the blacklist?');
    if (!(await ask({ host: document.querySelector('#modal-root')!, tr, title, yes: tr('Delete'), danger: true })))
      return;
    try {
      await api(`${ADDRESS}/${removeContact}`, { method: 'DELETE' });
      toast(tr('Contact removed from blacklist.'));
      // If this redraw fails, the catch below reports that as well, although the contact is
      // already gone.
      await page.redraw();
    } catch (failure) {
      toast((failure as Error).message, 'error');
      // What was there stays when it can't be read.
      if (leavesPageOld(failure)) await page.redraw().catch(() => undefined);
    }
  });
}

/**
 * Takes the first value that isn't empty: with phone null and an email stored, the email is the
 * result. Table, search and duplicate check share this, so a row is found and compared by the text
 * it shows.
 */
function contactOf({ data, code, name }: BlockedContact): string {
  return data?.phone || data?.email || code || name;
}

type Mode = 'phone' | 'email';

/**
 * Without an id no row matches, so contact stays undefined and the dialog starts empty as a new
 * entry.
 */
function openContact(page: OnlineServicePage, contacts: readonly BlockedContact[], id?: number): void {
  const contact = contacts.find(row => row.id === id);
  const { api, tr, toast, store } = page;
  // Holds the text of both tabs, because the form contains just the field of the open one.
  const typed: Record<Mode, string> = { phone: contact?.data?.phone ?? '', email: contact?.data?.email ?? '' };
  // Email opens first if it is the sole stored value; a new contact, or one with both, starts at
  // phone.
  let mode: Mode = typed.email && !typed.phone ? 'email' : 'phone';
  formDialog(page, {
    title: tr('Blacklist'),
    body: html`<div class="tabs" role="group" aria-label="${tr('Blocked contact')}">
        <button type="button" data-contact-mode="phone">${tr('Phone number')}</button><button type="button" data-contact-mode="email">${tr('Email')}</button></div>
      <div data-contact></div>
      ${raw(textArea({ name: 'reason', label: tr('Reason'), value: contact?.data?.reason ?? '', required: true, isName: true, placeholder: tr('Enter notes'), more: html`maxlength="1000"` }))}`,
    submit: tr('Block customer'),
    bind(form) {
      const place = form.querySelector<HTMLElement>('[data-contact]')!;
      // Marks the open tab and replaces the contact field with that of the current mode, filled
      // from typed.
      const paint = () => {
        for (const button of form.querySelectorAll<HTMLElement>('[data-contact-mode]')) {
          const isOpen = button.dataset['contactMode'] === mode;
          button.classList.toggle('active', isOpen);
          button.setAttribute('aria-pressed', String(isOpen));
        }
        draw(place, contactField(page, mode, typed[mode]));
        // The phone field is markup until mounted, so this has to follow the draw.
        if (mode === 'phone') globalThis.NalvoMemberPhone!.mount(place);
      };
      form.addEventListener('click', ({ target }) => {
        const chosen = (target as Element).closest<HTMLElement>('[data-contact-mode]')?.dataset['contactMode'];
        if (!chosen || chosen === mode) return;
        // Must run before mode changes and paint replaces the field, or the text typed so far is
        // lost.
        typed[mode] = fieldIn(form, mode).value.trim();
        mode = chosen as Mode;
        paint();
        // Hidden inputs are passed over, since they can't take the focus.
        place.querySelector<HTMLElement>('input:not([type="hidden"])')?.focus();
      });
      paint();
    },
    check(form) {
      if (!fieldIn(form, 'reason').value.trim()) return { field: 'reason', message: tr('Fill in this field.') };
      const wanted = fieldIn(form, mode).value.trim();
      // The edited row is left out, otherwise saving it with its contact unchanged would count as
      // a duplicate.
      const isKnown = contacts.some(row => row.id !== id && contactOf(row) === wanted);
      return isKnown ? tr('This contact is blocked already.') : null;
    },
    saver: form =>
      recordSaver(form, {
        stored: contact,
        known: contacts,
        url: ADDRESS,
        send: sendBy(api),
        list: () => readContacts(page),
        groups: ['data'],
        together: [['name', 'code']],
        // Other keys of the stored data are kept. Phone and email are cleared first and the open
        // mode is then set, so the order matters: in email mode the result has phone null and the
        // typed email, even if a phone was stored before.
        read(form: HTMLFormElement): SentTo<'POST /api/features/blacklist'> {
          const value = fieldIn(form, mode).value.trim();
          const data = {
            ...contact?.data,
            phone: null,
            email: null,
            [mode]: value,
            reason: fieldIn(form, 'reason').value.trim(),
          };
          // The contact doubles as name and code, which is why the saver treats those two as one
          // change.
          return { store_id: store?.id, name: value, code: value, active: true, status: 'active', data };
        },
      }),
    showAnew: () => page.isHere() && page.redraw(),
    saved() {
      toast(tr('Contact blocked.'));
      // The focus waits for the redraw, because the button to focus is drawn by it.
      void page.redraw().then(() => document.querySelector<HTMLElement>('[data-add-contact]')?.focus());
    },
  });
}

function contactField({ tr }: OnlineServicePage, mode: Mode, value: string): Markup {
  if (mode === 'phone')
    return globalThis.NalvoMemberPhone!.markup({ value, id: 'blacklist-phone', label: tr('Phone number') }) as Markup;
  const more = html`maxlength="254" autocomplete="off"`;
  return textField({ name: 'email', label: tr('Email'), value, required: true, isName: true, more }, 'email');
}
