/*
 * Opens a drawer in which existing staff are ticked and switched to the delivery view. People and
 * roles are loaded together, narrowed to those who can be switched, and drawn as tick rows that
 * the search fields merely hide or show. Checking and saving both read the ticks through chosenIn,
 * and saving sends one change per person. A new cache generation begins before the page is
 * rendered again.
 */
import { html, raw } from '../../../shared/page/html';
import type { SentTo } from '../../../shared/requests/service';
import { formDialog } from '../../../shared/screen/form-dialog';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $$ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import { face } from './employees-page';
import { companyQuery, employeeRoleOptions, people } from './people';

/** Gives employees the delivery board. */
export async function openDriverAssignment(): Promise<void> {
  if (!can('users', 'update')) {
    toast(tr('Your role cannot assign drivers.'), 'error');
    return;
  }
  // Noted before the loading, so that a slow reply doesn't open the drawer once this opening is
  // out of date.
  const isCurrent = noteOpening();
  const [all, roles] = await Promise.all([people(), employeeRoleOptions()]);
  if (!isCurrent()) return;
  // Somebody without a work_mode qualifies too, since a missing value also differs from
  // 'delivery'.
  const candidates = all.filter(
    ({ active, role, work_mode }) => active && role === 'staff' && work_mode !== 'delivery',
  );
  // Each row carries its role_profile_id in data-role, the same id that the role options have as
  // their value; bindSearch compares the two as strings.
  const rows = candidates.map(person => {
    const role = framework.employeeRoleName(person, roles);
    return html`<label class="tick-line" data-role="${person.role_profile_id}"><input type="checkbox" class="tick-box" name="driver" value="${person.id}"><span data-no-translate>${raw(face(person, tr(role)))}</span></label>`;
  });
  const none = framework.empty(tr('No eligible employees'), tr('Add a staff employee first.'));
  const roleChoices = roles.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`);
  formDialog(services, {
    title: tr('Assign driver'),
    subtitle: tr('Choose existing employees who should use the delivery staff view.'),
    drawer: true,
    body: html`<div class="list-filters"><label class="field search"><input type="search" data-find placeholder="${tr('Name')}" aria-label="${tr('Name')}"></label>
        <span class="field"><select data-find-role aria-label="${tr('Role')}"><option value="">${tr('Role (View All)')}</option>${raw(roleChoices)}</select></span></div>
      <div class="people-rows">${raw(rows.length ? rows : none)}</div>`,
    submit: tr('Save'),
    busy: tr('Saving…'),
    bind: bindSearch,
    check: form => (chosenIn(form).length ? null : tr('Select at least one employee.')),
    async save(form) {
      const body = JSON.stringify({ work_mode: 'delivery' } satisfies SentTo<'PATCH /api/users/{id}'>);
      const address = (id: string) => `/api/users/${id}?${companyQuery()}`;
      // The changes go out side by side with the same body, which holds nothing but work_mode. The
      // first one to fail rejects the save, so the toast below appears only after all have
      // succeeded.
      await Promise.all(chosenIn(form).map(id => sendChange(address(id), { method: 'PATCH', body })));
      beginCacheGeneration();
      toast(tr('Driver assignment saved.'));
    },
    saved: () => void framework.renderClassic(true),
  });
}

/**
 * Reads the ticks from the page and ignores whether a row is hidden, so people ticked under an
 * earlier search are still counted and saved.
 */
function chosenIn(form: HTMLFormElement): string[] {
  return $$<HTMLInputElement>('[name="driver"]:checked', form).map(({ value }) => value);
}

/** Rows that are out of sight stay ticked. */
function bindSearch(form: HTMLFormElement): void {
  const search = form.querySelector<HTMLInputElement>('[data-find]')!;
  const role = form.querySelector<HTMLSelectElement>('[data-find-role]')!;
  const refresh = () => {
    const words = search.value.trim().toLowerCase();
    for (const row of $$('.tick-line', form)) {
      // The row's text holds the initials, the name and the translated role, so typing a role
      // finds people as well. An empty search is part of any text and matches every row.
      const isFound = row.textContent!.toLowerCase().includes(words);
      // A row has to pass both filters. The first option's empty value switches the role filter
      // off.
      row.hidden = !isFound || (!!role.value && row.dataset['role'] !== role.value);
    }
  };
  // A select fires input as a text field does, so one event serves both.
  for (const field of [search, role]) field.addEventListener('input', refresh);
}
