/*
 * Lists the provider's administrators and runs the form that adds or changes one. The rows come
 * from state.users, and an edit button carries the account's id, which showProviderUserForm looks
 * up in that same list. Opening the form also binds saveAdministrator to it, so that function has
 * no value until a form has been opened once.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import type { ProviderUser } from '../../shared/requests/service/consoles/provider';
import { recordSaver, sendBy } from '../../shared/screen/record-saver';
import { isIT, state } from './console-state';
import { openModal } from './provider-dialog';
import { $, formFields, statusPill } from './provider-helpers';
import { api } from './provider-request';

const ADDRESS = '/api/provider-users';

/** A new one has an email, a known one may be switched off. */
type Administrator = SentTo<'PATCH /api/provider-users/{id}'> & Partial<SentTo<'POST /api/provider-users'>>;

/**
 * The order matters: roleLabel picks its text by position, and the form for a new account ticks
 * the first entry.
 */
const ROLES: [value: string, label: string][] = [
  ['admin_operation_provider', 'Admin Operation Provider'],
  ['admin_it_provider', 'Admin IT · System owner'],
];

function roleLabel(role: string): string {
  // A role other than admin_it_provider gets the first label, so an unknown one reads as an
  // operation role.
  return ROLES[role === 'admin_it_provider' ? 1 : 0]![1];
}

export function renderAdministrators(): void {
  const rows = state.users.map(userRow);
  draw(
    $('#providerUserRows'),
    rows.length
      ? html`${raw(rows)}`
      : html`<tr class="empty-row"><td colspan="6"><div class="empty">No provider administrators found.</div></td></tr>`,
  );
}

function userRow({ id, name, employee_number, email, phone, role, active }: ProviderUser): Markup {
  // Only the IT role gets an edit button; others see plain text in its place.
  const operation = isIT()
    ? html`<button type="button" data-provider-user-edit="${id}">Edit</button>`
    : html`View only`;
  return html`<tr>
    <td><strong>${name}</strong><small>${employee_number || 'Internal platform account'}</small></td>
    <td data-title="Email">${email}</td>
    <td data-title="Phone">${phone || '—'}</td>
    <td data-title="Provider role">${roleLabel(role)}</td>
    <td data-title="Status">${raw(active ? statusPill('Active') : statusPill('Inactive', 'neutral'))}</td>
    <td class="row-actions">${raw(operation)}</td>
  </tr>`;
}

/** Without an id for a new account. */
export function showProviderUserForm(id?: string): void {
  // Without an id this compares with NaN, which equals nothing, so the user stays undefined and
  // the form is one for adding.
  const user = state.users.find(known => known.id === Number(id));
  // An id that is not in the loaded list opens nothing; otherwise it would bring up an empty form
  // for a new account.
  if (id !== undefined && !user) return;
  const field = (label: string, control: Markup, required = false) =>
    html`<label class="labelled-field"><span class="${required && 'required'}">${label}</span><span class="field">${raw(control)}</span></label>`;
  // For a known account an empty password is allowed, and administratorIn then leaves it out of
  // the request. A new account needs one of at least 8 characters.
  const password = user
    ? field('New password (optional)', html`<input name="password" type="password" autocomplete="new-password">`)
    : field(
        'Temporary password',
        html`<input name="password" type="password" autocomplete="new-password" minlength="8" required>`,
        true,
      );
  const roles = ROLES.map(
    ([value, label]) =>
      html`<label class="choice"><input type="radio" name="role" value="${value}"${value === (user?.role ?? ROLES[0]![0]) && ' checked'}><span>${label}</span></label>`,
  );
  openModal(
    user ? `Edit provider administrator · ${user.name}` : 'Add provider administrator',
    html`<form id="providerUserForm" class="form">
      ${raw(field('Name', html`<input name="name" value="${user?.name}" required autofocus>`, true))}
      ${raw(field('Email', html`<input name="email" type="email" value="${user?.email}"${user ? ' disabled' : ' required'}>`, !user))}
      ${raw(field('Phone', html`<input name="phone" type="tel" value="${user?.phone}">`))}
      <fieldset class="labelled-field choice-field"><legend>Provider role</legend><div>${raw(roles)}</div></fieldset>
      ${raw(password)}
      ${raw(user && html`<label class="tick-line"><input class="tick-box" type="checkbox" name="active"${user.active && ' checked'}>Account is active</label>`)}
      <footer>
        <button type="button" class="button" data-close-modal>Cancel</button>
        <button type="submit" class="button primary">Save administrator</button>
      </footer>
    </form>`,
  );
  // This must come after openModal, because the form is looked up in the page. Each opening
  // replaces the saver, so it belongs to the form shown last.
  saveAdministrator = recordSaver<ProviderUser, Administrator>($<HTMLFormElement>('#providerUserForm'), {
    stored: user,
    known: state.users,
    read: form => administratorIn(form, !!user),
    url: ADDRESS,
    send: sendBy(api),
    list: async () => (await api<ReplyTo<'GET /api/provider-users'>>(ADDRESS)).data,
    // Compares by email without regard to case, since a new account has no id on this side yet.
    // Changes to a known account carry no email, so nothing matches then.
    isSame: (row, sent) => row.email.toLowerCase() === sent.email?.toLowerCase(),
  });
}

/** Saves what is in the open form. */
export let saveAdministrator: () => Promise<unknown>;

function administratorIn(form: HTMLFormElement, isKnown: boolean): Administrator {
  // The cast calls every field a string, but a browser does not submit an unticked box, so
  // "active" may be undefined here.
  const { name, phone, role, email, password, active } = formFields(form) as Record<keyof Administrator, string>;
  // An empty phone is sent as null, while an empty password is not sent. Known accounts send
  // "active" and new ones send the email instead.
  return {
    name,
    phone: phone || null,
    role,
    ...(isKnown ? { active: active !== undefined } : { email }),
    ...(password && { password }),
  };
}
