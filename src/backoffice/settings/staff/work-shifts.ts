/*
 * Shows the planned work shifts as a table and opens a dialog that plans one shift for several
 * employees at once. The server holds one row per person, and shiftGroups puts rows that agree in
 * date, hours, name and status back together for display. On saving, the ticked boxes become one
 * NewShift per person, create sends them side by side, and a set remembers which ones were stored,
 * so that a repeated save leaves them out. textOf decides what counts as the same shift, both in
 * that set and among the server's rows.
 */
import { draw, html, raw } from '../../../shared/page/html';
import type { Employee, StaffShift } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { tableMarkup } from '../../../shared/screen/data-table';
import { fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { notePage, noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration, resource } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { storeDateKey } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { companyQuery, people, peopleIfAllowed } from './people';

/**
 * One person's shift as read from the form. The row's id is absent because the shift isn't stored
 * yet, and create adds the store when sending.
 */
type NewShift = Pick<StaffShift, 'user_id' | 'shift_date' | 'start_time' | 'end_time' | 'status' | 'notes'>;

/** The hours that people are to work, by those who work them together. */
export async function renderShiftWorkflow(force = false): Promise<void> {
  // Taken before the wait and asked after it: a slow reply must not draw into the main content
  // once another page has taken it over.
  const isHere = notePage();
  const [shifts, staff] = await Promise.all([resource('shifts', force), peopleIfAllowed(force)]);
  if (!isHere()) return;
  const names = new Map(staff.map(({ id, name }) => [id, name]));
  // Both rights are needed. Without them add is false and the actions column is left out, so the
  // table can only be read.
  const mayPlan = can('users') && can('users', 'create');
  const add =
    mayPlan &&
    html`<button type="button" class="button primary with-sign" data-new-shift>${raw(framework.signed('＋', tr('Add shift')))}</button>`;
  const table = tableMarkup(shiftGroups(shifts), {
    tr,
    id: ({ id }) => id,
    empty: framework.empty(tr('No shifts yet'), tr('Create a shift and associate employees.')),
    columns: [
      { title: tr('Name'), cell: ({ notes }) => html`<strong>${notes || tr('Shift')}</strong>`, isName: true },
      { title: tr('Date'), cell: ({ shift_date }) => html`${shift_date}` },
      { title: tr('Working hours'), cell: ({ start_time, end_time }) => html`${start_time}–${end_time}` },
      { title: tr('Status'), cell: ({ status }) => framework.statusBadge(status) },
      {
        title: tr('Associated employees'),
        cell: ({ userIds }) => {
          // An id without a known name is dropped from the names but still counted. With six
          // people, one of them unknown, the cell says 6 and lists the first four names found.
          const found = userIds.flatMap(id => names.get(id) ?? []).slice(0, 4);
          return html`<strong>${number(userIds.length)} ${tr('employee(s)')}</strong><small data-no-translate>${found.join(', ')}</small>`;
        },
      },
    ],
    ...(mayPlan && {
      actions: () => html`<button type="button" data-new-shift>${tr('Duplicate / assign')}</button>`,
    }),
  });
  draw(
    $('#main-content')!,
    html`${raw(framework.classicHead('shifts', add || undefined))}<section class="card list-card">${raw(table)}</section>`,
  );
}

/** Shifts that differ only in who works them. */
export function shiftGroups(shifts: readonly StaffShift[]): (StaffShift & { userIds: number[] })[] {
  // A Map keeps the order of insertion, so groups appear in the order in which their first shift
  // came.
  const groups = new Map<string, StaffShift & { userIds: number[] }>();
  for (const shift of shifts) {
    // An empty name counts as 'Shift', so unnamed rows and rows named exactly that share a group.
    // The literal is not translated, which keeps the grouping the same in every language.
    const key = [shift.shift_date, shift.start_time, shift.end_time, shift.notes || 'Shift', shift.status].join('|');
    // The first row lends its id and other fields to the group. Three rows for users 4, 7 and 9
    // with equal date, hours, name and status give one entry with userIds [4, 7, 9]; the shared
    // row itself isn't changed, as it is copied first.
    const group = groups.get(key) ?? { ...shift, userIds: [] };
    group.userIds.push(shift.user_id);
    groups.set(key, group);
  }
  return [...groups.values()];
}

/** Plans a shift for several people. */
export async function openShiftEditor(): Promise<void> {
  const isCurrent = noteOpening();
  // The shifts planned so far are kept as a snapshot from before any sending. create compares
  // against it to tell a new row from an equal one that was there already.
  const [all, planned] = await Promise.all([people(), resource('shifts')]);
  const staff = all.filter(worksHere);
  if (!isCurrent()) return;
  const boxes = staff.map(
    ({ id, name, work_mode, role }) =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="user_id" value="${id}"><span><strong data-no-translate>${name}</strong><small>${titleCase(work_mode || role)}</small></span></label>`,
  );
  // Pressing Save again after a failure sends only what is missing.
  const created = new Set<string>();
  // Set by the first failed save. From then on a save first reads the shifts again, and closing
  // the dialog redraws the list behind it.
  let hasFailed = false;
  const stillHere = noteScreen();
  formDialog(services, {
    title: tr('Create shift'),
    subtitle: tr('Set the working hours and associate employees.'),
    body: html`${raw(textField({ name: 'notes', label: tr('Shift name'), required: true, isName: true, placeholder: tr('Example: Morning shift'), more: html`autofocus` }))}
      ${raw(textField({ name: 'shift_date', label: tr('Shift date'), required: true, value: storeDateKey() }, 'date'))}
      <div class="field-pair">${raw(textField({ name: 'start_time', label: tr('Start time'), required: true }, 'time'))}${raw(textField({ name: 'end_time', label: tr('End time'), required: true }, 'time'))}</div>
      <fieldset class="form-part"><legend>${tr('Associated employees')}</legend>${raw(boxes.length ? boxes : html`<p class="quiet">${tr('Add employees for this outlet first.')}</p>`)}</fieldset>`,
    submit: tr('Save shift'),
    busy: tr('Saving…'),
    check: form => (chosenIn(form).length ? null : tr('Assign at least one employee to this shift.')),
    async save(form) {
      const shifts = chosenIn(form).map(user_id => shiftIn(form, user_id));
      // A request that failed here may still have been stored, so what the server now holds is
      // added to the set first. If this reading fails too, save ends with that error and nothing
      // is sent.
      if (hasFailed) for (const shift of await resource('shifts', true)) created.add(textOf(shift));
      const missing = shifts.filter(shift => !created.has(textOf(shift)));
      // allSettled waits for all the requests, where Promise.all would give up at the first
      // refusal and lose track of the others. If two of five fail, three enter the set and the
      // next save has two left to send.
      const sent = await Promise.allSettled(missing.map(shift => create(shift, planned)));
      // Results come in the order of missing, whatever order the replies arrived in, so the index
      // leads back to the right shift.
      sent.forEach((result, index) => {
        if (result.status === 'fulfilled') created.add(textOf(missing[index]!));
      });
      // One reason is enough for the dialog: the first in the order of the boxes is thrown, after
      // the successes have been noted.
      const failed = sent.find(result => result.status === 'rejected');
      if (failed) {
        hasFailed = true;
        // Needed on failure as well, since some of the shifts may have been stored and the cached
        // list would lack them.
        beginCacheGeneration();
        throw failed.reason;
      }
      beginCacheGeneration();
      toast(tr('Shift saved.'));
    },
    saved: () => void framework.renderClassic(true),
    // Some of them may be there, also when the others were refused.
    onClose: () => void (hasFailed && stillHere() && framework.renderClassic(true)),
  });
}

function worksHere({ active, role, store_ids = [] }: Employee): boolean {
  // A store administrator passes whatever store_ids holds; others need the current store in their
  // list. The store's id is made a number because includes compares strictly, and an employee
  // without a list counts as having none.
  return !!active && (role === 'admin_store' || store_ids.includes(Number(state.storeId)));
}

const chosenIn = (form: HTMLFormElement): number[] =>
  $$<HTMLInputElement>('[name="user_id"]:checked', form).map(({ value }) => Number(value));

function shiftIn(form: HTMLFormElement, user_id: number): NewShift {
  const value = (name: string) => fieldIn(form, name).value;
  return {
    user_id,
    shift_date: value('shift_date'),
    start_time: value('start_time'),
    end_time: value('end_time'),
    status: 'scheduled',
    notes: value('notes'),
  };
}

/**
 * The status is left out, so a stored shift is still recognised after its status has changed. JSON
 * quotes each text, so a name containing commas or bars can't run into the neighbouring field.
 */
function textOf({ user_id, shift_date, start_time, end_time, notes }: NewShift): string {
  return JSON.stringify([user_id, shift_date, start_time, end_time, notes]);
}

/** Without an answer, one that wasn't among those planned before tells that it arrived. */
function create(shift: NewShift, planned: readonly StaffShift[]): Promise<unknown> {
  const body = JSON.stringify({ store_id: state.storeId, ...shift } satisfies SentTo<'POST /api/resources/shifts'>);
  // Equal fields alone don't prove that this request arrived. If row 12 was planned before with
  // the same fields, it is passed over, while a new row 15 with them counts as ours.
  const isOurs = (row: StaffShift) => textOf(row) === textOf(shift) && !planned.some(({ id }) => id === row.id);
  // Reads past the cache. A failed reading gives undefined, just like a list without the row, so
  // it never counts as an arrival.
  const arrived = () =>
    resource('shifts', true).then(
      rows => rows.find(isOurs),
      () => undefined,
    );
  return sendChange(`/api/resources/shifts?${companyQuery()}`, { method: 'POST', body, arrived });
}
