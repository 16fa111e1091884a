/*
 * Lets the operator choose companies, their outlets and the destination of each outlet, and keeps
 * the build button and the counts in step. Drawing runs downwards: companies draw the outlets, and
 * outlets draw the mappings, so a change needs to redraw only from its own level on. The
 * selections live in the shared migration state, and the rules in scope-rules.ts read them from
 * there. A change in any of the three lists first updates that state and then invalidates the plan
 * built from the earlier scope.
 */
import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { choose, foundCompanies, tickRow } from '../../shared/migration';
import { html, type Markup, raw } from '../../shared/page/html';
import { drawArea, emptyNote, tell } from './areas';
import { invalidateMigrationPlan } from './plan';
import {
  followEnterprises,
  lacksOutlet,
  type MappingRow,
  mappingRows,
  offeredStores,
  shopsOfChosen,
} from './scope-rules';

const BUILD = 'Build read-only plan';

export function renderMigrationScope(): void {
  const { migration } = state;
  if (!migration.inspection) return;
  // The search text is taken from the field at each draw, which lets the function serve as the
  // input listener as it is. It narrows only the list of companies: chosen ones that are filtered
  // out stay chosen.
  const search = $<HTMLInputElement>('#migration-enterprise-search')!.value;
  const found = foundCompanies(migration.inspection.tenants.enterprises, search);
  const boxes = found.map(({ id, enterprise_name, enterprise_code }) =>
    tickRow(id, enterprise_name, enterprise_code, migration.selectedEnterprises),
  );
  drawArea('migration-enterprises', boxes.length ? html`${raw(boxes)}` : emptyNote('No enterprises found.'));
  renderMigrationShops();
}

function renderMigrationShops(): void {
  const { migration } = state;
  if (!migration.inspection) return;
  // Must come before the ticks are drawn, since they and the mappings below read the selectedShops
  // it corrects.
  followEnterprises(migration);
  const boxes = shopsOfChosen(migration).map(({ id, shop_name, code }) =>
    tickRow(id, shop_name, code, migration.selectedShops),
  );
  const none = emptyNote('No outlets for the selected enterprise.');
  drawArea('migration-shops', boxes.length ? html`${raw(boxes)}` : none);
  renderMigrationMappings();
}

export function renderMigrationMappings(): void {
  const { migration } = state;
  const { inspection, targets, plan, buildPending, selectedEnterprises } = migration;
  // Without targets there is nothing to map to, so the button and the counts are left as they
  // stand too.
  if (!inspection || !targets) return;
  const rows = mappingRows(migration);
  const none = html`<div class="empty"><b>Choose your source outlets first</b><p>Select at least one company outlet to set its Kuvo POS destination.</p></div>`;
  drawArea('migration-mappings', rows.length ? html`${raw(rows.map(mappingRow))}` : none);

  const lacks = lacksOutlet(migration, rows);
  const isPreviewing = plan?.status === 'previewing';
  const build = $<HTMLButtonElement>('#migration-build-plan')!;
  // No rows and lacks are separate conditions: with no company chosen lacks is false, and only the
  // missing rows keep the button disabled.
  build.disabled = buildPending || isPreviewing || !rows.length || lacks;
  // While a build is pending the text belongs to whoever started it and isn't touched.
  if (!buildPending) build.textContent = isPreviewing ? 'Building read-only plan…' : BUILD;

  const companies = selectedEnterprises.size;
  const outlets = rows.length;
  tell('migration-company-count', `${companies} selected`);
  tell('migration-outlet-count', `${outlets} selected`);
  tell(
    'migration-target-count',
    outlets ? `${outlets} ${outlets === 1 ? 'outlet' : 'outlets'} to map` : 'No outlets selected',
  );
  tell('migration-scope-summary', summary(companies, outlets, lacks));
}

function summary(companies: number, outlets: number, lacks: boolean): string {
  // Asked first, because it is the more exact hint: with two companies and outlets from only one
  // of them, the plain count would look as if the scope were complete. With nothing chosen it is
  // false and the next line answers.
  if (lacks) return 'Choose at least one outlet for each selected company';
  if (!outlets) return 'Select a company and at least one outlet to continue';
  const [company, outlet] = [companies === 1 ? 'company' : 'companies', outlets === 1 ? 'outlet' : 'outlets'];
  return `${companies} ${company} · ${outlets} ${outlet} selected`;
}

function mappingRow({ shop, action, store }: MappingRow): Markup {
  const { id, shop_name, enterprise_id, code } = shop;
  const name = shop_name || id;
  const option = (value: string | number, label: string, chosen: boolean) =>
    html`<option value="${value}"${raw(chosen && html` selected`)}>${label}</option>`;
  const actions = [
    option('create', 'Create new outlet', action === 'create'),
    option('merge', 'Merge into empty outlet', action === 'merge'),
  ];
  // Compared by identity, which works because mappingRows picked the store from the same target
  // objects. Without a match the empty option stands first and shows.
  const stores = offeredStores(state.migration).map(one =>
    option(one.id, `${one.name} · company ${one.company_id}`, one === store),
  );
  // The data-shop and data-mapping attributes are what the change listener reads back, so both
  // sides must use the same names. The store list is disabled unless the outlet is to be merged.
  return html`<div class="mapping-row" data-shop="${id}">
    <span><b>${name}</b><small>${enterprise_id} · ${code || 'no code'}</small></span>
    <span class="field"><select data-mapping="action" aria-label="Destination action for ${name}">${raw(actions)}</select></span>
    <span class="field"><select data-mapping="store" aria-label="Kuvo POS destination for ${name}"${raw(
      action !== 'merge' && html` disabled`,
    )}><option value="">Choose Kuvo POS outlet</option>${raw(stores)}</select></span>
  </div>`;
}

export function bindMigrationScope(): void {
  // Held once for all the listeners below, so state.migration has to be changed in place; a new
  // object put there would leave them writing to the old one.
  const { migration } = state;
  $('#migration-enterprise-search')!.addEventListener('input', renderMigrationScope);
  $('#migration-enterprises')!.addEventListener('change', event => {
    const { value, checked } = event.target as HTMLInputElement;
    choose(migration.selectedEnterprises, value, checked);
    invalidateMigrationPlan();
    // The company list isn't drawn again, as the tick just made already shows in it.
    renderMigrationShops();
  });
  $('#migration-shops')!.addEventListener('change', event => {
    const { value, checked } = event.target as HTMLInputElement;
    choose(migration.selectedShops, value, checked);
    // The opposite of the tick is remembered as well: without it, followEnterprises would select
    // the outlet again the next time the outlets are drawn.
    choose(migration.excludedShops, value, !checked);
    invalidateMigrationPlan();
    renderMigrationMappings();
  });
  $('#migration-mappings')!.addEventListener('change', event => {
    const row = (event.target as Element).closest<HTMLElement>('[data-shop]')!;
    const value = (name: string) => $<HTMLSelectElement>(`[data-mapping="${name}"]`, row)!.value;
    const action = value('action') as MappingRow['action'];
    // The store is kept for "create" too, so switching an outlet to "create" and back to "merge"
    // brings back the store chosen before.
    migration.mappingChoices.set(row.dataset['shop']!, { action, storeId: value('store') });
    // Set by hand, since this listener doesn't call renderMigrationMappings as the one for outlets
    // does.
    $<HTMLSelectElement>('[data-mapping="store"]', row)!.disabled = action !== 'merge';
    invalidateMigrationPlan();
  });
}
