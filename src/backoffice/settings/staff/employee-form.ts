/*
 * Builds the markup of the employee form, part by part, from one partial record. A record without
 * an id means a new account, which decides what is required, which hints appear and which outlet
 * is ticked. No events are bound here: the editor finds the fields by their names and the outlet
 * controls by their data attributes and class, so these have to change in both places together.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Employee, StaffRole } from '../../../shared/records';
import { choiceField, selectField, textField } from '../../../shared/screen/fields';
import { initials } from '../../../shared/texts/initials';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';
import { framework } from '../../../subsystems';
import { leadsCompany } from './people';

/**
 * Everything the form depends on besides the shared state and the permissions of the person signed
 * in.
 */
export interface EmployeeForm {
  /** Empty for somebody new. */
  person: Partial<Employee>;
  /**
   * Offered as they come, so the caller has to leave out inactive roles.
   */
  roles: readonly Pick<StaffRole, 'id' | 'name'>[];
  /**
   * Fixes the base role, and for a new account the view as well.
   */
  driver: boolean;
  /** Only the company's owner changes other people's passwords. */
  mayChangePassword: boolean;
}

/** Said where somebody makes the account, and where a cashier gets a manager's role. */
const STAYS_STAFF =
  'An account made for staff stays one: it needs an admin PIN to change prices and settings at the register, whatever its role.';

/**
 * Without mayChangePassword the password fields are missing from the form rather than disabled, so
 * code that reads them has to allow for that.
 */
export function employeeForm(form: EmployeeForm): Markup {
  const { person, mayChangePassword } = form;
  return html`${raw(
    part(
      'Employee account',
      html`<div class="field-pair">
      ${raw(textField({ name: 'phone', label: tr('Phone'), value: person.phone ?? '', isName: true, placeholder: tr('+62 · Phone number'), more: html`autocomplete="off"` }, 'tel'))}
      ${raw(textField({ name: 'email', label: tr('Email'), value: person.email ?? '', isName: true, required: true, placeholder: tr('Email'), more: html`maxlength="254" autocomplete="off"` }, 'email'))}
    </div>`,
    ),
  )}
    ${raw(mayChangePassword && passwordPart(!person.id))}
    ${raw(detailsPart(person))}
    ${raw(outletPart(person))}
    ${raw(rolePart(form))}
    ${raw(pinPart(person))}
    ${raw(morePart(form))}`;
}

/**
 * Translates the title itself, so callers pass the plain English text and not the result of tr.
 */
function part(title: string, content: Markup): Markup {
  return html`<fieldset class="form-part"><legend>${tr(title)}</legend>${raw(content)}</fieldset>`;
}

/**
 * Both fields are required for a new account only. Browsers don't apply minlength to an empty
 * field, so an existing account can be saved with both left blank.
 */
function passwordPart(isNew: boolean): Markup {
  const field = (name: string, label: string) => {
    const more = html`minlength="8" maxlength="72" autocomplete="new-password"`;
    return textField({ name, label: tr(label), required: isNew, more }, 'password');
  };
  const hint = isNew
    ? 'Use at least 8 characters. The employee uses this password to sign in.'
    : 'Use at least 8 characters. Leave both fields blank to keep the current password.';
  return part(
    'Employee password',
    html`<div class="field-pair">${raw(field('password', 'New password'))}${raw(field('confirm_password', 'Confirm new password'))}</div>
      <p class="quiet">${tr(hint)}${raw(!isNew && html` ${tr('Changing the password signs this employee out of all devices.')}`)}</p>`,
  );
}

function detailsPart({ name, gender = 'unspecified' }: Partial<Employee>): Markup {
  // The record has a single name. It is split here for the two fields, and employeeIn joins them
  // with a space again when saving.
  const { first, last } = framework.employeeNameParts(name);
  const genders = [
    { value: 'male', label: tr('Man') },
    { value: 'female', label: tr('Woman') },
    { value: 'unspecified', label: tr('Prefer not to say') },
  ];
  return part(
    'Employee details',
    html`<div class="name-row"><span class="portrait large" aria-hidden="true" data-no-translate>${initials(name || 'New employee')}</span>
      ${raw(textField({ name: 'first_name', label: tr('First name'), value: first, isName: true, required: true, placeholder: tr('First name') }))}
      ${raw(textField({ name: 'last_name', label: tr('Last name'), value: last, isName: true, placeholder: tr('Last name') }))}</div>
      ${raw(choiceField({ name: 'gender', label: tr('Gender'), value: gender }, genders))}`,
  );
}

function outletPart({ id, store_ids = [] }: Partial<Employee>): Markup {
  // Somebody new starts with the outlet that is open; an existing person starts with their own.
  const chosen = id ? store_ids : [Number(state.storeId)];
  // Boxes are drawn for the outlets in the boot data. Stored outlets beyond those get no box, and
  // outletsIn adds them back on saving. The checked attribute written here is also what
  // bindOutlets returns to through defaultChecked.
  const boxes = (state.boot?.stores ?? []).map(
    outlet =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="store_ids" value="${outlet.id}"${chosen.includes(outlet.id) && ' checked'}><span data-no-translate>${outlet.name}</span></label>`,
  );
  return part(
    'Outlets',
    html`<div class="outlet-choice"><span class="chips" data-outlet-chips></span>
        <button type="button" class="button icon-only" data-choose-outlets aria-expanded="false" aria-label="${tr('Assign outlets')}">+</button></div>
      <div class="outlet-picker" hidden>${raw(boxes)}</div>
      <p class="quiet">${tr('Select one or more outlets. This employee can work at every selected outlet.')}</p>`,
  );
}

/**
 * Chooses the permission role, which is separate from the base responsibility further down. A
 * store admin sees the field switched off.
 */
function rolePart({ person, roles }: EmployeeForm): Markup {
  const isOwner = person.role === 'admin_store';
  // For an existing person the blank choice is a real one and stands for the base role's default
  // permissions; employeeIn sends it as Number(''), which is 0. For a new account it is a mere
  // prompt, since a required select doesn't accept an empty value.
  const blank = person.id ? trAbout(titleCase(person.role), 'Default {x} permissions') : tr('Select role');
  const choices = roles.map(({ id, name }) => ({ value: id, label: name, isName: true }));
  const hint = isOwner
    ? 'Store admins have all company permissions.'
    : 'Custom roles are created in Employees → Roles.';
  return selectField(
    {
      name: 'role_profile_id',
      label: tr('Role'),
      value: person.role_profile_id || '',
      hint: person.role === 'staff' ? `${tr(hint)} ${tr(STAYS_STAFF)}` : tr(hint),
      required: !person.id,
      disabled: isOwner,
    },
    [{ value: '', label: blank }, ...choices],
  );
}

/**
 * The stored PIN is never filled in; has_pos_pin changes the placeholder and nothing else. The
 * pattern accepts "0427" but not "42", and a blank field passes. The PIN is read and sent as text,
 * which keeps a leading zero.
 */
function pinPart({ id, has_pos_pin }: Partial<Employee>): Markup {
  const hint = id
    ? 'Used to unlock POS. Leave blank to keep the existing PIN.'
    : 'Used to unlock POS. Leave blank to auto-generate a 4-digit PIN.';
  return textField(
    {
      name: 'pos_pin',
      label: tr('POS PIN'),
      hint: tr(hint),
      placeholder: tr(has_pos_pin ? 'PIN set · enter 4 digits to replace' : 'Auto-generate if blank'),
      more: html`inputmode="numeric" maxlength="4" pattern="[0-9]{4}" title="${tr('Enter 4 digits.')}" autocomplete="new-password"`,
    },
    'password',
  );
}

/**
 * The role field can be used only for a new account that isn't a driver's. The view field is
 * locked for a new driver alone, so that an existing driver can be moved to another view.
 */
function morePart({ person, driver }: EmployeeForm): Markup {
  // Turns plain values into options, with the value in title case as the label unless another
  // labelling is given.
  const choice = (values: readonly string[], labelOf = titleCase) =>
    values.map(value => ({ value, label: labelOf(value) }));
  // Only store admins make others.
  const mayLead = leadsCompany() || person.role === 'admin_store';
  // An existing store admin keeps that option even if the editor can't grant it, because the
  // switched-off field still has to show the stored role.
  const roles = choice(['staff', 'supervisor', 'manager', ...(mayLead ? ['admin_store'] : [])], value =>
    value === 'admin_store' ? tr('Store admin') : titleCase(value),
  );
  const views = choice(['auto', 'cashier', 'kitchen', 'delivery', 'backoffice'], value =>
    value === 'auto' ? tr('Automatic by role') : titleCase(value),
  );
  // A driver's form shows delivery whatever the record says; otherwise a missing view reads as
  // auto.
  const view = driver ? 'delivery' : (person.work_mode ?? 'auto');
  // Starts open for a new account, where the base role is still to be chosen, and folded for an
  // existing one.
  return html`<details class="form-part"${!person.id && ' open'}>
    <summary>${tr('Additional employment and login details')}</summary>
    <div class="field-pair">
      ${raw(selectField({ name: 'role', label: tr('Base responsibility'), value: person.role ?? 'staff', hint: person.id ? '' : tr(STAYS_STAFF), disabled: !!person.id || driver }, roles))}
      ${raw(selectField({ name: 'work_mode', label: tr('Default view'), value: view, disabled: driver && !person.id }, views))}
    </div>
    <h3>${tr('Optional employment details')}</h3>
    <div class="field-pair">
      ${raw(textField({ name: 'employee_number', label: tr('Employee number'), value: person.employee_number ?? '', isName: true }))}
      ${raw(textField({ name: 'dob', label: tr('Date of birth'), value: person.dob ?? '' }, 'date'))}
    </div>
    ${raw(textField({ name: 'nik', label: tr('NIK'), value: person.nik ?? '', isName: true }))}
  </details>`;
}
