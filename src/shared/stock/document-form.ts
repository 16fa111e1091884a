/*
 * Opens a stock document in a drawer, either as a form that is saved as a draft or finished, or as
 * a locked view that can be exported and perhaps withdrawn. The caller supplies the paths, the
 * body and the functions that bind, check and read the form, so one flow serves different kinds of
 * document. Saving and withdrawing go through onceOnly, together with a function that finds out
 * whether the write was done already. After a successful write, written is called with the message
 * for the person. The smaller helpers turn a document's status, supplier and history into text.
 */
import { Trash2 } from 'lucide';
import { html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';
import { changedByOthers } from '../requests/refusal';
import { type Complaint, formDialog, whileLocked } from '../screen/form-dialog';
import { ask } from '../screen/layer';
import type { Services } from '../screen/services';
import { onceOnly } from './once-only';
import { isDraftChanged, type SentDocument, wasSaved } from './saved-document';

export type DocumentStatus = 'draft' | 'posted' | 'cancelled';

/** What documents of ingredients and of goods have in common. */
export interface StoredDocument {
  id: number;
  document_number: string;
  status: DocumentStatus;
  document_time: number;
  notes?: string | null;
  imported_history?: boolean;
  withdrawn_time?: number | null;
  operator_name?: string;
  supplier_id?: number | null;
  supplier_name?: string | null;
  supplier_phone?: string | null;
  supplier_email?: string | null;
}

/**
 * The withdrawal is looked at first, so a posted document with a withdrawn_time reads "Withdrawn"
 * and not "Finish". The result is an English text: the table passes it through tr, the CSV file
 * takes it as it is. A status outside the three known ones reads "Draft".
 */
export function statusLabel({ status, withdrawn_time }: Pick<StoredDocument, 'status' | 'withdrawn_time'>): string {
  if (withdrawn_time) return 'Withdrawn';
  return { posted: 'Finish', cancelled: 'Cancelled', draft: 'Draft' }[status] ?? 'Draft';
}

/** The head above the documents' numbers. Elsewhere "No" is an answer. */
export function numberTitle({ languageText }: Pick<Services, 'languageText'>): string {
  return languageText({ en: 'No', id: 'No.', 'zh-CN': '单号', ko: '번호', ja: '番号' });
}

export interface DocumentForm {
  page: Pick<Services, 'api' | 'tr' | 'toast' | 'can' | 'modal' | 'closeModal'>;
  /** Where its kind is written, and the list of those like it. */
  path: string;
  listPath: string;
  /** None for a new one; `knownIds` are those that were there before it. */
  document: StoredDocument | null;
  knownIds: ReadonlySet<number>;
  isReadOnly: boolean;
  title: string;
  body: Markup;
  bind: (form: HTMLFormElement) => void;
  /**
   * isFinished is false when the form is being saved as a draft, so a check can ask less of it.
   */
  check: (form: HTMLFormElement, isFinished: boolean) => Complaint | null | undefined;
  /**
   * The status is left out because editDocument adds it from the button that was pressed.
   */
  fields: (form: HTMLFormElement) => Omit<SentDocument, 'status'>;
  /** Stays usable in a document that is only read. */
  alwaysOn?: string;
  discard: { label: string; question: string };
  deleteQuestion: string;
  exportIt: () => void;
  /** After every write, with what the person is told. */
  written: (message?: string) => Promise<unknown>;
}

/** Opens a document: to be written and finished, or to be read and withdrawn. */
export function openDocumentForm(options: DocumentForm): void {
  if (options.isReadOnly) showDocument(options);
  else editDocument(options);
}

/**
 * The status chosen by the last submit button is shared by the check, the request and the message.
 * A new document is sent with POST to path, a stored one with PATCH to its own address.
 */
function editDocument(options: DocumentForm): void {
  const { page, path, listPath, document: stored, knownIds, title, body, check, fields, written } = options;
  const { api, tr, can } = page;
  const sendOnce = onceOnly(tr);
  // A new document exists only in this form, so throwing it away needs no permission.
  const mayDelete = !stored || can('inventory', 'delete');
  const deletion = stored ? tr('Delete draft') : options.discard.label;
  let status: 'draft' | 'posted' = 'posted';
  const form = formDialog(page, {
    title,
    drawer: true,
    wide: true,
    cancel: false,
    body,
    submit: tr('Finish'),
    aside: html`${raw(mayDelete && html`<button type="button" class="button icon-only danger foot-start" data-delete-document aria-label="${deletion}" title="${deletion}">${raw(icon(Trash2))}</button>`)}
      <button type="submit" form="dialog-form" class="button save-draft" value="draft">${tr('Save as draft')}</button>`,
    bind: options.bind,
    check: form => check(form, status === 'posted'),
    async save(form) {
      const sent = { ...fields(form), status };
      // This one string is both the text handed to sendOnce and the body of the request, so the
      // two can't differ.
      const text = JSON.stringify(sent);
      const url = stored ? `${path}/${stored.id}` : path;
      await sendOnce({
        text,
        async send() {
          // Asked right before the write and inside send, so that a throw here keeps the PATCH
          // from going out. A new document has no stored state to compare with.
          if (stored && (await isDraftChanged(api, url, stored)))
            throw changedByOthers(tr('Somebody else has changed this draft. Open it again.'));
          await api(url, { method: stored ? 'PATCH' : 'POST', body: text });
        },
        // A new document has no id to ask for, so knownIds goes along to tell it from those listed
        // before.
        wasDone: () => wasSaved(api, { path, listPath, id: stored?.id ?? null, knownIds }, sent),
      });
    },
    saved: () => void written(tr(status === 'posted' ? 'Stock document finished.' : 'Draft saved.')),
  });
  // Listeners hang on the surrounding modal, since the draft button is tied to the form by its
  // form attribute and need not lie inside it.
  const dialog = form.closest('.modal')!;
  // Older Safaris don't tell which button has sent a form. Enter presses one too.
  dialog.addEventListener('click', ({ target }) => {
    // The click may land on something inside the button, hence closest. Clicks elsewhere leave the
    // status alone.
    const button = (target as Element).closest<HTMLButtonElement>('[type="submit"]');
    if (button) status = button.value === 'draft' ? 'draft' : 'posted';
  });
  dialog.querySelector('[data-delete-document]')?.addEventListener('click', async () => {
    const question = stored ? options.deleteQuestion : options.discard.question;
    // The form may have left the page while the question stood open; then nothing is deleted or
    // closed.
    if (!(await confirmed(page, question)) || !form.isConnected) return;
    // Nothing has reached the service yet, so closing is enough and written isn't called.
    if (!stored) page.closeModal();
    else await sendAndClose(options, dialog, () => api(`${path}/${stored.id}`, { method: 'DELETE' }));
  });
}

function showDocument(options: DocumentForm): void {
  const { page, path, document: stored, title, body, bind, exportIt, alwaysOn } = options;
  const { api, tr, can } = page;
  // Only a posted document that is not withdrawn or imported qualifies, and only for someone who
  // may update the inventory.
  const mayWithdraw =
    stored?.status === 'posted' && !stored.withdrawn_time && !stored.imported_history && can('inventory', 'update');
  page.modal({
    title,
    drawer: true,
    wide: true,
    trackChanges: false,
    body: html`<form id="dialog-form" class="form">${raw(body)}</form>`,
    footer: html`<p class="form-failure" role="alert" hidden></p>
      <button type="button" class="button" data-export-document>${tr('Export document')}</button>
      ${raw(mayWithdraw && html`<button type="button" class="button primary" data-withdraw>${tr('Withdraw')}</button>`)}`,
  });
  const form = document.getElementById('dialog-form') as HTMLFormElement;
  const dialog = form.closest('.modal')!;
  // Binding comes before the loop, so controls that bind adds straight away are disabled as well.
  // The footer's buttons lie outside this form and stay usable.
  bind(form);
  for (const control of form.querySelectorAll<HTMLInputElement>('input, select, textarea, button'))
    if (!alwaysOn || !control.matches(alwaysOn)) control.disabled = true;
  const sendOnce = onceOnly(tr);
  dialog.querySelector('[data-export-document]')!.addEventListener('click', exportIt);
  dialog.querySelector('[data-withdraw]')?.addEventListener('click', async () => {
    const question = tr('Withdraw this document and reverse its stock quantities?');
    if (!(await confirmed(page, question)) || !form.isConnected) return;
    // The button is drawn only if mayWithdraw holds, which requires a stored document.
    const url = `${path}/${stored!.id}`;
    const withdrawal = {
      text: 'withdraw',
      send: () => api(`${url}/withdraw`, { method: 'POST', body: '{}' }),
      // Reads the document again: a withdrawn_time shows that the withdrawal went through, even if
      // its answer was lost.
      wasDone: async () => !!(await api<{ data: StoredDocument }>(url)).data.withdrawn_time,
    };
    await sendAndClose(options, dialog, () => sendOnce(withdrawal), tr('Document withdrawn.'));
  });
}

/**
 * If the work doesn't succeed, the dialog stays open and written isn't called. After a success,
 * written runs even when the dialog has already left the page.
 */
async function sendAndClose(
  { page, written }: DocumentForm,
  dialog: Element,
  work: () => Promise<unknown>,
  done?: string,
): Promise<void> {
  if (!(await whileLocked(dialog, page.tr, work))) return;
  if (dialog.isConnected) page.closeModal();
  await written(done);
}

/** Asks above the page's dialog. */
export function confirmed({ tr }: Pick<Services, 'tr'>, question: string, text = ''): Promise<boolean> {
  // Needs an element with the id modal-root in the page.
  return ask({ host: document.getElementById('modal-root')!, tr, title: question, text, yes: tr('Confirm') });
}

/** How to reach a supplier. */
export function contactLine(supplier: {
  supplier_name?: string | null;
  supplier_phone?: string | null;
  supplier_email?: string | null;
}): string {
  // Missing and empty parts drop out along with their separator: a name and an email without a
  // phone give "name · email".
  return [supplier.supplier_name, supplier.supplier_phone, supplier.supplier_email].filter(Boolean).join(' · ');
}

/** When, who, and what: a line for each that has a time. */
export function historyMarkup(
  { tr, dateTime }: Pick<Services, 'tr' | 'dateTime'>,
  events: readonly (readonly [time: number | null | undefined, person: string | null | undefined, event: string])[],
): Markup {
  // An event without a time gives no line at all, while one without a person gives "time · event".
  const lines = events.flatMap(([time, person, event]) =>
    time ? [[dateTime(time), person, tr(event)].filter(Boolean).join(' · ')] : [],
  );
  return html`<ul class="document-history quiet" data-no-translate>${raw(lines.map(line => html`<li>${line}</li>`))}</ul>`;
}
