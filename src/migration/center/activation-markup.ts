/*
 * Draws the activation step of a migration as markup from one readiness object: figures, blockers,
 * staged targets, administrators, status meanings and acceptance, in this order. Nothing is
 * fetched or kept here, so a changed state shows only when the markup is drawn again. Once the
 * status is 'activated', the fields and the buttons that change something are disabled, while
 * refreshing stays possible. Earlier decisions are looked up by tuple key, both to preselect the
 * choices and to give `acceptedResults` a string for comparison.
 */
import { number, time } from '../../consoles/shell/format';
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  ActivationReadiness,
  FreshOperator,
  StatusTuple,
  TupleKind,
} from '../../shared/requests/service/migration/launch';
import { cards } from './areas';

/**
 * Zero takes the plural as well. A plural that doesn't just add an "s" has to be passed, as with
 * 'affected companies'.
 */
const counted = (count: number, one: string, more = `${one}s`) => `${number(count)} ${count === 1 ? one : more}`;

/** "column=value" for each of the source's columns. */
function statusTupleLabel(values: StatusTuple['values']): string {
  // Null and undefined read as NULL, while 0 and an empty string stay as they are: `{ state: 0,
  // closed: null }` becomes "state=0 · closed=NULL".
  return Object.entries(values)
    .map(([column, value]) => `${column}=${value ?? 'NULL'}`)
    .join(' · ');
}

/** What was decided before for the merchants with these values. */
function acceptedTupleDisposition(
  { tenant_intent: intent }: Pick<ActivationReadiness, 'tenant_intent'>,
  kind: TupleKind,
  key: string,
): 'active' | 'inactive' | undefined {
  // A company or store without a key matches no tuple, since undefined never equals a string.
  const isOfTuple = ({ status_tuple_key }: { status_tuple_key?: string }) => status_tuple_key === key;
  // Only the list of the asked kind is searched, so equal keys of a company and an outlet can't be
  // mixed up. The first match speaks for all tenants with that tuple.
  const company = kind === 'enterprise' ? intent?.companies?.find(isOfTuple) : undefined;
  const store = kind === 'shop' ? intent?.stores?.find(isOfTuple) : undefined;
  // Undecided is not the same as 'inactive': the select then stays on its empty choice.
  if (!company && !store) return undefined;
  // At most one of the two is set here. Companies keep the decision in `active`, stores in
  // `requested_active`, and a falsy value in the one that was found means 'inactive'.
  return company?.active || store?.requested_active ? 'active' : 'inactive';
}

/** What each tuple was accepted as, to be compared. */
export function acceptedResults(readiness: ActivationReadiness): string {
  const { observed_status_tuples: tuples } = readiness;
  // Each tuple becomes a pair of key and result, in the order in which it was observed. That order
  // is part of the string, so whatever is compared with it must list the tuples the same way.
  const results = (kind: TupleKind) =>
    (tuples?.[kind] ?? []).map(({ tuple_key: key }) => [key, acceptedTupleDisposition(readiness, kind, key)]);
  // JSON has no undefined: an undecided tuple is written as null, as in
  // `[[["a","active"],["b",null]],[]]`. Companies come first, then outlets.
  return JSON.stringify([results('enterprise'), results('shop')]);
}

export function activationMarkup(readiness: ActivationReadiness): Markup {
  const { status, staged_tenants: staged, eligible_operators: operators = [], observed_status_tuples } = readiness;
  const isDone = status === 'activated';
  // Proofs that are no longer current don't count in the figures, here or in the list of
  // administrators.
  const proofs = operators.flatMap(operator => operator.proofs ?? []).filter(({ current }) => current);
  // A missing list becomes an empty one, so its section is still drawn and says that there are no
  // tuples.
  const tuples = { enterprise: observed_status_tuples?.enterprise ?? [], shop: observed_status_tuples?.shop ?? [] };
  return html`${raw([
    cards(
      ['Workflow', (status || 'blocked').toUpperCase()],
      ['Companies', number(staged?.companies?.length)],
      ['Outlets', number(staged?.stores?.length)],
      ['Fresh admins', number(operators.length)],
      ['Current proofs', number(proofs.length)],
    ),
    gates(readiness),
    targets(readiness),
    administrators(readiness, isDone),
    tupleSection('enterprise', 'Company status meanings', tuples.enterprise, readiness, isDone),
    tupleSection('shop', 'Outlet status meanings', tuples.shop, readiness, isDone),
    acceptanceSection(readiness, isDone),
  ])}`;
}

function gates({ blockers = [] }: ActivationReadiness): Markup {
  // The default above covers only a missing list; a list that is there but empty leads to the same
  // note.
  if (!blockers.length)
    return html`<p class="note"><b>Activation gates are current.</b> The final action will still re-read the approved DodaVIV source and re-run reconciliation.</p>`;
  const lines = blockers.map(({ code, message, field }) => {
    // Each part brings its own separator, so a blocker with a field but no message reads "CODE ·
    // field", without a gap.
    const more = [message, field].filter(Boolean).map(part => ` · ${part}`);
    return html`<li><b>${code || 'BLOCKED'}</b>${more.join('')}</li>`;
  });
  return html`<div class="note warn"><b>${counted(blockers.length, 'activation blocker')}</b><ul>${raw(lines)}</ul></div>`;
}

function targets({ staged_tenants: staged }: ActivationReadiness): Markup {
  // `waits` says that the target is still held back, as it must be before activation: this gives
  // the 'warn' badge, and any other state the 'bad' one.
  const row = (name: string, id: string, source: string, state: string, waits: boolean) =>
    html`<li><span><b>${name}</b><small>${id} · source ${source}</small></span><span class="badge ${waits ? 'warn' : 'bad'}">${state}</span></li>`;
  const companies = (staged?.companies ?? []).map(company =>
    row(
      company.name,
      company.target_company_public_id,
      company.source_enterprise_id,
      company.status,
      company.status === 'suspended',
    ),
  );
  const stores = (staged?.stores ?? []).map(store => {
    // `Number` lets 0, "0", false and null all count as inactive. A missing value becomes NaN,
    // which isn't 0, so that store is shown as active.
    const waits = Number(store.active) === 0;
    return row(store.name, store.target_store_public_id, store.source_shop_id, waits ? 'inactive' : 'active', waits);
  });
  return html`<section><h3>Staged tenant targets</h3>
    <p class="quiet">All targets must remain suspended or inactive until the atomic activation transaction.</p>
    <div class="halves"><div><h4>Companies</h4><ul class="lines">${raw(companies)}</ul></div>
      <div><h4>Outlets</h4><ul class="lines">${raw(stores)}</ul></div></div></section>`;
}

/**
 * The blank belongs to the result, so this goes directly behind the last attribute:
 * `maxlength="4"` becomes `maxlength="4" disabled`.
 */
const off = (isDisabled: boolean) => raw(isDisabled && html` disabled`);

/**
 * The label encloses its control, which ties the two together without a `for` attribute.
 */
function labelled(label: string, control: Markup): Markup {
  return html`<label class="labelled-field"><span>${label}</span><span class="field">${raw(control)}</span></label>`;
}

/**
 * The sign-in test takes both a password and a PIN, so an administrator without a PIN isn't
 * offered for it.
 */
function isTestable({ deleted, active, email_verified, has_pos_pin }: FreshOperator): boolean {
  return !deleted && !!active && !!email_verified && !!has_pos_pin;
}

function administrators(readiness: ActivationReadiness, isDone: boolean): Markup {
  const companies = readiness.staged_tenants?.companies ?? [];
  const operators = readiness.eligible_operators ?? [];
  // Only these can be chosen for the test; the list at the bottom and the badge take in all
  // operators, testable or not.
  const testable = operators.filter(isTestable);
  // The value is the internal id of the company, the public one is only for reading.
  const companyOptions = companies.map(
    ({ target_company_id, target_company_public_id, name }) =>
      html`<option value="${target_company_id}">${name} · ${target_company_public_id}</option>`,
  );
  const people = testable.map(({ id, name, email }) => html`<option value="${id}">${name} · ${email}</option>`);
  const known = operators.map(({ name, email, target_company_id, proofs = [] }) => {
    const current = proofs.filter(proof => proof.current).length;
    return html`<li><span><b>${name}</b><small>${email} · company ${target_company_id}</small></span><span>${counted(current, 'current proof')}</span></li>`;
  });
  const none = html`<li class="quiet">No fresh administrator has been provisioned.</li>`;
  // The password and PIN fields have neither a `data-keep`, unlike the fields beside them, nor a
  // value written into the markup. Provisioning needs at least one staged company, testing at
  // least one testable administrator; otherwise the button is disabled.
  return html`<section><h3>Fresh administrator proof<span class="badge">${number(operators.length)} provisioned</span></h3>
    <p class="quiet">Create a new administrator for each staged company, then prove the password and POS PIN before acceptance.</p>
    <div class="halves"><div class="form"><h4>Provision administrator</h4>${raw([
      labelled(
        'Company',
        html`<select id="activation-operator-company" data-keep="company"${off(isDone)}>${raw(companyOptions)}</select>`,
      ),
      labelled(
        'Name',
        html`<input id="activation-operator-name" data-keep="name" maxlength="200" autocomplete="off"${off(isDone)}>`,
      ),
      labelled(
        'Email',
        html`<input id="activation-operator-email" data-keep="email" type="email" autocomplete="off"${off(isDone)}>`,
      ),
      labelled(
        'New password',
        html`<input id="activation-operator-password" type="password" minlength="8" autocomplete="new-password"${off(isDone)}>`,
      ),
      labelled(
        'Four-digit POS PIN',
        html`<input id="activation-operator-pin" type="password" inputmode="numeric" pattern="[0-9]{4}" maxlength="4" autocomplete="one-time-code"${off(isDone)}>`,
      ),
    ])}<button id="activation-provision-operator" class="button primary" type="button"${off(isDone || !companies.length)}>Provision fresh admin</button></div>
    <div class="form"><h4>Test sign-in credentials</h4>${raw([
      labelled(
        'Administrator',
        html`<select id="activation-test-operator" data-keep="tested"${off(isDone)}>${raw(
          people.length ? people : html`<option value="">Provision an administrator first</option>`,
        )}</select>`,
      ),
      labelled(
        'Password',
        html`<input id="activation-test-password" type="password" autocomplete="one-time-code"${off(isDone)}>`,
      ),
      labelled(
        'POS PIN',
        html`<input id="activation-test-pin" type="password" inputmode="numeric" maxlength="4" autocomplete="one-time-code"${off(isDone)}>`,
      ),
    ])}<button id="activation-test-operator-button" class="button" type="button"${off(isDone || !testable.length)}>Test password and PIN</button></div></div>
    <ul class="lines">${raw(known.length ? known : none)}</ul></section>`;
}

function tupleSection(
  kind: TupleKind,
  heading: string,
  tuples: StatusTuple[],
  readiness: ActivationReadiness,
  isDone: boolean,
): Markup {
  const rows = tuples.map(({ tuple_key, values, tenant_count }) => {
    const decided = acceptedTupleDisposition(readiness, kind, tuple_key);
    const affected =
      kind === 'enterprise'
        ? counted(tenant_count, 'affected company', 'affected companies')
        : counted(tenant_count, 'affected outlet');
    // Without an earlier decision neither option is selected, and the browser shows the first one,
    // whose value is empty.
    const option = (value: string, label: string) =>
      html`<option value="${value}"${raw(value === decided && html` selected`)}>${label}</option>`;
    const label = statusTupleLabel(values);
    // `data-keep` joins kind and key, so that a company tuple and an outlet tuple with the same
    // key stay apart. `data-accepted` holds the earlier decision, whatever is chosen in the select
    // afterwards.
    return html`<li><span><b>${label}</b><small>${affected}</small></span>
      <span class="field"><select data-tuple-kind="${kind}" data-keep="${kind} ${tuple_key}" data-accepted="${decided}" aria-label="Result for ${label}"${off(isDone)}><option value="">Choose reviewed result</option>${raw(
        [option('active', 'Active after activation'), option('inactive', 'Remain inactive')],
      )}</select></span></li>`;
  });
  return html`<section><h3>${heading}<span class="badge">${counted(tuples.length, 'tuple')}</span></h3>
    <p class="quiet">Assign an explicit result to every exact tuple observed in the frozen source. No value is inferred.</p>
    <ul class="lines">${raw(rows.length ? rows : html`<li class="quiet">No observed tuples.</li>`)}</ul></section>`;
}

function acceptanceSection({ acceptance, public_id, status }: ActivationReadiness, isDone: boolean): Markup {
  // This is false again after activation, when the acceptance itself reads 'activated'; the tone
  // of the badge therefore asks for both.
  const isAccepted = acceptance?.status === 'accepted';
  const tone = isAccepted || acceptance?.status === 'activated' ? 'good' : 'warn';
  const badge = acceptance && html`<span class="badge ${tone}">${acceptance.status}</span>`;
  // This is built in every state, even without an acceptance, and put in only at the end when the
  // activation is done.
  const done = html`<p class="note"><b>Activated ${time(acceptance?.activated_time)}</b> The accepted tenant status decisions are now live.</p>`;
  // Activating needs a readiness of 'ready' and an acceptance of 'accepted' together: with 'ready'
  // alone the button stays disabled. The warning about differing results is drawn hidden, since
  // the choices made on the page aren't known here.
  return html`<section><h3>Record exact acceptance${raw(badge)}</h3>
    <p class="quiet">This binds the plan, source proof, reconciliation, status decisions, operator proofs, and review artifact.</p>
    <div class="form">${raw([
      labelled(
        'Reviewed evidence or ticket',
        html`<input id="activation-review-artifact" data-keep="artifact" maxlength="1000" value="${acceptance?.review_artifact}" placeholder="Immutable review reference"${off(isDone)}>`,
      ),
      labelled(
        'Exact phrase',
        html`<input id="activation-confirmation" data-keep="phrase" autocomplete="off" placeholder="ACTIVATE ${public_id}"${off(isDone)}>`,
      ),
    ])}</div>
    <p class="sheet-actions"><button id="activation-refresh" class="button" type="button">Refresh readiness</button>
      <button id="activation-accept" class="button primary" type="button"${off(isDone)}>Accept staged activation</button>
      <button id="activation-execute" class="button danger" type="button"${off(isDone || status !== 'ready' || !isAccepted)}>Activate atomically</button></p>
    <p id="activation-differs" class="note warn" hidden>Some results above differ from the accepted ones. Accept them, or choose the accepted ones again, before you activate.</p>
    ${raw(isDone && done)}</section>`;
}
