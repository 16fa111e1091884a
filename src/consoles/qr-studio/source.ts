/*
 * Leads from company to outlet to the code in the preview. refresh loads the companies,
 * selectCompany lists the outlets of one, selectOutlet loads what that outlet has codes for, and
 * showFirst puts the first target of the current mode into the preview. Every step that changes
 * the source calls resetSource first, which raises the revision and aborts running requests;
 * whileCurrent then lets a reply through only if the revision is still the one it started with.
 */
import { draw, html, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import { buttons, setBusy } from './busy';
import { clearUploadedLogo, updateLogoControls } from './logo';
import { clearPreview, preview } from './preview';
import { part, type Studio, sameSource, say, sayFailure, write } from './studio';
import { api } from './studio-request';
import { tables } from './tables';
import { onPress, press } from './tabs';

const NO_COMPANY = 'Choose a company first';

type Option = [value: number | '', text: string];

/** Reads the companies anew, of which none is chosen then. */
export async function refresh(studio: Studio): Promise<void> {
  studio.active = true;
  // Has to come before the request below: it aborts every registered request and raises the
  // revision, and would otherwise stop the very call that is meant to fill the list.
  resetSource(studio);
  offer(studio, 'outlet', [['', NO_COMPANY]]);
  offer(studio, 'company', [['', 'Loading companies…']]);
  say(studio, '');
  await whileCurrent(studio, api<DataOf<'GET /api/zorim/qr-studio/companies'>>(studio, '/companies'), companies => {
    studio.companies = companies;
    filterCompanies(studio);
    if (!companies.length)
      say(studio, 'No companies are available yet. Create a company and outlet before designing its QR.');
  });
}

function filterCompanies(studio: Studio): void {
  const select = part<HTMLSelectElement>(studio, 'company');
  const chosen = select.value;
  const query = part<HTMLInputElement>(studio, 'company-search').value.trim().toLocaleLowerCase();
  // An empty search is contained in every name, so it finds all companies.
  const found = studio.companies.filter(({ name }) => name.toLocaleLowerCase().includes(query));
  const options = found.map(
    ({ id, name, outlets: { length } }): Option => [id, `${name} · ${length} ${length === 1 ? 'outlet' : 'outlets'}`],
  );
  offer(studio, 'company', [['', 'Choose a company'], ...options]);
  // Redrawing lost the selection. If the chosen company is still among those found, it is selected
  // again and its outlet stays; if not, the select can't take the value, and the company and
  // everything loaded for it are given up.
  select.value = chosen;
  if (select.value === chosen) return;
  select.value = '';
  selectCompany(studio);
}

function selectCompany(studio: Studio): void {
  resetSource(studio);
  const { value } = part<HTMLSelectElement>(studio, 'company');
  // Ids are numbers but a select holds strings, hence the conversion. The placeholder's '' matches
  // no company and gives an empty list.
  const outlets = studio.companies.find(({ id }) => String(id) === value)?.outlets ?? [];
  const options = outlets.map(({ id, name, active }): Option => [id, active ? name : `${name} · inactive`]);
  offer(studio, 'outlet', [['', 'Choose an outlet'], ...options]);
  if (outlets.length !== 1) return;
  // A single outlet is chosen at once. Setting a value in code fires no change event, so
  // selectOutlet has to be called here.
  part<HTMLSelectElement>(studio, 'outlet').value = String(outlets[0]!.id);
  selectOutlet(studio);
}

async function selectOutlet(studio: Studio): Promise<void> {
  resetSource(studio);
  const [company_id, store_id] = ['company', 'outlet'].map(name => part<HTMLSelectElement>(studio, name).value);
  if (!store_id) return;
  const query = new URLSearchParams({ company_id: company_id!, store_id });
  await whileCurrent(studio, api<DataOf<'GET /api/zorim/qr-studio/targets'>>(studio, `/targets?${query}`), source => {
    studio.source = source;
    updateLogoControls(studio);
    const warnings = part(studio, 'warnings');
    warnings.textContent = source.warnings.join(' ');
    warnings.hidden = !source.warnings.length;
    showFirst(studio);
  });
}

/** Takes a reply as long as nothing else was chosen meanwhile. */
async function whileCurrent<Reply>(studio: Studio, reply: Promise<Reply>, take: (reply: Reply) => void): Promise<void> {
  // Taken before the wait: if the revision is 5 now and another choice makes it 6, the reply is
  // dropped, and so is its failure. An error thrown by take is reported like a failed request.
  const isCurrent = sameSource(studio);
  try {
    const data = await reply;
    if (isCurrent()) take(data);
  } catch (error) {
    if (isCurrent()) sayFailure(studio, error);
  }
}

function selectMode(studio: Studio, mode: string): void {
  studio.mode = mode as Studio['mode'];
  press(part(studio, 'mode'), mode);
  for (const name of ['tables-panel', 'batch']) part(studio, name).hidden = mode !== 'tables';
  showFirst(studio);
}

function showFirst(studio: Studio): void {
  const { mode, source } = studio;
  // Null without a source, or in table mode for an outlet without tables; list and preview are
  // still brought up to date then.
  const first = mode === 'tables' ? source?.tables[0] : source?.outlet_target;
  studio.currentId = first?.id ?? null;
  tables(studio);
  preview(studio);
}

function offer(studio: Studio, name: string, options: Option[]): void {
  const select = part<HTMLSelectElement>(studio, name);
  draw(select, html`${raw(options.map(([value, text]) => html`<option value="${value}">${text}</option>`))}`);
  // Fewer than two options means that only the placeholder is there.
  if (name === 'outlet') select.disabled = options.length < 2;
}

/** Nothing of the outlet before remains, nor what was on its way. */
function resetSource(studio: Studio): void {
  // Raised first, so that whatever is still waiting finds itself outdated from here on. The
  // controls are updated last, once source, selection and preview are empty.
  studio.revision++;
  clearUploadedLogo(studio);
  studio.logoImages.clear();
  for (const stop of studio.controllers) stop.abort();
  studio.controllers.clear();
  Object.assign(studio, { source: null, currentId: null, previewOkay: false });
  studio.cache.clear();
  studio.selected.clear();
  studio.cancelBatch();
  if (studio.busy) setBusy(studio, false);
  write(studio, 'progress', '');
  clearPreview(studio);
  part(studio, 'warnings').hidden = true;
  part(studio, 'tables').replaceChildren();
  updateLogoControls(studio);
  buttons(studio);
}

/** Leaves the studio: the design stays, and whatever belongs to a merchant goes. */
export function clear(studio: Studio): void {
  // Makes every check from sameSource fail, even for work begun at the current revision, until
  // refresh sets it again. The timer is stopped so that a planned preview doesn't run after
  // leaving.
  studio.active = false;
  clearTimeout(studio.timer);
  resetSource(studio);
  for (const url of studio.objectUrls) URL.revokeObjectURL(url);
  studio.objectUrls.clear();
  studio.companies = [];
  offer(studio, 'company', [['', 'Choose a company']]);
  offer(studio, 'outlet', [['', NO_COMPANY]]);
  say(studio, '');
}

export function bindSource(studio: Studio): void {
  part(studio, 'refresh').addEventListener('click', () => refresh(studio));
  part(studio, 'company-search').addEventListener('input', () => filterCompanies(studio));
  part(studio, 'company').addEventListener('change', () => selectCompany(studio));
  part(studio, 'outlet').addEventListener('change', () => selectOutlet(studio));
  onPress(part(studio, 'mode'), mode => selectMode(studio, mode));
}
