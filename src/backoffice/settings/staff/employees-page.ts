/*
 * Draws two lists of people: the company's employees, with a search, and those whose view is
 * delivery, as a plain table. Both load people and roles together, drop the result if the page has
 * changed meanwhile, and offer buttons according to the permissions. The buttons carry data
 * attributes and get no handlers here. The markup for a person's name is shared with the driver
 * assignment drawer.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Employee } from '../../../shared/records';
import { tableMarkup } from '../../../shared/screen/data-table';
import { listScreen } from '../../../shared/screen/list-screen';
import { initials } from '../../../shared/texts/initials';
import { $ } from '../../../shell/dom';
import { notePage } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { employeeRoleOptions, leadsCompany, outletNames, people } from './people';
import { stepNote } from './roles-page';

/**
 * Accounts with these roles are taken out just before the rows are shown in the employee list. The
 * driver list doesn't use this filter.
 */
const NO_EMPLOYEES = ['admin_it_provider', 'admin_operation_provider', 'customer'];

/** Everybody who works for the company. */
export async function renderEmployeeWorkflow(force = false): Promise<void> {
  // Has to come before the first await, as it marks the page that the replies belong to.
  const isHere = notePage();
  // The flag goes to both loaders, so people and their roles are refreshed together.
  const [all, roles] = await Promise.all([people(force), employeeRoleOptions(force)]);
  if (!isHere()) return;
  // Used for the role column and for the search text, so a search matches the translated name that
  // is on screen.
  const roleOf = (person: Employee) => tr(framework.employeeRoleName(person, roles));
  // Inactive roles are left out of this count but stay in the list, where they are still needed to
  // name the role of somebody who has one.
  const active = roles.filter(role => role.active).length;
  const buttons = html`${raw(can('roles', 'create') && html`<button type="button" class="button" data-new-role>${raw(framework.signed('＋', tr('Role')))}</button>`)}
    ${raw(can('users', 'create') && html`<button type="button" class="button primary" data-new-employee>${raw(framework.signed('＋', tr('Employee')))}</button>`)}`;
  const about = html`${number(active)} ${tr('active roles available. Every employee uses one role and one or more outlets.')}`;
  const link = html`<a class="button" href="#classic/roles">${tr('Manage roles')}</a>`;
  const host = $('#main-content')!;
  draw(
    host,
    html`${raw(framework.classicHead('employees', buttons))}
      ${raw(stepNote('2', 'Create employee and assign role', about, can('roles') ? link : undefined))}
      <section data-records></section>`,
  );
  // The list is placed in the section drawn just above, so it can't be set up before draw has run.
  listScreen<Employee>({
    tr,
    host: $('[data-records]', host)!,
    inCard: true,
    searchLabel: tr('Name, email, phone, or role'),
    // A missing phone or email does no harm here, since join turns null and undefined into empty
    // text.
    searchText: person => [person.name, person.email, person.phone, roleOf(person)].join(' '),
    count: (_shown, all) => `${number(all)} ${tr('employees')}`,
    table: {
      tr,
      id: ({ id }) => id,
      empty: framework.empty(tr('No employees yet'), tr('Create a role first, then add the first employee.')),
      columns: [
        { title: tr('Employee'), cell: person => face(person, person.employee_number), isName: true },
        {
          title: tr('Role'),
          // The permission role stands on top and the base role in small print below; the two can
          // differ.
          cell: person => html`${roleOf(person)}<small>${titleCase(person.role)}</small>`,
          isName: true,
        },
        {
          title: tr('Outlet'),
          // A store admin's own outlet list is ignored, because that role covers all outlets. For
          // others, an empty list of names falls through to the last text.
          cell: person =>
            html`${person.role === 'admin_store' ? tr('All company outlets') : outletNames(person) || tr('Not assigned')}`,
          isName: true,
        },
        { title: tr('Default view'), cell: ({ work_mode }) => html`${titleCase(work_mode ?? 'auto')}` },
        {
          title: tr('POS PIN'),
          cell: ({ has_pos_pin }) =>
            has_pos_pin ? html`${tr('Set')}` : html`<span class="badge warn">${tr('Needs setup')}</span>`,
        },
        framework.contactColumn(),
        { title: tr('Status'), cell: ({ active }) => framework.statusBadge(active ? 'active' : 'inactive') },
      ],
      // Store admins can be changed only by somebody who leads the company; for others their rows
      // have no actions. The row of the person signed in gets no delete button, which matches the
      // rule in the editor.
      actions: ({ id, role }) =>
        role === 'admin_store' && !leadsCompany()
          ? null
          : html`${raw(can('users', 'update') && html`<button type="button" data-edit-employee="${id}">${tr('Edit')}</button>`)}
        ${raw(can('users', 'delete') && id !== state.boot?.user.id && html`<button type="button" class="danger" data-delete-resource="users" data-id="${id}">${tr('Delete')}</button>`)}`,
    },
  }).show(all.filter(({ role }) => !NO_EMPLOYEES.includes(role)));
}

/** Those who see the delivery board. */
export async function renderDriverWorkflow(force = false): Promise<void> {
  const isHere = notePage();
  // Its address may be known to others.
  const [all, roles] = can('users') ? await Promise.all([people(force), employeeRoleOptions(force)]) : [[], []];
  if (!isHere()) return;
  const buttons = html`${raw(can('users', 'update') && html`<button type="button" class="button" data-assign-driver>${raw(framework.signed('＋', tr('Assign employee')))}</button>`)}
    ${raw(can('users', 'create') && html`<button type="button" class="button primary" data-new-driver>${raw(framework.signed('＋', tr('Driver')))}</button>`)}`;
  // Inactive drivers stay in the list and are told apart by their status. Without permission to
  // see users nothing is requested, so this is empty too, and the table explains the missing
  // permission instead of suggesting a first driver.
  const drivers = all.filter(({ work_mode }) => work_mode === 'delivery');
  const table = tableMarkup(drivers, {
    tr,
    id: ({ id }) => id,
    empty: can('users')
      ? framework.empty(tr('No drivers assigned'), tr('Assign an existing employee or add a new driver.'))
      : framework.empty(tr('Delivery personnel'), tr('Your role does not allow this. Ask a manager for access.')),
    columns: [
      { title: tr('Driver'), cell: person => face(person), isName: true },
      { title: tr('Phone number'), cell: ({ phone }) => html`${phone || '—'}`, isName: true },
      { title: tr('Role'), cell: person => html`${tr(framework.employeeRoleName(person, roles))}`, isName: true },
      { title: tr('Outlet'), cell: person => html`${outletNames(person) || tr('Not assigned')}`, isName: true },
      {
        title: tr('Date employed'),
        // Keeps what stands before the first space, so this relies on dateTime putting the date
        // first and writing it without spaces.
        cell: ({ create_time }) => html`${create_time ? dateTime(create_time).split(' ')[0] : '—'}`,
      },
      { title: tr('Status'), cell: ({ active }) => framework.statusBadge(active ? 'active' : 'inactive') },
    ],
    actions: ({ id }) =>
      html`${raw(can('users', 'update') && html`<button type="button" data-edit-driver="${id}">${tr('Edit')}</button>`)}`,
  });
  draw(
    $('#main-content')!,
    html`${raw(framework.classicHead('drivers', buttons))}<section class="card list-card">${raw(table)}</section>`,
  );
}

/** Somebody's initials and name, as lists of people begin. */
export function face({ name }: Pick<Employee, 'name'>, below?: string | null): Markup {
  // The second line is dropped when it is empty, null or missing, so a person without an employee
  // number gets no blank line. The initials are hidden from screen readers, as the name follows.
  // The driver search reads this text, so whatever is added here becomes searchable there.
  return html`<span class="person"><span class="portrait" aria-hidden="true">${initials(name)}</span><span><strong>${name}</strong>${raw(!!below && html`<small>${below}</small>`)}</span></span>`;
}
