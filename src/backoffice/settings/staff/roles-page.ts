/*
 * Draws the page of permission roles: it loads roles and people together, builds a table with a
 * row per role, and puts it under a heading and a note on the order of work. The buttons carry
 * only data attributes; nothing here listens to them. stepNote makes such a note from any step,
 * title and text.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { StaffRole } from '../../../shared/records';
import { tableMarkup } from '../../../shared/screen/data-table';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework } from '../../../subsystems';
import { peopleIfAllowed } from './people';

/** What people may be allowed to do, by the name of their role. */
export async function renderRoleWorkflow(force = false): Promise<void> {
  // Taken before the wait; if the page was left in the meantime, the check below stops this late
  // reply from drawing over the new one.
  const isHere = notePage();
  const [roles, people] = await Promise.all([resource('roles', force), peopleIfAllowed(force)]);
  if (!isHere()) return;
  const having = (id: number) => people.filter(({ role_profile_id }) => role_profile_id === id);
  // A count sent with the role wins, even 0; only a missing one is counted from the people loaded
  // here.
  const countOf = ({ id, employee_count }: StaffRole) => employee_count ?? having(id).length;
  const add = html`<button type="button" class="button primary with-sign" data-new-role>${raw(framework.signed('＋', tr('Add role')))}</button>`;
  const table = tableMarkup(roles, {
    tr,
    id: ({ id }) => id,
    empty: framework.empty(tr('No roles yet'), tr('Create the first role before adding an employee.')),
    columns: [
      { title: tr('Role name'), cell: ({ name }) => html`<strong>${name}</strong>`, isName: true },
      { title: tr('Description'), cell: ({ description }) => html`${description || '—'}`, isName: true },
      {
        title: tr('POS / backoffice permissions'),
        cell: role =>
          html`${number(framework.rolePermissionCount(framework.parseRolePermissions(role)))} ${tr('enabled permissions')}`,
      },
      {
        title: tr('Employees'),
        cell: role => {
          const names = having(role.id).slice(0, 3);
          const below = names.map(({ name }) => name).join(', ') || tr('No employees yet');
          // Without the right to see people the list is empty, and the line would claim 'No
          // employees yet' beside a number that may say otherwise.
          return html`<strong>${number(countOf(role))}</strong>${raw(can('users') && html`<small data-no-translate>${below}</small>`)}`;
        },
      },
      { title: tr('Status'), cell: ({ active }) => framework.statusBadge(active ? 'active' : 'inactive') },
    ],
    // 'Delete' also needs a count of 0; a role that counts one employee shows 'Manage' at most.
    actions:
      role => html`${raw(can('roles', 'update') && html`<button type="button" data-edit-role="${role.id}">${tr('Manage')}</button>`)}
      ${raw(!countOf(role) && can('roles', 'delete') && html`<button type="button" class="danger" data-delete-resource="roles" data-id="${role.id}">${tr('Delete')}</button>`)}`,
  });
  draw(
    $('#main-content')!,
    html`${raw(framework.classicHead('roles', can('roles', 'create') ? add : undefined))}
      ${raw(stepNote('1', 'Create a role before creating an employee', html`${tr('Define POS and backoffice access once, then reuse the role for every employee who needs the same permissions.')}`))}
      <section class="card list-card">${raw(table)}</section>`,
  );
}

/** A role comes first, then who has it: where somebody stands on that way. */
export function stepNote(step: string, title: string, about: Markup, more?: Markup): Markup {
  // Without `more`, the badge with the way from role to employee fills the end of the note.
  return html`<aside class="note with-link"><b class="step">${step}</b><span><strong>${tr(title)}</strong> ${raw(about)}</span>${raw(more ?? html`<span class="badge">${tr('Role → Employee')}</span>`)}</aside>`;
}
