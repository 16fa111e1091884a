/*
 * Shows the reasons cashiers can pick from, one card for each category, and opens the dialog that
 * adds or changes one. Both the page and the dialog read the records through one helper, which
 * passes on whether a fresh read is wanted. The page's buttons carry category and id as data
 * attributes, the same two values the dialog's function takes. After a save the register's copy is
 * emptied and the page is drawn again with a forced read. Each of the two exported functions takes
 * a token before it waits, and stops if the token is no longer current afterwards.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { OperationReason, ReasonCategory } from '../../shared/records';
import type { SentTo } from '../../shared/requests/service';
import { fieldIn, switchField, textArea, textField } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { currentStore } from '../../shell/current-outlet';
import { noteOpening } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { formSaver } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import { framework } from '../../subsystems';

/**
 * Names the records in three places that have to agree: the read, the address a save is sent to
 * and the delete button's attribute.
 */
const KIND = 'operation_reasons';

/**
 * The records come back in a general type, hence the double cast; nothing is checked at run time.
 */
const reasonsOf = async (force?: boolean): Promise<OperationReason[]> =>
  (await framework.featureRecords(KIND, force)) as unknown as OperationReason[];

/** What cashiers choose from when they must say why. */
export async function renderOperationReasons(force = false): Promise<void> {
  // Has to be taken before the wait: it tells afterwards whether this page is still the one being
  // shown, so a slow reply can't draw over another page.
  const isHere = notePage();
  const reasons = await reasonsOf(force);
  if (!isHere()) return;
  const cards = framework.operationReasonCategories.map(([category, title, about]) => {
    // applies_to decides, and category counts only where applies_to is empty. A record with
    // applies_to "void" and category "refund" is therefore listed under "void" alone.
    const own = reasons.filter(({ data }) => (data.applies_to || data.category) === category);
    return reasonCard(category, title, about, own);
  });
  draw(
    $('#main-content')!,
    html`${raw(framework.classicHead('operation-reasons'))}
      <p class="reasons-about quiet">${tr('Configured reasons are required in their matching cashier workflow and retained with the transaction audit trail.')}</p>
      <div class="reason-cards">${raw(cards)}</div>`,
  );
}

function reasonCard(category: string, title: string, about: string, reasons: readonly OperationReason[]): Markup {
  const add = html`<button type="button" class="button with-sign" data-add-operation-reason="${category}" aria-label="${trAbout(() => tr(title), 'Add {x}')}">${raw(framework.signed('＋', tr('Add reason')))}</button>`;
  const none = html`<li class="quiet"><span><strong>${tr('No reasons configured')}</strong><small>${tr('Cashiers may continue without a reason until one is added.')}</small></span></li>`;
  // Permissions are asked per action: the add button needs "create", while the rows ask for
  // "update" and "delete" separately, so somebody may see one of the buttons without the others.
  return html`<section class="card reason-card">
    <header class="part-head"><div><h2>${tr(title)}</h2><p class="quiet">${tr(about)}</p></div>${raw(can('features', 'create') && add)}</header>
    <ul>${raw(reasons.length ? reasons.map(reason => reasonRow(category, reason)) : none)}</ul>
  </section>`;
}

function reasonRow(category: string, { id, name, active, data }: OperationReason): Markup {
  // Editing needs the category as well as the id, because the dialog refuses to open without a
  // known category. Deleting needs only the kind of record and the id.
  const edit = html`<button type="button" data-edit-operation-reason="${category}" data-id="${id}">${tr('Edit')}</button>`;
  const remove = html`<button type="button" class="danger" data-delete-feature="${KIND}" data-id="${id}">${tr('Delete')}</button>`;
  return html`<li>
    <span data-no-translate><strong>${name}</strong>${raw(!!data.description && html`<small>${data.description}</small>`)}</span>
    ${raw(framework.statusBadge(active ? 'active' : 'inactive'))}
    <span class="row-actions">${raw(can('features', 'update') && edit)}${raw(can('features', 'delete') && remove)}</span>
  </li>`;
}

/** A reason for one kind of step; without an id, a new one. */
export async function openOperationReasonEditor(category: string, id?: number): Promise<void> {
  const found = framework.operationReasonCategories.find(([key]) => key === category);
  // An unknown category ends here, before an opening is noted or anything is read.
  if (!found) return;
  // Noted before the read, so that this dialog doesn't appear late if the opening is no longer
  // current when the reasons arrive.
  const isCurrent = noteOpening();
  const reasons = await reasonsOf();
  if (!isCurrent()) return;
  // An id taken from a data attribute is text at run time, whatever its type says, so "12" is
  // turned into 12 before comparing. Without an id the result is NaN, which equals nothing: no
  // reason is found and the fields start empty.
  const reason = reasons.find(row => row.id === Number(id));
  formDialog(services, {
    title: tr(id === undefined ? 'Add reason' : 'Edit reason'),
    subtitle: tr(found[1]),
    body: html`${raw([
      textField({
        name: 'name',
        label: tr('Reason'),
        value: reason?.name ?? '',
        required: true,
        isName: true,
        placeholder: tr('Example: Customer changed their mind'),
        more: html`maxlength="160" autofocus`,
      }),
      textArea({
        name: 'description',
        label: tr('Internal note'),
        value: reason?.data.description ?? '',
        isName: true,
        placeholder: tr('Optional guidance for staff'),
        more: html`maxlength="500"`,
      }),
      switchField({
        name: 'active',
        label: tr('Available to cashiers'),
        on: Boolean(reason?.active ?? true),
        hint: tr('Turn this off to retain history without showing it in new transactions.'),
      }),
    ])}`,
    submit: tr('Save reason'),
    busy: tr('Saving…'),
    // A name of spaces alone counts as empty, in line with the trimming when the form is read.
    check: form => (fieldIn(form, 'name').value.trim() ? null : { field: 'name', message: tr('Fill in this field.') }),
    saver: form =>
      formSaver(form, {
        stored: reason,
        known: reasons,
        url: `/api/features/${KIND}`,
        // Forced, so that the list is read anew and not taken from what an earlier read left
        // behind.
        list: () => reasonsOf(true),
        groups: ['data'],
        // The switch goes into active; status is sent as "active" either way. The category comes
        // from the dialog's argument and is written to applies_to, the field the page looks at
        // first.
        read: (form: HTMLFormElement): SentTo<'POST /api/features/operation_reasons'> => ({
          name: fieldIn(form, 'name').value.trim(),
          active: fieldIn(form, 'active').checked,
          status: 'active',
          store_id: state.storeId,
          company_id: currentStore()?.company_id ?? null,
          data: { applies_to: category as ReasonCategory, description: fieldIn(form, 'description').value.trim() },
        }),
        done: tr('Operating reason saved and available in the cashier.'),
      }),
    saved: () => {
      // The register reads them with its next data.
      if (state.posData) state.posData.operationReasons = [];
      // Not waited for, so the dialog needn't stay until the page has been read and drawn again.
      void framework.renderClassic(true);
    },
  });
}
