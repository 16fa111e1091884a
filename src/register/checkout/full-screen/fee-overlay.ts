/*
 * Lets fees be waived, restored or added on a draft of the bill, and prices the draft after each
 * change. A `FeeChoice` holds that draft: events alter it, then `show` computes a preview and
 * writes the total, the applied list and the checkboxes from it. The fee being typed isn't part of
 * the draft; `draftFee` reads it from the form for the preview and again on submit. Nothing is
 * sent before `confirm` passes the whole selection to `save`.
 */
import { amountField } from '../../../shared/checkout/amount-field';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { CheckoutOptions, CustomFee, Fee, Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { statesRate } from './bill-summary';
import type { CheckoutReferenceContext } from './checkout-context';
import { readCheckoutOptions } from './checkout-options';
import { type FeePreview, feePreview } from './fee-preview';
import { isInRange, type NumberEntry, wireNumber } from './number-entry';
import { error, type OverlayHandle, overlay, save } from './overlay';

/** The fees of one bill while they are chosen. */
interface FeeChoice {
  readonly context: CheckoutReferenceContext;
  /**
   * Its `preview` is what `feePreview` calculates with; without one the total stays that of the
   * order.
   */
  readonly options: CheckoutOptions;
  /**
   * The fees that get a checkbox, and so the ones that can be waived here.
   */
  readonly offered: readonly Fee[];
  /** Waived before. */
  readonly excluded: readonly number[];
  /** Charged without a choice. */
  readonly standing: readonly number[];
  /**
   * Ids of offered fees that are still charged. Changed in place, and the source from which the
   * checkboxes are redrawn.
   */
  readonly enabled: Set<number>;
  /**
   * Replaced by a new array on removal. The fee being typed joins it only in the request.
   */
  customFees: CustomFee[];
}

/** Lets the cashier waive the bill's taxes and fees, and add fees of their own. */
export async function fees(context: CheckoutReferenceContext): Promise<OverlayHandle | undefined> {
  const options = await readCheckoutOptions(context);
  // The cashier has been told the reason by now, or has left, so nothing more is said.
  if (!options) return undefined;
  const choice = choiceOf(context, options);
  const handle = overlay(context, {
    title: 'Extra Fee',
    kind: 'fees',
    left: html`<div data-applied></div>`,
    body: body(choice),
  });
  const { root, form } = handle;
  // May name `number` ahead of its declaration because it reads it only when it runs, which must
  // be after `wireNumber` has returned.
  const refresh = () => show(handle, choice, draftFee(form, number));
  const number = wireNumber(form, refresh);
  // Has to precede the first refresh, since `draftFee` takes a visible custom panel to mean that a
  // fee is being typed.
  showTab(form, 'preset');
  refresh();

  // The applied list is drawn anew on every refresh. Listening on the root keeps its new buttons
  // working without wiring them again.
  root.addEventListener('click', event => {
    const { tab, waive, removeCustom } = (event.target as Element).closest('button')?.dataset ?? {};
    if (tab) showTab(form, tab);
    if (waive) choice.enabled.delete(Number(waive));
    if (removeCustom) choice.customFees = choice.customFees.filter(({ key }) => key !== removeCustom);
    if (tab || waive || removeCustom) refresh();
  });
  // A later event would find the box as it was drawn by this one.
  form.addEventListener('input', event => {
    // Typing a name for the custom fee arrives here too, and merely refreshes the preview.
    const box = event.target as HTMLInputElement;
    if (box.matches('[data-fee]')) choice.enabled[box.checked ? 'add' : 'delete'](Number(box.value));
    refresh();
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    confirm(handle, choice, number);
  });
  return handle;
}

/**
 * Prefers the adjustments that came with the options over those on the order. Ids are made numbers
 * so that the lists and sets compare alike. With fees 1 and 2 offered and 8 excluded, 1 and 2
 * start enabled and 8 is remembered for `confirm`.
 */
function choiceOf(context: CheckoutReferenceContext, options: CheckoutOptions): FeeChoice {
  const { excluded_fee_ids = [], custom_fees = [] } = options.adjustments ?? context.order.checkout_adjustments ?? {};
  const offered = options.fees ?? [];
  const excluded = excluded_fee_ids.map(Number);
  const ids = offered.map(({ id }) => Number(id));
  const enabled = ids.filter(id => !excluded.includes(id));
  // A charge without an id becomes 0 here. That doesn't decide whether it is priced, as
  // `feePreview` judges charges with a null id by their type.
  const charged = (options.preview?.fees ?? []).map(({ id }) => Number(id));
  return {
    context,
    options,
    offered,
    excluded,
    standing: charged.filter(id => !ids.includes(id) && !excluded.includes(id)),
    enabled: new Set(enabled),
    customFees: [...custom_fees.map(fee => ({ ...fee })), ...olderFee(context.order)],
  };
}

/** Bills once had one extra fee without a name. */
function olderFee({ manual_fee_total: value = 0 }: Order): CustomFee[] {
  // It gets a fixed key, so it can be removed like any custom fee, and it is sent among them when
  // the selection is saved.
  return value > 0 ? [{ key: 'legacy_manual_fee', name: 'Additional fee', calculation: 'fixed', value }] : [];
}

/**
 * Drawn once with every box unticked and the order's own total; the first `show` brings both in
 * line with the choice.
 */
function body({ context, offered }: FeeChoice): Markup {
  const { tr, idr, order } = context;
  const box = (fee: Fee) =>
    html`<label class="choice"><input type="checkbox" data-fee value="${fee.id}"><span>${tr(fee.name)} ${rateOf(fee, context)}</span></label>`;
  const group = (title: string, fees: Fee[]) => html`<fieldset><legend>${tr(title)}</legend>
    ${raw(fees.length ? fees.map(box) : html`<p class="quiet">${tr('No preset fees available.')}</p>`)}</fieldset>`;
  return html`<p class="panel-total"><span>${tr('Total')}</span><strong data-total>${idr(order.grand_total)}</strong></p>
    <div class="tabs" role="group">
      <button type="button" data-tab="preset">${tr('Preset Plan')}</button><button type="button" data-tab="custom">${tr('Customize')}</button>
    </div>
    <div data-panel="preset">${raw(
      group(
        'Extra Fee',
        offered.filter(fee => !isTax(fee)),
      ),
    )}${raw(group('Tax', offered.filter(isTax)))}</div>
    <div data-panel="custom">
      <label class="labelled-field"><span>${tr('Name')}</span><span class="field"><input name="name" maxlength="80" value="${tr('Extra Fee')}"></span></label>
      ${raw(amountField(tr, { value: 0, label: 'Extra Fee' }))}
    </div>`;
}

function isTax({ fee_type }: Fee): boolean {
  return fee_type === 'tax';
}

/**
 * A fixed 1000 reads "(1000 Rp)" with plain number formatting. A percentage is left out when the
 * name already states it: "PB1 10%" gets nothing, while "Fee 1" at 5 gets "(5%)".
 */
function rateOf(
  { name, calculation, value }: Pick<Fee, 'name' | 'calculation' | 'value'>,
  { number = String }: CheckoutReferenceContext,
): string {
  if (calculation !== 'percentage') return `(${number(value)} Rp)`;
  return statesRate(name, value) ? '' : `(${number(value)}%)`;
}

/** The keys belong to the fee of one's own. */
function showTab(form: Element, name: string): void {
  for (const tab of form.querySelectorAll<HTMLElement>('[data-tab]'))
    tab.classList.toggle('active', tab.dataset['tab'] === name);
  for (const panel of form.querySelectorAll<HTMLElement>('[data-panel]'))
    panel.hidden = panel.dataset['panel'] !== name;
  form.querySelector<HTMLElement>('[data-adjust-keypad]')!.hidden = name !== 'custom';
}

/** The fee that is being typed, if there is one. */
function draftFee(form: Element, { mode, value }: NumberEntry): Omit<CustomFee, 'key'> | undefined {
  // Going back to the preset tab sets the typed fee aside, both in the preview and on submit. A
  // value of 0 counts as nothing typed.
  if (form.querySelector<HTMLElement>('[data-panel="custom"]')!.hidden || !(value > 0)) return undefined;
  const name = form.querySelector<HTMLInputElement>('[name="name"]')!.value.trim();
  return { name, calculation: mode, value };
}

function show({ root }: OverlayHandle, choice: FeeChoice, draft: Omit<CustomFee, 'key'> | undefined): void {
  const { context, options, enabled, standing, customFees } = choice;
  // A fee still without a name is priced under a stand-by name, so the total follows the keys at
  // once; `confirm` insists on a real one.
  const joined = draft ? [...customFees, { ...draft, name: draft.name || 'Extra Fee' }] : customFees;
  // Standing fees have no checkbox, so they are added here. Left out, they would drop from the
  // total although they are still charged.
  const preview = feePreview(context.order, options, new Set([...enabled, ...standing]), joined);
  root.querySelector('[data-total]')!.textContent = preview.total === null ? '—' : context.idr(preview.total);
  draw(root.querySelector('[data-applied]')!, appliedFees(choice, preview));
  for (const box of root.querySelectorAll<HTMLInputElement>('[data-fee]')) box.checked = enabled.has(Number(box.value));
}

function appliedFees({ context, offered, enabled, customFees }: FeeChoice, { total, charges }: FeePreview): Markup {
  const { tr, idr } = context;
  const row = (fee: Pick<Fee, 'name' | 'calculation' | 'value'>, amount: number | undefined, action: Markup) =>
    html`<li><span>${tr(fee.name)} ${rateOf(fee, context)}</span><strong>${total === null ? '—' : idr(amount)}</strong>
      <button type="button" class="remove" data-no-translate${raw(action)}>×</button></li>`;
  const charged = offered.filter(({ id }) => enabled.has(Number(id)));
  const offeredRow = (fee: Fee) => {
    // The null check comes first because charges without an id belong to custom fees or the table.
    // A fee that the preview didn't charge has no amount.
    const amount = charges.find(({ fee_id }) => fee_id !== null && sameId(fee_id, fee.id))?.amount;
    return row(fee, amount, html` data-waive="${fee.id}" aria-label="${tr('Waive')} ${tr(fee.name)}"`);
  };
  const own = customFees.map(fee => {
    // Custom fees are calculated without an id, so the name is what links one to its charge.
    const amount = charges.find(({ fee_id, fee_name }) => !fee_id && fee_name === fee.name)?.amount;
    return row(fee, amount, html` data-remove-custom="${fee.key}" aria-label="${tr('Remove')} ${tr(fee.name)}"`);
  });
  const group = (title: string, rows: Markup[], none: string) =>
    html`<h3>${tr(title)}</h3><ul class="applied">${raw(rows.length ? rows : html`<li class="quiet">${tr(none)}</li>`)}</ul>`;
  const extras = [...charged.filter(fee => !isTax(fee)).map(offeredRow), ...own];
  return html`${raw(group('Extra Fee', extras, 'No extra fee have been added to the order'))}
    ${raw(group('Tax', charged.filter(isTax).map(offeredRow), 'No taxes added to this order.'))}`;
}

/**
 * A typed fee needs a name and a number in range, so 120% is refused and the overlay stays open.
 * With no number typed, the selection is sent without a new fee.
 */
function confirm(handle: OverlayHandle, choice: FeeChoice, number: NumberEntry): void {
  const { context, offered, excluded, enabled, customFees } = choice;
  const draft = draftFee(handle.form, number);
  if (draft && !(draft.name && isInRange(number))) {
    error(handle.form, context.tr('Enter valid custom fees.'));
    return;
  }
  // The time and the count of custom fees make up the key: with none left it ends in `_0`.
  const added = draft ? [{ key: `custom_${Date.now()}_${customFees.length}`, ...draft }] : [];
  // Earlier exclusions are kept even for fees that aren't offered now. With 8 excluded before, 1
  // and 2 offered and only 2 enabled, the candidates are 8, 1 and 2, and 8 and 1 are sent.
  // Standing fees are in neither list, so they aren't waived by accident.
  const waived = new Set([...excluded, ...offered.map(({ id }) => Number(id))]);
  void save(context, handle, {
    action: 'fee_selection',
    excluded_fee_ids: [...waived].filter(id => !enabled.has(id)),
    custom_fees: [...customFees, ...added],
  });
}
