/*
 * Draws and runs the dialog in which a role is made or changed. openRoleEditor loads the roles and
 * people, roleForm lays out three panels of which one shows, and bindRoleForm then listens on the
 * whole form. The ticks live only in the page: a box names its pair in `data-pair`, and both the
 * live rules and the save read the boxes back from there. On saving, the ticks are laid over the
 * permissions the role had when the dialog opened, so entries without a box survive, unless the
 * waiter's preset was pressed before.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Employee, PermissionAction, Permissions, StaffRole } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { fieldIn, switchField, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { initials } from '../../../shared/texts/initials';
import { currentStore } from '../../../shell/current-outlet';
import { noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { formSaver } from '../../../shell/request/save';
import { services } from '../../../shell/services';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { framework } from '../../../subsystems';
import { companyQuery, outletNames, peopleIfAllowed } from './people';
import {
  ACTIONS,
  backendGroups,
  includesTurnover,
  type Pair,
  permissionsWith,
  posRoleGroups,
  TURNOVER,
  waiterPreset,
} from './role-permissions';

/** Changes what a role allows; without an id, makes a role. */
export async function openRoleEditor(id?: number | null): Promise<void> {
  const isNew = id === undefined || id === null;
  if (!can('roles', isNew ? 'create' : 'update')) {
    toast(tr('Your role cannot change permission roles.'), 'error');
    return;
  }
  // Taken before the wait, so that a dialog opened while the lists are loading wins: the check
  // after the wait then gives this one up instead of drawing it on top.
  const isCurrent = noteOpening();
  const [roles, people] = await Promise.all([resource('roles'), peopleIfAllowed()]);
  if (!isCurrent()) return;
  const role: Partial<StaffRole> = roles.find(row => row.id === Number(id)) ?? {};
  const stored = framework.parseRolePermissions(role);
  const employees = isNew ? [] : people.filter(({ role_profile_id }) => role_profile_id === Number(id));
  // A role made anew from the waiter's keeps nothing of what it allowed before.
  let startsAnew = false;

  const roleIn = (typed: HTMLFormElement): SentTo<'POST /api/resources/roles'> => ({
    company_id: currentStore()?.company_id,
    name: fieldIn(typed, 'name').value.trim(),
    description: fieldIn(typed, 'description').value.trim(),
    permissions_json: permissionsWith(
      startsAnew ? {} : stored,
      ticked(typed),
      fieldIn(typed, 'zazavevo_dependency').checked,
    ),
    active: fieldIn(typed, 'active').checked,
  });

  const form = formDialog(services, {
    title: tr(isNew ? 'Create role' : 'Edit role'),
    subtitle: tr('Create the permission role first. Employees are assigned to it afterward.'),
    wide: true,
    body: roleForm(role, stored, employees),
    submit: tr('Save role'),
    busy: tr('Saving…'),
    check: typed =>
      fieldIn(typed, 'name').value.trim() ? null : { field: 'name', message: tr('Fill in this field.') },
    saver: form =>
      formSaver(form, {
        stored: isNew ? undefined : (role as StaffRole),
        known: roles,
        url: `/api/resources/roles?${companyQuery()}`,
        list: () => resource('roles', true),
        // A row may hold its permissions as JSON text while roleIn gives an object; parsed, the
        // two have the same shape.
        wordsOf: row => ({ ...row, permissions_json: framework.parseRolePermissions(row) }),
        groups: ['permissions_json'],
        read: roleIn,
        done: tr('Role saved. You can now assign it to employees.'),
      }),
    saved: () => void framework.renderClassic(true),
  });
  bindRoleForm(form, () => {
    startsAnew = true;
  });
}

/**
 * The same keys name a tab's button, its panel and its count, in `data-role-tab`,
 * `data-role-panel` and `data-role-count`; showTab and refresh find their elements by them.
 */
type Tab = 'pos' | 'office' | 'people';

/**
 * All three panels are drawn at once and the closed ones merely hidden, so boxes on a tab nobody
 * opened are still in the form when it is read.
 */
function roleForm(role: Partial<StaffRole>, stored: Permissions, employees: readonly Employee[]): Markup {
  // POS and office start without a count, as refresh fills theirs in; the number of employees is
  // given here and stays, since no box changes it.
  const tab = (key: Tab, label: string, count = '') =>
    html`<button type="button" data-role-tab="${key}" aria-pressed="${String(key === 'pos')}" class="${key === 'pos' && 'active'}">${tr(label)} <b data-role-count="${key}">${count}</b></button>`;
  return html`<div class="field-pair">
      ${raw(textField({ name: 'name', label: tr('Role name'), value: role.name ?? '', required: true, isName: true, placeholder: tr('Example: Cashier'), more: html`autofocus` }))}
      ${raw(textField({ name: 'description', label: tr('Description'), value: role.description ?? '', isName: true, placeholder: tr('What this role is for') }))}
    </div>
    <div class="tabs role-tabs">${raw([tab('pos', 'POS permissions'), tab('office', 'Backoffice permissions'), tab('people', 'Employee list', number(employees.length))])}</div>
    <section data-role-panel="pos">${raw(registerPanel(stored))}</section>
    <section data-role-panel="office" hidden>${raw(officePanel(stored))}</section>
    <section data-role-panel="people" hidden>${raw(employeePanel(employees))}</section>
    ${raw(switchField({ name: 'active', label: tr('Active role'), hint: tr('Inactive roles deny access to permission-controlled features for assigned employees.'), on: (role.active ?? true) !== false }))}`;
}

/**
 * The two buttons don't say which panel they are for: the click handler looks for the panel around
 * them, so a toolbar has to stand inside a `data-role-panel` section.
 */
function toolbar(title: string, about: string, more?: Markup): Markup {
  return html`<header class="part-head"><div><strong>${tr(title)}</strong><p class="quiet">${tr(about)}</p></div>
    <span class="role-tools">${raw(more)}<button type="button" class="button" data-tick-all="yes">${tr('Select all')}</button><button type="button" class="button" data-tick-all="no">${tr('Clear')}</button></span></header>`;
}

function registerPanel(stored: Permissions): Markup {
  const preset = html`<button type="button" class="button" data-waiter-preset>${tr('Use waiter permissions')}</button>`;
  // The legend counts boxes, the tab counts different pairs: 'Order' says 6, though 'Edit orders'
  // and 'Cancel orders' share `orders update` and add one to the tab between them.
  const groups = posRoleGroups.map(([label, entries]) => {
    const boxes = entries.map(([name, resource, action]) => permissionCheck(name, [resource, action], stored));
    return html`<fieldset class="role-group"><legend>${tr(label)} <small>${number(entries.length)} ${tr('permissions')}</small></legend>${raw(boxes)}</fieldset>`;
  });
  // Kept among the permissions like a resource with a `read` right, but drawn as a switch without
  // `data-pair`: 'Select all', 'Clear' and the waiter's preset leave it as it is.
  const depends = (stored as Record<string, { read?: boolean }>)['zazavevo_dependency']?.read === true;
  const hint = tr(
    'Off by default. Enable this only for the selected role. After login, this role is locked until a cashier is verified on this outlet’s LAN. All operational screens and actions stop when the connection is lost. The cashier must have POS and payment access on another device, with ZazaVevo dependency off. Two dependent waiter tablets cannot unlock each other.',
  );
  return html`${raw(toolbar('POS access', 'Order taking, turnover visibility, and bill payment are separate permissions.', preset))}
    <div class="form-panel"><strong>${tr('ZazaVevo dependency')}</strong>${raw(switchField({ name: 'zazavevo_dependency', label: tr('Require an independent cashier device on this outlet’s LAN'), hint, on: depends }))}</div>
    <div class="role-groups">${raw(groups)}</div>`;
}

function officePanel(stored: Permissions): Markup {
  const rows = backendGroups.map(([label, resources]) => {
    const cells = (resource: string) =>
      ACTIONS.map(([action, name]) => html`<td>${raw(permissionCheck(name, [resource, action], stored))}</td>`);
    return html`<tr class="role-matrix-group"><th colspan="5" scope="rowgroup">${tr(label)}</th></tr>
      ${raw(resources.map(resource => html`<tr><th scope="row">${titleCase(resource)}</th>${raw(cells(resource))}</tr>`))}`;
  });
  const heads = ['Module', ...ACTIONS.map(([, label]) => label)].map(label => html`<th>${tr(label)}</th>`);
  return html`${raw(toolbar('Backoffice access', 'Dashboard, Reports and Finance view access automatically includes turnover visibility.'))}
    <table class="role-matrix"><thead><tr>${raw(heads)}</tr></thead><tbody>${raw(rows)}</tbody></table>`;
}

function employeePanel(employees: readonly Employee[]): Markup {
  if (!employees.length)
    return framework.empty(tr('No employees assigned'), tr('Create an employee after saving this role.'));
  const rows = employees.map(
    person => html`<li class="person" data-no-translate><span class="portrait">${initials(person.name)}</span>
      <span><strong>${person.name}</strong><small>${person.email} · ${outletNames(person) || tr('All stores')}</small></span></li>`,
  );
  return html`<ul class="people-rows">${raw(rows)}</ul>`;
}

/** What other work takes: who doesn't see what the drawer should hold can't count it. */
const NEEDED: Partial<Record<string, string>> = {
  'View turnover and register totals': 'Needed to open and close shifts.',
  'View orders': 'Needed to take orders.',
};

/** One box. Those with the same pair always stand alike. */
function permissionCheck(
  label: string,
  [resource, action]: [resource: string, action: PermissionAction],
  permissions: Permissions,
): Markup {
  // Only a stored `true` ticks the box. A missing resource, a missing action or another value
  // leaves it empty.
  const granted = (permissions as Record<string, Partial<Record<string, unknown>>>)[resource]?.[action] === true;
  // Looked up by label, not by pair: the register's 'View orders' box has the hint, the office's
  // 'View' box for the same pair has none.
  const need = NEEDED[label];
  const note = !!need && html` <small class="quiet">${tr(need)}</small>`;
  const concerned = resource === 'pos' ? 'POS' : titleCase(resource);
  return html`<label class="tick-line"><input type="checkbox" class="tick-box" data-pair="${resource} ${action}" aria-label="${tr(label)} · ${concerned}"${granted && ' checked'}><span>${tr(label)}${raw(note)}</span></label>`;
}

const boxesIn = (root: Element): HTMLInputElement[] => $$<HTMLInputElement>('[data-pair]', root);
const pairOf = (box: HTMLInputElement): Pair => box.dataset['pair'] as Pair;

/**
 * One entry per pair, though `orders update` has four boxes: three at the register and one in the
 * office. A later box overwrites an earlier one, which makes no difference as long as they stand
 * alike.
 */
function ticked(root: Element): Map<Pair, boolean> {
  return new Map(boxesIn(root).map(box => [pairOf(box), box.checked]));
}

function granted(root: Element): Set<Pair> {
  return new Set(
    boxesIn(root)
      .filter(({ checked }) => checked)
      .map(pairOf),
  );
}

function bindRoleForm(form: HTMLFormElement, startAnew: () => void): void {
  // Setting `checked` from code fires no change event, so refresh has to be called by hand, and
  // once after all boxes rather than after each.
  const set = (grants: (pair: Pair) => boolean) => {
    for (const box of boxesIn(form)) box.checked = grants(pairOf(box));
    refresh(form);
  };
  form.addEventListener('change', ({ target }) => {
    const changed = target as HTMLInputElement;
    if (!changed.matches('[data-pair]')) return;
    for (const box of boxesIn(form)) if (pairOf(box) === pairOf(changed)) box.checked = changed.checked;
    refresh(form);
  });
  form.addEventListener('click', ({ target }) => {
    // The click may land on the count inside a tab's button, so the button is looked for from
    // there upwards.
    const button = (target as Element).closest('button');
    if (!button) return;
    const { roleTab, tickAll, waiterPreset: preset } = button.dataset;
    if (roleTab) showTab(form, roleTab);
    if (tickAll) {
      // Goes by pair, not by panel alone: 'Clear' in the office also takes `orders update` from
      // its boxes at the register, while `pos read`, which has no box in the office, keeps what
      // `before` noted.
      const own = new Set(boxesIn(button.closest('[data-role-panel]')!).map(pairOf));
      const before = ticked(form);
      set(pair => (own.has(pair) ? tickAll === 'yes' : before.get(pair)!));
    }
    // The attribute has no value and reads as an empty string, which is falsy, so its presence is
    // tested instead.
    if (preset !== undefined) {
      startAnew();
      set(pair => waiterPreset.has(pair));
    }
  });
  // Once at the start: a stored role may have `reports read` without the turnover, and the counts
  // are still empty.
  refresh(form);
}

function showTab(form: HTMLElement, open: string): void {
  for (const tab of $$('[data-role-tab]', form)) {
    const isOpen = tab.dataset['roleTab'] === open;
    tab.classList.toggle('active', isOpen);
    tab.setAttribute('aria-pressed', String(isOpen));
  }
  for (const panel of $$('[data-role-panel]', form)) panel.hidden = panel.dataset['rolePanel'] !== open;
}

/** The turnover follows what includes it, and the tabs count what is granted. */
function refresh(form: HTMLElement): void {
  // Comes before the counting, so a turnover ticked here is in the number on the tab. With the
  // waiter's preset the tabs show 11 and 10, as `pos read` has no box in the office.
  applyBackofficeTotalsDependency(form);
  for (const key of ['pos', 'office'] satisfies Tab[])
    $(`[data-role-count="${key}"]`, form)!.textContent = number(granted($(`[data-role-panel="${key}"]`, form)!).size);
}

function applyBackofficeTotalsDependency(form: HTMLElement = $('#dialog-form')!): void {
  const isIncluded = includesTurnover(granted(form));
  for (const box of boxesIn(form).filter(box => pairOf(box) === TURNOVER)) {
    // Ticks but never unticks: when the last of the including rights goes, the turnover stays
    // granted and can be changed by hand again.
    if (isIncluded) box.checked = true;
    // The save reads `checked` from the box itself, so a disabled box still counts, which it would
    // not in the browser's own form data.
    box.disabled = isIncluded;
    box.closest('label')!.title = isIncluded
      ? tr('Enabled automatically by Dashboard, Reports or Finance access.')
      : '';
  }
}
