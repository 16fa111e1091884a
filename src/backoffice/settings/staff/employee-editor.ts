/*
 * Opens the drawer in which an employee's account is made, changed or deleted, and deals with a
 * POS PIN that the service makes by itself. openEmployeeEditor loads people and roles, gives the
 * form to the dialog and plugs in the steps: bindOutlets wires the outlet choice, complaintAbout
 * checks the input, and employeeSaver sends it. The saver's result then decides whether a second
 * dialog shows the PIN, asks for a new one, or doesn't appear. A person without an id stands for a
 * new account throughout.
 */
import { html, raw } from '../../../shared/page/html';
import type { Employee, Role, WorkMode } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn, switchField } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver } from '../../../shared/screen/record-saver';
import { modal, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { save } from '../../../shell/request/save';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import { employeeForm } from './employee-form';
import { companyQuery, employeeRoleOptions, leadsCompany, people } from './people';

/**
 * What the saver hands to the dialog's saved step. A PIN in hand and a lost PIN exclude each
 * other: isPinLost can be true only when pin is missing.
 */
interface Saved {
  employee: Employee;
  /**
   * Filled from the service's reply alone; a PIN that was typed into the form isn't repeated here.
   */
  pin?: string | undefined;
  /** The service has made a PIN, but the reply with it got lost. */
  isPinLost: boolean;
}

/** Changes somebody's account; without an id, makes one. */
export async function openEmployeeEditor(id?: number | null, { driver = false } = {}): Promise<void> {
  const isNew = id === undefined || id === null;
  if (!can('users', isNew ? 'create' : 'update')) {
    toast(tr('Your role cannot change employee accounts.'), 'error');
    return;
  }
  // Noted before the loading, so that a late reply doesn't open this drawer over something newer.
  const isCurrent = noteOpening();
  const [all, options] = await Promise.all([people(), employeeRoleOptions()]);
  if (!isCurrent()) return;
  // Without an id, Number(undefined) is NaN and matches no row, so person stays empty. The form
  // and the saver take the missing person.id as the sign of a new account.
  const person: Partial<Employee> = all.find(row => row.id === Number(id)) ?? {};
  // A role that has been switched off is offered to the person who already has it, or the field
  // would have no option for the stored value.
  const roles = options.filter(role => role.active || role.id === person.role_profile_id);
  // A new account must have a role, so the form would be impossible to complete without any.
  // Existing accounts may go on without one.
  if (isNew && !roles.length) {
    askForRole();
    return;
  }
  // Holds for a new driver and also for anybody whose stored view is delivery, however the editor
  // was opened.
  const isDriver = driver || person.work_mode === 'delivery';
  const mayChangePassword = isNew || leadsCompany();
  // People can't delete the account they are signed in with, whatever their permissions.
  const mayDelete = !isNew && Number(id) !== state.boot!.user.id && can('users', 'delete');

  formDialog<Saved>(services, {
    title: tr(isDriver ? 'Driver' : 'Employees'),
    drawer: true,
    body: employeeForm({ person, roles, driver: isDriver, mayChangePassword }),
    deletion: mayDelete && {
      label: tr('Delete'),
      question: { title: trAbout(person.name ?? '', 'Delete {x}?') },
      send: () => save(`/api/users/${id}?${companyQuery()}`, { method: 'DELETE', done: tr('Employee deleted.') }),
      deleted: () => route(true),
    },
    aside: switchField({
      name: 'active',
      label: tr('Active employee'),
      on: person.active !== false && person.active !== 0,
      more: html`form="dialog-form"`,
    }),
    submit: tr('Save'),
    busy: tr('Saving…'),
    // The last argument is the editor's own outlets, taken from their row in the same list. If
    // they have no row there, it is empty.
    bind: typed => bindOutlets(typed, person, all.find(({ id }) => id === state.boot!.user.id)?.store_ids ?? []),
    check: typed => complaintAbout(typed, person),
    saver: typed => employeeSaver(typed, { all, person, isDriver }),
    showAnew: () => route(true),
    saved({ employee, pin, isPinLost }) {
      if (pin) showPin(employee.name, pin);
      else if (isPinLost) askForPin(employee);
      void route(true);
    },
  });
}

/**
 * Stands in for the form when no role can be chosen. Cancel alone is wired here; the other button
 * just carries data-new-role, the same mark as on the employees page.
 */
function askForRole(): void {
  modal({
    title: tr('Create a role first'),
    subtitle: tr('Every employee must have a reusable permission role.'),
    body: html`<p class="note with-link"><b class="step">1</b><span><strong>${tr('Role → Employee')}</strong> ${tr('Add a role and choose its POS and backoffice permissions. Then return here to create the employee.')}</span></p>`,
    footer: html`<button type="button" class="button" data-form-cancel>${tr('Cancel')}</button>${raw(can('roles', 'create') && html`<button type="button" class="button primary" data-new-role>${tr('Create role')}</button>`)}`,
  });
  $('#modal-root [data-form-cancel]')!.addEventListener('click', () => services.closeModal());
}

/** Outlets are boxes behind a button, and those that are ticked stand in front of it. */
function bindOutlets(form: HTMLFormElement, { role }: Partial<Employee>, own: readonly number[]): void {
  const chips = $('[data-outlet-chips]', form)!;
  const picker = $('.outlet-picker', form)!;
  const boxes = $$<HTMLInputElement>('[name="store_ids"]', form);
  // The boxes hold the choice and the chips merely mirror it, so the chips are rebuilt from
  // scratch after each change.
  const refresh = () => {
    chips.replaceChildren(
      ...boxes
        .filter(({ checked }) => checked)
        .map(box => {
          const name = box.closest('label')!.textContent!.trim();
          const chip = document.createElement('button');
          Object.assign(chip, { type: 'button', className: 'chip', textContent: `${name} ×` });
          chip.setAttribute('aria-label', trAbout(name, 'Remove {x}'));
          chip.addEventListener('click', () => {
            box.checked = false;
            // Setting checked from code fires no event. This one bubbles up to the picker's
            // listener, which marks the outlets as chosen and redraws the chips.
            box.dispatchEvent(new Event('change', { bubbles: true }));
          });
          return chip;
        }),
    );
    // An existing person's role comes from the record; for a new one it is whatever the role field
    // says at the moment.
    const isEverywhere = (role ?? fieldIn(form, 'role').value) === 'admin_store';
    // This plain text disappears by itself, because the next refresh replaces all children.
    if (!chips.children.length) chips.textContent = tr(isEverywhere ? 'All company outlets' : 'No outlets assigned');
  };
  // Turns true at the first change made by hand and never back, after which a change of role
  // leaves the ticks alone.
  let isChosen = false;
  picker.addEventListener('change', () => {
    isChosen = true;
    refresh();
  });
  // If the editor has outlets 1 and 3, choosing admin_store ticks those two, and going back to
  // staff restores the ticks as they were drawn. Ticking from code fires no change event, so
  // isChosen stays false and the role can be switched back and forth.
  fieldIn(form, 'role').addEventListener('change', ({ target }) => {
    const leads = (target as HTMLSelectElement).value === 'admin_store';
    // Until somebody chooses, staff work in the outlet that is open, and another owner has what the one who edits has.
    if (!isChosen) for (const box of boxes) box.checked = leads ? own.includes(Number(box.value)) : box.defaultChecked;
    refresh();
  });
  $('[data-choose-outlets]', form)!.addEventListener('click', ({ currentTarget }) => {
    picker.hidden = !picker.hidden;
    (currentTarget as HTMLElement).setAttribute('aria-expanded', String(!picker.hidden));
  });
  // The first run draws chips for the boxes that start out ticked.
  refresh();
}

/** Somebody may work in outlets that the one who edits doesn't see: they stay. */
function outletsIn(form: HTMLFormElement, { store_ids = [] }: Partial<Employee>): number[] {
  // With outlets 1 and 2 on screen, stored outlets 2 and 9, and only box 1 ticked, the result is 1
  // and 9: outlet 2 was visibly unticked and goes, while 9 had no box and is kept.
  const seen = new Set((state.boot?.stores ?? []).map(({ id }) => id));
  const chosen = $$<HTMLInputElement>('[name="store_ids"]', form).filter(({ checked }) => checked);
  return [...chosen.map(({ value }) => Number(value)), ...store_ids.filter(id => !seen.has(id))];
}

/**
 * A field that isn't in the form reads like an empty one. The password fields need this tolerance,
 * as they are left out for editors who may not change them, though they are read without trimming.
 */
const valueIn = (form: HTMLFormElement, name: string): string => fieldIn(form, name)?.value.trim() ?? '';

/**
 * Returns null if the form may be sent. Store admins need no outlet; everybody else needs at least
 * one, and outlets without a box count too.
 */
function complaintAbout(form: HTMLFormElement, person: Partial<Employee>): Complaint | null {
  // A disabled role field means an existing person or a driver: the stored role counts then, and
  // staff for a new driver. This has to run before saving starts, because every field is off
  // during it.
  const role = fieldIn(form, 'role').disabled ? (person.role ?? 'staff') : fieldIn(form, 'role').value;
  if (role !== 'admin_store' && !outletsIn(form, person).length) return tr('Assign at least one outlet.');
  // Passwords are compared as typed, spaces included. Two missing or two blank fields are equal
  // and pass.
  const passwords = ['password', 'confirm_password'].map(name => fieldIn(form, name)?.value ?? '');
  return passwords[0] === passwords[1] ? null : { field: 'confirm_password', message: tr('Passwords do not match.') };
}

/**
 * Builds the body that is sent for new and existing accounts alike. Blank optional details become
 * null, whereas a blank password or PIN is left out of the body altogether. The role goes along
 * only for a new account.
 */
function employeeIn(form: HTMLFormElement, person: Partial<Employee>, isDriver: boolean): SentTo<'POST /api/users'> {
  const password = fieldIn(form, 'password')?.value;
  const pos_pin = valueIn(form, 'pos_pin');
  // Not asked of the field: while the form is being saved, all of them are off.
  const role = isDriver ? 'staff' : (fieldIn(form, 'role').value as Role);
  // For an existing person who isn't staff, work_mode is left out of the body, whatever the view
  // field shows.
  const keepsView = !!person.id && person.role !== 'staff';
  // Whoever drives today may sell again tomorrow.
  const view = isDriver && !person.id ? 'delivery' : (valueIn(form, 'work_mode') as WorkMode);
  // Filtering out blanks keeps a lone first name free of a trailing space. The active switch sits
  // in the dialog's aside and is tied to the form by its form attribute; form.elements lists such
  // fields as well.
  return {
    name: [valueIn(form, 'first_name'), valueIn(form, 'last_name')].filter(Boolean).join(' '),
    email: valueIn(form, 'email'),
    phone: valueIn(form, 'phone') || null,
    gender: ((form.elements.namedItem('gender') as RadioNodeList).value || 'unspecified') as Gender,
    ...(!person.id && { role }),
    role_profile_id: Number(valueIn(form, 'role_profile_id')),
    store_ids: outletsIn(form, person),
    ...(!keepsView && { work_mode: view }),
    employee_number: valueIn(form, 'employee_number') || null,
    dob: valueIn(form, 'dob') || null,
    nik: valueIn(form, 'nik') || null,
    active: (form.elements.namedItem('active') as HTMLInputElement).checked,
    ...(password && { password, confirm_password: fieldIn(form, 'confirm_password').value }),
    ...(pos_pin && { pos_pin }),
  };
}

type Gender = NonNullable<Employee['gender']>;

interface Opened {
  all: readonly Employee[];
  person: Partial<Employee>;
  isDriver: boolean;
}

/**
 * Emails are compared without regard to case. A row that has no email matches nobody, not even a
 * blank address.
 */
const isSame = (row: Employee, sent: { email: string }): boolean =>
  row.email?.toLowerCase() === sent.email.toLowerCase();

/**
 * The variable pin links two steps: send fills it from the reply, and the returned function reads
 * it when the save is over.
 */
function employeeSaver(form: HTMLFormElement, { all, person, isDriver }: Opened): () => Promise<Saved> {
  let pin: string | undefined;
  const save = recordSaver<Employee, { email: string }>(form, {
    stored: person.id ? (person as Employee) : undefined,
    known: all,
    read: typed => employeeIn(typed, person, isDriver),
    url: `/api/users?${companyQuery()}`,
    async send(url, method, fields, look) {
      // Wraps a record that look has found in the shape of a reply. It has no generated_pos_pin,
      // so if this stands in for the real reply, pin stays undefined and the check after saving
      // has to find out whether a PIN was lost.
      const arrived = async () => {
        const data = await look?.();
        return data && { data };
      };
      const options = { method, body: JSON.stringify(fields), ...(look && { arrived }) };
      const reply = await sendChange<ReplyTo<'POST /api/users'>>(url, options);
      pin = reply.generated_pos_pin;
      return reply.data;
    },
    list: () => people(true),
    isSame,
  });
  return async () => {
    // Without a typed PIN, pos_pin falls back to has_pos_pin. It is then a flag rather than a PIN,
    // and serves solely to tell whether the person has one that is already known about.
    const { email, pos_pin = person.has_pos_pin } = employeeIn(form, person, isDriver);
    const employee = await save();
    beginCacheGeneration();
    toast(tr(isDriver ? 'Driver saved.' : 'Employee saved.'));
    // The lookup below is needed only if no PIN came back, none was typed and none was set before.
    if (pin || pos_pin) return { employee, pin, isPinLost: false };
    // The account is saved by now, so a failed lookup must not turn into a failed save. It counts
    // as an empty list, which leaves the saved record in use and isPinLost false.
    const now = (await people().catch(() => [])).find(row => isSame(row, { email }));
    return { employee: now ?? employee, isPinLost: !!now?.has_pos_pin };
  };
}

/**
 * The PIN is held by this dialog alone and isn't stored in the shared state, so it has to be noted
 * before the dialog closes.
 */
export function showPin(name: string, pin: string): void {
  modal({
    title: tr('Employee POS PIN'),
    subtitle: tr('This automatically generated PIN is shown once. Give it securely to the employee.'),
    body: html`<p data-no-translate>${name}</p><p class="shown-pin"><strong data-no-translate>${pin}</strong></p>
      <p class="quiet">${tr('The employee uses this PIN after the register is locked. A manager can replace it later from Employees.')}</p>`,
    footer: html`<button type="button" class="button" data-copy-pin>${tr('Copy PIN')}</button><button type="button" class="button primary" data-done>${tr('Done')}</button>`,
  });
  const root = $('#modal-root')!;
  $('[data-done]', root)!.addEventListener('click', () => services.closeModal());
  $('[data-copy-pin]', root)!.addEventListener('click', async ({ target }) => {
    try {
      await framework.copyValue(pin);
      (target as HTMLElement).textContent = tr('Copied');
    } catch {
      // When copying fails, the toast repeats the PIN so that it can be copied by hand.
      toast(`PIN: ${pin}`);
    }
  });
}

function askForPin({ id, name }: Employee): void {
  modal({
    title: tr('Employee POS PIN'),
    subtitle: tr('The account was saved, but the answer with its PIN got lost.'),
    body: html`<p data-no-translate>${name}</p><p>${tr('Set a new POS PIN, so that this employee can unlock the register.')}</p>`,
    footer: html`<button type="button" class="button" data-done>${tr('Done')}</button><button type="button" class="button primary" data-set-pin>${tr('Set POS PIN')}</button>`,
  });
  const root = $('#modal-root')!;
  $('[data-done]', root)!.addEventListener('click', () => services.closeModal());
  // This dialog is closed first, then the editor opens for the saved account, where the PIN field
  // sets a new one.
  $('[data-set-pin]', root)!.addEventListener('click', () => {
    services.closeModal();
    void openEmployeeEditor(id);
  });
}
