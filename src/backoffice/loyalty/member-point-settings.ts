/*
 * Loads an outlet's point rules, draws them as a form and saves what is changed. The stored rules
 * go into the fields as text; rulesIn turns the fields back into numbers, both for the saver and
 * for the checks. checkRules runs once after drawing and again on every input, and puts its one
 * message on a field as custom validity. The form therefore has to be in the page before it is
 * checked or bound, and a reply that comes after the user has left is dropped.
 */
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { PointRules } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { documentSaver } from '../../shared/screen/document-saver';
import { amountIn, fieldIn, moneyText, switchField } from '../../shared/screen/fields';
import { bindFormSheet } from '../../shared/screen/form-sheet';
import { $ } from '../../shell/dom';
import { notePage } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { save } from '../../shell/request/save';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { framework } from '../../subsystems';

/**
 * These names serve as keys of the rules and as names of the input fields, so one name finds both.
 */
type Amount = 'earn_spend_amount' | 'earn_points' | 'redeem_points' | 'redeem_amount' | 'max_redemption_percent';

/**
 * The first of each pair is the value that is saved, the second the text that is translated for
 * the label.
 */
const SCOPES = [
  ['company', 'Company point accumulation'],
  ['store', 'Outlet point accumulation'],
] as const;

/** How purchases earn points, and what points pay. */
export async function renderMemberPointSettings(): Promise<void> {
  // Taken before the request, so that it stands for the page that asked. Taken after it, a late
  // reply would draw over whatever page is open by then.
  const isHere = notePage();
  // Kept for reading and writing alike: the rules are saved to the outlet they were loaded for,
  // even if the chosen outlet changes in the meantime.
  const { storeId } = state;
  const address = `/api/member-points-settings?store_id=${storeId}`;
  const readRules = async () =>
    (await api<ReplyTo<'GET /api/member-points-settings'>>(address, { cache: 'no-store' })).data;
  const stored = await readRules();
  if (!isHere()) return;
  draw($('#main-content')!, html`${raw(framework.classicHead('point-settings'))}${raw(rulesForm(stored))}`);
  const form = $<HTMLFormElement>('#point-rules')!;
  // One field's message can depend on another field or on a switch, so input anywhere checks the
  // whole form again.
  form.addEventListener('input', () => checkRules(form));
  checkRules(form);
  // The saver gets the rules as drawn and a way to read them afresh. The pairs are the two sides
  // of each rate: an amount to spend means nothing without the points it earns.
  const saver = documentSaver(form, {
    stored,
    read: rulesIn,
    readNow: readRules,
    together: [
      ['earn_spend_amount', 'earn_points'],
      ['redeem_points', 'redeem_amount'],
    ],
    write: rules =>
      save('/api/member-points-settings', {
        method: 'PUT',
        fields: { store_id: storeId, rules } satisfies SentTo<'PUT /api/member-points-settings'>,
        done: tr('Point rules saved.'),
      }),
    redraw: renderMemberPointSettings,
  });
  bindFormSheet(services, form, can('members', 'update'), saver);
}

/**
 * Each amount is put in twice: `data-stored` holds the value as it came, `value` the text that
 * moneyText makes of it for the user.
 */
function rulesForm(rules: Partial<PointRules>): Markup {
  const field = (name: Amount, label: string, unit?: string) =>
    html`<span class="field money">${raw(!!unit && html`<span class="unit">${unit}</span>`)}<input type="text" inputmode="decimal" autocomplete="off" name="${name}" data-number="money" data-stored="${rules[name]}" value="${moneyText(rules[name])}" aria-label="${tr(label)}"></span>`;
  const toggle = (name: 'earning_enabled' | 'redemption_enabled', label: string, hint: string, switchLabel: string) =>
    switchField({
      name,
      label: tr(label),
      hint: tr(hint),
      on: !!rules[name],
      more: html`aria-label="${tr(switchLabel)}"`,
    });
  const scopes = SCOPES.map(
    ([value, label]) =>
      html`<label class="choice"><input type="radio" name="accumulation_scope" value="${value}"${rules.accumulation_scope === value && ' checked'}><span>${tr(label)}</span></label>`,
  );
  return html`<form id="point-rules" class="point-rules" novalidate>
    <section class="card">
      <h2>${tr('Rules for using points')}</h2>
      <p class="quiet">${tr('Choose whether balances are shared across the company or kept per outlet.')}</p>
      <div class="point-scopes">${raw(scopes)}</div>
    </section>
    <section class="card">
      ${raw(toggle('earning_enabled', 'Points are earned for purchases', 'Only fully paid orders earn points.', 'Enable earning points'))}
      <p class="point-ratio">${raw(field('earn_spend_amount', 'Spend', 'Rp'))} = ${raw(field('earn_points', 'Points'))} ${tr('points')}</p>
    </section>
    <section class="card">
      ${raw(toggle('redemption_enabled', 'Points can be deducted during payment', 'Limit how much of the remaining bill points may cover.', 'Enable redeeming points'))}
      <p class="point-ratio">${raw(field('redeem_points', 'Points'))} ${tr('points')} = ${raw(field('redeem_amount', 'Amount', 'Rp'))}</p>
      <p class="point-ratio">${raw(field('max_redemption_percent', 'Largest share of a bill'))} ${tr('% max')}</p>
    </section>
    <footer><button type="submit" class="button primary">${tr('Save point rules')}</button></footer>
  </form>`;
}

/**
 * An empty amount is read as 0, so checks that must tell empty from 0 have to look at the field's
 * text, as tooSmall does. A scope with an empty value becomes null.
 */
function rulesIn(form: HTMLFormElement): PointRules {
  const amount = (name: Amount) => Number(amountIn(fieldIn(form, name)) || 0);
  return {
    accumulation_scope: (fieldIn(form, 'accumulation_scope').value || null) as PointRules['accumulation_scope'],
    earning_enabled: fieldIn(form, 'earning_enabled').checked,
    earn_spend_amount: amount('earn_spend_amount'),
    earn_points: amount('earn_points'),
    redemption_enabled: fieldIn(form, 'redemption_enabled').checked,
    redeem_points: amount('redeem_points'),
    redeem_amount: amount('redeem_amount'),
    max_redemption_percent: amount('max_redemption_percent'),
  };
}

/** What the fields only know together. */
function checkRules(form: HTMLFormElement): void {
  // The first complaint wins, so only one field has a message at a time. The order matters: 0.005
  // is above 0 and would pass noRate, and tooSmall names the smallest amount for it.
  const wrong = tooSmall(form) ?? noRate(form) ?? noShare(form) ?? overFull(form);
  // Every field is set, those without a complaint to an empty text. A custom message stays until
  // it is cleared, and would keep a corrected field invalid.
  for (const name of [...RATIO, 'max_redemption_percent'])
    fieldIn(form, name).setCustomValidity(wrong?.field === name ? wrong.message : '');
}

/**
 * The order is that of the form, and decides which field is named when several are wrong.
 */
const RATIO: readonly Amount[] = ['earn_spend_amount', 'earn_points', 'redeem_points', 'redeem_amount'];

/** An empty field may stay empty as long as its rule is off. */
function tooSmall(form: HTMLFormElement) {
  // 0.005 is refused and 0.01 accepted. Empty and 0 pass here, because they are wrong only when
  // the rule is on, which noRate looks at.
  const field = RATIO.find(name => {
    const text = amountIn(fieldIn(form, name));
    return text !== '' && Number(text) !== 0 && Number(text) < 0.01;
  });
  return field && { field, message: tr('Enter {x} or more.').replace('{x}', '0,01') };
}

/** Without both sides of their rate, points are neither earned nor pay anything. */
function noRate(form: HTMLFormElement) {
  const rules = rulesIn(form);
  // The start of the name tells which switch a field belongs to: the two `earn` fields follow
  // earning, the other two redemption. With both switches off nothing is needed.
  const needed = RATIO.filter(name => (name.startsWith('earn') ? rules.earning_enabled : rules.redemption_enabled));
  // Written as "not above 0" so that a text that gives NaN is caught along with 0.
  const field = needed.find(name => !(rules[name] > 0));
  return field && { field, message: tr('Fill in this field.') };
}

/** Without a share of the bill, points would pay nothing. */
function noShare(form: HTMLFormElement) {
  const { redemption_enabled, max_redemption_percent } = rulesIn(form);
  if (!redemption_enabled || max_redemption_percent > 0) return undefined;
  return { field: 'max_redemption_percent', message: tr('How much of a bill may points pay? 100 is all of it.') };
}

/**
 * Holds whether redemption is on or off: 100 passes and 100.5 is refused. A share that isn't a
 * number fails the comparison too, and gets the same message.
 */
function overFull(form: HTMLFormElement) {
  if (rulesIn(form).max_redemption_percent <= 100) return undefined;
  return { field: 'max_redemption_percent', message: tr('Enter {x} or less.').replace('{x}', '100') };
}
