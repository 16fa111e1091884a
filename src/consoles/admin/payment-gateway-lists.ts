/*
 * Draws the searchable lists of companies and outlets with their DOKU settings and saves one row
 * at a time. The loaded configuration sits in the shared console state, while edits not yet saved
 * are kept in two maps by row id and laid over the stored values at each drawing. Typing updates
 * those maps through listeners on the list containers. A save reads the settings afresh, carries
 * the edits over to the newest row, checks the result, sends it and then calls the reload function
 * it was given. A set of rows on their way decides which buttons read "Saving…".
 */
import { carryChange } from '../../shared/carry-change';
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import { $, $$ } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toast, toastFailure } from '../shell/toast';
import {
  type DokuCompanySettings,
  type DokuConfiguration,
  type DokuOutletMapping,
  normalizeDokuResponse,
} from './payment-gateway-reply';

export const DOKU_URL = '/api/zorim/payment-providers/doku';
type Put = `PUT ${typeof DOKU_URL}`;

/**
 * The choices of an outlet's onboarding status, in the order in which the list shows them.
 */
const STATUSES = ['unconfigured', 'pending', 'active', 'suspended', 'failed'];

/**
 * Null until settings have been loaded, and the drawing and saving below then do nothing.
 */
const held = () => state.doku as DokuConfiguration | null;

/** Without an environment, those of the one in use. */
export async function readDoku(environment?: string): Promise<DokuConfiguration> {
  const query = environment ? `?environment=${encodeURIComponent(environment)}` : '';
  return normalizeDokuResponse(await api<DataOf<'GET /api/zorim/payment-providers/doku'>>(DOKU_URL + query));
}

/** What was typed into a row and not saved yet; it outlives every drawing of its list. */
const typedCompanies = new Map<string, Partial<DokuCompanySettings>>();
/**
 * Holds just the fields that differ from the stored row, so the others follow the newest settings
 * whenever the list is drawn.
 */
const typedStores = new Map<string, Partial<DokuOutletMapping>>();

/** Rows of settings that aren't loaded can be looked at, and no more. */
export function lockDokuRows(): void {
  // Goes over every control of the rows, the save buttons included. The next drawing brings rows
  // that aren't locked.
  for (const row of $$<HTMLFormElement>('#doku-companies form, #doku-stores form'))
    for (const control of row.elements as HTMLCollectionOf<HTMLInputElement>) control.disabled = true;
}

/** Another environment has other settings. */
export function forgetTypedRows(): void {
  typedCompanies.clear();
  typedStores.clear();
}

/** "Inactive" is no failure, and "Checkout missing" is one. */
export function dokuStatusClass(text: string): 'good' | 'warn' | 'bad' {
  const words = text.toLowerCase();
  // "inactive" contains "active" and "unconfigured" contains "configured", so both are taken out
  // before the good words are looked for. "Inactive" then leaves nothing good and ends as warn.
  // "Checkout ready" is good, and "Not ready" has a good word but is held back by "not " and ends
  // as bad.
  const others = words.replace(/inactive|unconfigured/g, '');
  const isGood = /active|ready|enabled|configured|production/.test(others) && !/not |missing/.test(words);
  if (isGood) return 'good';
  return /pending|sandbox|manual|prepared|inactive|unconfigured/.test(words) ? 'warn' : 'bad';
}

function matches(query: string, ...texts: string[]): boolean {
  // The texts are searched as one line, so a query may run from the end of one into the next. An
  // empty query matches every row.
  return texts.join(' ').toLowerCase().includes(query.trim().toLowerCase());
}

/** Somebody may be typing in one of them. */
function drawRows(id: string, rows: Markup[], none: string): void {
  redraw(
    $(id)!,
    rows.length ? html`<div data-items="${id}">${raw(rows)}</div>` : html`<div class="empty">${none}</div>`,
  );
}

export function renderDokuCompanies(): void {
  // Before anything is loaded the list is left as it stands, without claiming that no company
  // matches.
  const companies = held()?.companies;
  if (!companies) return;
  const found = companies.filter(({ name, publicId, status }) =>
    matches(state.dokuCompanyQuery, name, publicId, status),
  );
  drawRows('#doku-companies', found.map(companyRow), 'No companies match this search.');
}

export function renderDokuStores(): void {
  const stores = held()?.stores;
  if (!stores) return;
  const found = stores.filter(store =>
    matches(
      state.dokuStoreQuery,
      ...[store.name, store.companyName, store.publicId, store.merchantId],
      ...[store.subaccountId, store.splitRuleId, store.status],
    ),
  );
  drawRows('#doku-stores', found.map(storeRow), 'No outlets match this search.');
}

function heading(name: string, more: string, status: string): Markup {
  return html`<header><div><strong data-no-translate>${name}</strong><small>${more}</small></div>
    <span class="badge ${dokuStatusClass(status)}">${status}</span></header>`;
}

function switchLine(label: string, name: string, on: boolean): Markup {
  return html`<label class="switch-line"><span>${label}</span><input type="checkbox" role="switch" name="${name}"${on && ' checked'}></label>`;
}

function companyRow(company: DokuCompanySettings): Markup {
  const { id, publicId, name, status, storeCount } = company;
  // An unsaved switch wins over the stored one. The heading and its badge keep to what is stored.
  const { qrisEnabled } = { ...company, ...typedCompanies.get(id) };
  const more = `${publicId || `Company ${id}`} · ${storeCount} ${storeCount === 1 ? 'outlet' : 'outlets'}`;
  return html`<form class="gateway-row company" data-key="${id}" data-doku-company="${id}">${raw(heading(name, more, status))}
    ${raw(switchLine('Managed QRIS', 'qrisEnabled', qrisEnabled))}
    ${raw(saveButton('companies', id, 'Save'))}</form>`;
}

function mappingField(label: string, name: string, value: string, placeholder: string, hint?: string): Markup {
  return html`<label class="labelled-field"><span>${label}</span><span class="field"><input name="${name}" value="${value}"
    placeholder="${placeholder}" autocomplete="off" spellcheck="false"></span>${raw(hint && html`<small>${hint}</small>`)}</label>`;
}

function storeRow(stored: DokuOutletMapping): Markup {
  const { id, publicId, name, companyName, status } = stored;
  // Typed values win in the fields below, while the badge in the heading shows the stored status
  // until a save has gone through.
  const store = { ...stored, ...typedStores.get(id) };
  // The mark for the selected option comes from the merged row, so a status picked but not saved
  // survives a redraw. "pending" is shown as "Pending".
  const options = STATUSES.map(
    value =>
      html`<option value="${value}"${value === store.status && ' selected'}>${value[0]!.toUpperCase()}${value.slice(1)}</option>`,
  );
  return html`<form class="gateway-row" data-key="${id}" data-doku-store="${id}">
    ${raw(heading(name, `${companyName || 'Company'} · ${publicId || `Outlet ${id}`}`, status))}
    ${raw([
      mappingField('DOKU merchant ID', 'merchantId', store.merchantId, 'Merchant identifier'),
      mappingField('Outlet subaccount ID / profile ID', 'subaccountId', store.subaccountId, 'Required for outlet QRIS'),
      mappingField(
        'Split rule ID · required for 0.20% fee',
        'splitRuleId',
        store.splitRuleId,
        'Provided during DOKU onboarding',
        'Required to route the platform fee from net settlement.',
      ),
      mappingField(
        'Payout reference',
        'payoutReference',
        store.payoutReference,
        'Payout account or destination reference',
      ),
    ])}
    <label class="labelled-field"><span>Onboarding status</span><span class="field"><select name="status">${raw(options)}</select></span></label>
    <footer>${raw([
      switchLine('Managed QRIS', 'qrisEnabled', store.qrisEnabled),
      switchLine('Outlet withdrawals', 'withdrawalsEnabled', store.withdrawalsEnabled),
    ])}${raw(saveButton('stores', id, 'Save mapping'))}</footer></form>`;
}

/** Rows that are on their way, as "list/id". */
const saving = new Set<string>();

/**
 * The look of the button follows the saving set, so the set has to change before the rows are
 * drawn. A disabled button also keeps the same row from being submitted twice.
 */
function saveButton(list: string, id: string, label: string): Markup {
  return saving.has(`${list}/${id}`)
    ? html`<button class="button" disabled>Saving…</button>`
    : html`<button class="button">${label}</button>`;
}

function renderRows(): void {
  renderDokuCompanies();
  renderDokuStores();
}

/**
 * Reads the form by its field names. Buttons have no name and drop out, checkboxes give true or
 * false, and text is trimmed, so spaces alone count as empty.
 */
function rowIn(form: HTMLFormElement): Record<string, string | boolean> {
  const fields = [...form.elements].filter(field => 'name' in field && field.name) as HTMLInputElement[];
  return Object.fromEntries(
    fields.map(field => [field.name, field.type === 'checkbox' ? field.checked : field.value.trim()]),
  );
}

/**
 * The listeners for rows sit on the containers and hear events that bubble up, so they go on
 * working when the rows inside are replaced.
 */
export function bindDokuLists(reload: () => void): void {
  $('#doku-company-search')!.addEventListener('input', event => {
    state.dokuCompanyQuery = (event.target as HTMLInputElement).value;
    renderDokuCompanies();
  });
  $('#doku-store-search')!.addEventListener('input', event => {
    state.dokuStoreQuery = (event.target as HTMLInputElement).value;
    renderDokuStores();
  });
  for (const [list, typed] of [
    ['companies', typedCompanies],
    ['stores', typedStores],
  ] as const)
    for (const change of ['input', 'change'])
      $(`#doku-${list}`)!.addEventListener(change, event => {
        const form = (event.target as HTMLInputElement).form!;
        // Compared with the row as it was loaded. With "A1" stored, typing "A2" keeps merchantId
        // "A2", and going back to "A1" leaves an empty object.
        const stored = { ...rowOf(held(), list, idOf(form)) } as Record<string, unknown>;
        // Each event stores a new object and doesn't alter the old one. A save relies on that: the
        // same object afterwards means that nothing was typed meanwhile.
        typed.set(
          idOf(form),
          Object.fromEntries(Object.entries(rowIn(form)).filter(([name, value]) => value !== stored[name])),
        );
      });
  $('#doku-companies')!.addEventListener('submit', event => {
    event.preventDefault();
    saveDokuCompany(event.target as HTMLFormElement, reload);
  });
  $('#doku-stores')!.addEventListener('submit', event => {
    event.preventDefault();
    saveDokuStore(event.target as HTMLFormElement, reload);
  });
}

/**
 * Each row's form carries one of the two attributes, depending on its list.
 */
function idOf({ dataset }: HTMLFormElement): string {
  return (dataset['dokuCompany'] ?? dataset['dokuStore'])!;
}

function rowOf(doku: DokuConfiguration | null, list: 'companies' | 'stores', id: string): object | undefined {
  return doku?.[list].find(known => known.id === id);
}

/** What stands against a save, and the field that lacks it. */
interface Fault {
  field: string;
  message: string;
}

/**
 * What the two lists do differently when saving. The body and the fault are worked out from the
 * merged row and not from the form.
 */
interface RowSave<Row extends object> {
  form: HTMLFormElement;
  list: 'companies' | 'stores';
  row: Row;
  bodyOf: (row: Row) => object;
  fault?: (row: Row) => Fault | undefined;
  typed: Map<string, object>;
  done: string;
  reload: () => void;
}

/**
 * Saves one row on top of the newest settings. Failures end in a toast and leave the edits in
 * their map, so the row can be submitted again.
 */
async function saveRow<Row extends object>(save: RowSave<Row>): Promise<void> {
  const { form, list, row, bodyOf, fault, typed, done, reload } = save;
  // The settings that the user was looking at. They are the base for telling the user's own change
  // from somebody else's, so they are noted before anything is awaited.
  const shown = held();
  if (!shown) return;
  const { environment } = shown;
  const id = idOf(form);
  const sent = typed.get(id);
  let wrong: Fault | undefined;
  // Marked before the drawing, which turns this row's button into "Saving…".
  saving.add(`${list}/${id}`);
  renderRows();
  try {
    // Asks for the environment on screen, which need not be the one in use.
    const now = await readDoku(environment);
    const [before, newest] = [rowOf(shown, list, id), rowOf(now, list, id)];
    // Somebody else may have changed where the money goes, since this row was drawn.
    // A field that has the focus may still show what it was before.
    const mine = { ...row, ...before, ...sent };
    // The stored row overrides the form and the typed fields override both, so a field that nobody
    // touched counts as unchanged even if its input shows an older value. When the row is missing
    // from either reading there is nothing to compare, and the form goes as it is.
    const current = before && newest ? (carryChange<object>(before, mine, newest) as Row) : row;
    // The merged row is checked, as a field that was filled on screen may have been emptied by
    // somebody else.
    wrong = fault?.(current);
    if (wrong) {
      toast(wrong.message, 'error');
      // Somebody else may have emptied what still stands there: it goes before the field gets the focus.
      if (held() === shown) state.doku = now;
      // The way out still passes through the finally block, which draws the rows again and moves
      // the focus to the faulty field.
      return;
    }
    const url = `/api/zorim/payment-providers/doku/${list}/${encodeURIComponent(id)}`;
    await api(url, { method: 'PUT', body: JSON.stringify({ environment, ...bodyOf(current) }) });
    // What was typed since then is still to be saved.
    if (typed.get(id) === sent) typed.delete(id);
    toast(done);
    // Comes after the sent edits are dropped, so the rows drawn from the fresh settings don't have
    // them laid on top again.
    reload();
  } catch (error) {
    toastFailure(error);
  } finally {
    // Taken out before the drawing, or the button would keep saying "Saving…". The focus comes
    // last, when the field is in its final state; a row hidden by the search has no field, and
    // then nothing is focused.
    saving.delete(`${list}/${id}`);
    renderRows();
    if (wrong) $(`#doku-${list} [data-doku-store="${id}"] [name="${wrong.field}"]`)?.focus();
  }
}

/**
 * A company has a single switch, which is sent both as its general access and as its QRIS access.
 * No fault is passed, because there is nothing it could lack.
 */
function saveDokuCompany(form: HTMLFormElement, reload: () => void): void {
  const bodyOf = ({
    qrisEnabled,
  }: Pick<DokuCompanySettings, 'qrisEnabled'>): Omit<SentTo<`${Put}/companies/{id}`>, 'environment'> => {
    return { enabled: qrisEnabled, qris_enabled: qrisEnabled };
  };
  const row = rowIn(form) as Pick<DokuCompanySettings, 'qrisEnabled'>;
  const done = 'Company DOKU access saved.';
  saveRow({ form, list: 'companies', row, bodyOf, typed: typedCompanies, done, reload });
}

function saveDokuStore(form: HTMLFormElement, reload: () => void): void {
  const row = rowIn(form) as Mapping;
  const done = 'Outlet DOKU mapping saved.';
  saveRow({ form, list: 'stores', row, bodyOf: mappingBody, fault: mappingFault, typed: typedStores, done, reload });
}

type Mapping = Omit<DokuOutletMapping, 'id'>;

/**
 * An incomplete mapping may be saved while managed QRIS is off. Once it is on, both ids are
 * needed, and the missing subaccount is reported before the split rule, so one fault shows at a
 * time.
 */
function mappingFault({ qrisEnabled, subaccountId, splitRuleId }: Mapping): Fault | undefined {
  if (!qrisEnabled) return undefined;
  const missing = (what: string) => `Enter the onboarding-provided ${what} ID before enabling managed QRIS.`;
  if (!subaccountId) return { field: 'subaccountId', message: missing('outlet subaccount/profile') };
  return splitRuleId ? undefined : { field: 'splitRuleId', message: missing('split rule') };
}

/**
 * The outlet counts as enabled if either service is on: withdrawals without QRIS give enabled true
 * and qris_enabled false. One subaccount field fills two keys of the body, so they can't differ.
 */
function mappingBody(row: Mapping): Omit<SentTo<`${Put}/stores/{id}`>, 'environment'> {
  return {
    enabled: row.qrisEnabled || row.withdrawalsEnabled,
    external_merchant_id: row.merchantId,
    external_subaccount_id: row.subaccountId,
    account_id: row.subaccountId,
    split_rule_id: row.splitRuleId,
    status: row.status,
    qris_enabled: row.qrisEnabled,
    withdrawals_enabled: row.withdrawalsEnabled,
    config: { payout_reference: row.payoutReference },
  };
}
