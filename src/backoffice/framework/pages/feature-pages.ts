/*
 * Lists, edits and deletes the records of a kind with one generic set of screens, which take their
 * columns and fields from the kind's description. The list's buttons carry the kind and the id,
 * and the dialog builds a control for each described field and reads the form back by the same
 * descriptions, so `classicFormControl` and `typedIn` have to agree on every field kind. List and
 * dialog both note where the user is before they wait for data, and draw nothing if that has
 * changed. After a save or a deletion the route is drawn again.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { FeatureRecord } from '../../../shared/records';
import {
  amountIn,
  decimalField,
  fieldIn,
  selectField,
  switchField,
  textArea,
  textField,
} from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { ask } from '../../../shared/screen/layer';
import { listScreen } from '../../../shared/screen/list-screen';
import { currentStore } from '../../../shell/current-outlet';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { formSaver, save } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { named } from '../lists/cells';
import { empty, signed, statusBadge } from '../page-helpers';
import { type FeatureField, featureKind, featureRecords } from './feature-records';
import { headWithOutlet, type PageTexts } from './page-head';

/** A page that lists the records of such a kind. */
export async function renderClassicFeature(texts: PageTexts, kind: string, force: boolean): Promise<void> {
  // Has to be taken before the wait. Taken after it, a slow reply would count the page opened
  // since as its own and draw over it.
  const isHere = notePage();
  const { columns, readonly } = featureKind(kind);
  const records = await featureRecords(kind, force);
  if (!isHere()) return;
  // `readonly` outweighs the role: evaluations get neither Add nor Delete, even for somebody who
  // may do both. Editing depends on the role alone and is decided in the row's actions.
  const may = { add: !readonly && can('features', 'create'), remove: !readonly && can('features', 'delete') };
  const add = html`<button type="button" class="button primary with-sign" data-new-feature="${kind}">${raw(signed('＋', tr('Add')))}</button>`;
  const host = $('#main-content')!;
  draw(host, html`${raw(headWithOutlet(texts, may.add ? add : undefined))}<section data-records></section>`);
  listScreen<FeatureRecord>({
    tr,
    host: $('[data-records]', host)!,
    inCard: true,
    title: tr(texts.title),
    searchLabel: tr('Search'),
    // The whole `data` goes in as JSON, so a search also reaches values that no column shows, and
    // the names of the fields.
    searchText: ({ name, code, data }) => `${name} ${code ?? ''} ${JSON.stringify(data)}`,
    // Counts all records, so it stays at 40 while a search shows 2 of them.
    count: (_shown, all) => `${number(all)} ${tr('configured record(s)')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: empty(
        tr('No records yet'),
        tr(may.add ? 'Use Add to create the first record.' : 'Data will appear as records are added.'),
      ),
      columns: [
        { title: tr('Name'), cell: ({ name }) => named(name), isName: true },
        ...columns.map(([heading, text, className = '']) => ({
          title: tr(heading),
          // The column functions return plain text that guests may have written; `html` escapes it
          // here.
          cell: (record: FeatureRecord) => html`${text(record)}`,
          isName: true,
          className,
        })),
        { title: tr('Status'), cell: ({ active }) => statusBadge(active ? 'active' : 'inactive') },
      ],
      // A kind that is `readonly` keeps this button under the word Review, and it opens the same
      // dialog. A condition that is false leaves its button out.
      actions: ({ id }) =>
        html`${raw(can('features', 'update') && html`<button type="button" data-edit-feature="${kind}" data-id="${id}">${tr(readonly ? 'Review' : 'Edit')}</button>`)}
          ${raw(may.remove && html`<button type="button" class="danger" data-delete-feature="${kind}" data-id="${id}">${tr('Delete')}</button>`)}`,
    },
  }).show(records);
}

/** Changes a record, or makes one when there is no id. */
export async function openFeatureModal(kind: string, id?: number): Promise<void> {
  const { title, fields } = featureKind(kind);
  // Noted before both reads below, so that a dialog whose data comes late does not open over what
  // was opened since.
  const isCurrent = noteOpening();
  const record = id === undefined ? undefined : await recordOf(kind, id);
  const known = await featureRecords(kind);
  if (!isCurrent()) return;
  // The defaults are for a new record, which begins active and without data. They replace only
  // undefined, so a stored `active` of 0 stays and its switch begins off.
  const { name, code, active = true, data = {} } = record ?? {};
  formDialog(services, {
    title: trAbout(() => tr(title), record ? 'Edit {x}' : 'Add {x}'),
    subtitle: tr('Changes are timestamped and retained in the audit trail.'),
    wide: true,
    body: html`${raw([
      textField({ name: 'name', label: tr('Name'), value: name ?? '', required: true }),
      textField({ name: 'code', label: tr('Code'), value: code ?? '' }),
      ...fields.map(field => classicFormControl(field, data[field[0]])),
      switchField({ name: 'active', label: tr('Active'), on: !!active }),
    ])}`,
    submit: tr('Save'),
    busy: tr('Saving…'),
    // With a stored record the save is a PATCH with the id behind the url, as in
    // /api/features/evaluations/4.
    saver: form =>
      formSaver(form, {
        stored: record,
        known,
        url: `/api/features/${kind}`,
        // Forced, because the cached list may be the very one the dialog was opened from.
        list: () => featureRecords(kind, true),
        groups: ['data'],
        // An empty code is sent as null. `data` gets one entry for each described field, typed by
        // its kind: a rating field showing 5 is sent as the number 5.
        read: (form: HTMLFormElement) => ({
          name: fieldIn(form, 'name').value,
          code: fieldIn(form, 'code').value || null,
          status: 'active',
          active: fieldIn(form, 'active').checked,
          store_id: state.storeId,
          company_id: currentStore()?.company_id ?? null,
          data: Object.fromEntries(fields.map(([field, , kind]) => [field, typedIn(fieldIn(form, field), kind)])),
        }),
        done: trAbout(titleCase(title), '{x} saved.'),
      }),
    saved: () => void route(true),
  });
}

/** A list on the screen may be older than what the service has. */
async function recordOf(kind: string, id: number): Promise<FeatureRecord> {
  // `Number` lets an id that was read from a button's data attribute, such as "4", match the
  // record 4 under the strict comparison.
  const among = (records: FeatureRecord[]) => records.find(record => record.id === Number(id));
  // The forced read happens only when the first list lacks the record, so a known id costs no
  // further request. An id missing from both ends in the error below.
  const found = among(await featureRecords(kind)) ?? among(await featureRecords(kind, true));
  if (!found) throw new Error(tr('Record not found.'));
  return found;
}

/** One labelled control of a record's own fields. */
function classicFormControl([name, label, kind]: FeatureField, value: unknown): Markup {
  // `data` holds unknown values, so the cast only satisfies the field builders; nothing is
  // converted here.
  const options = { name, label: tr(label), value: value as string | number | null };
  if (kind === 'checkbox') return switchField({ name, label: tr(label), on: !!value });
  if (kind === 'textarea') return textArea(options);
  if (kind === 'number') return decimalField(options);
  if (kind === 'rating') return decimalField({ ...options, min: 1, max: 5, more: html`step="1"` });
  // What is left and is no select is used as the type of the input, as 'email' and 'text' are. A
  // new kind with a control of its own needs its case above this line.
  if (!kind.startsWith('select:')) return textField(options, kind);
  // 'select:open,picked_up' gives the values open and picked_up, labelled Open and Picked Up. A
  // value therefore cannot contain a comma.
  const choices = kind.slice('select:'.length).split(',');
  return selectField(
    options,
    choices.map(choice => ({ value: choice, label: titleCase(choice) })),
  );
}

/**
 * The way back from `classicFormControl`: a switch gives a boolean, a number field a number or
 * null, and everything else its text.
 */
function typedIn(field: HTMLInputElement, kind: string): unknown {
  if (kind === 'checkbox') return field.checked;
  // Number fields are known by their data mark, not by their kind, so 'number' and 'rating' take
  // the same way.
  if (!field.dataset['number']) return field.value;
  const amount = amountIn(field);
  // `Number('')` would be 0, so a cleared rating is turned into null before it can become a real
  // value.
  return amount === '' ? null : Number(amount);
}

/**
 * Nothing is sent unless the question is answered with yes.
 */
export async function deleteFeature(kind: string, id: number): Promise<void> {
  const question = { title: tr('Delete this record?'), text: tr('It remains in the audit trail.'), yes: tr('Delete') };
  if (!(await ask({ host: $('#modal-root')!, tr, ...question, danger: true }))) return;
  const company = currentStore()?.company_id ?? '';
  // Waited for, so that the list is read again only after the record is gone. If the save throws,
  // the page is not drawn anew.
  await save(`/api/features/${kind}/${id}?company_id=${company}`, { method: 'DELETE', done: tr('Record deleted.') });
  void route(true);
}
