/*
 * Draws the fee choices of the catalog's item and combo forms, and keeps a preview of what they
 * add to the price. The server of facts is the form itself: the fees and rules are written into a
 * hidden field as JSON, and the preview reads them back along with the ticked boxes and the price
 * fields. The arithmetic and part of the wording come from a global fee editor, which may be
 * absent. The markup has to be in the form before the listeners are bound, and the first preview
 * is drawn at binding.
 */
import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import { typesWithFee } from '../../shared/prices/charges/charge-fees';
import type { SalesRules, SalesType } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { amountIn, fieldIn, MOST_MONEY } from '../../shared/screen/fields';
import { language, tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import type { Fee } from './catalog-records';
import { itemText } from './item-text';

type Kind = 'item' | 'combo';

/** What the preview counts with. Fees that are made while the form is open join it. */
export interface FeeConfiguration {
  /**
   * Copied into the hidden field whole, not only the chosen ones, because the preview also needs
   * the fees of every bill.
   */
  fees: Fee[];
  rules: SalesRules;
  /** Charged by a sales type alone. */
  excludedIds: number[];
  kind: Kind;
}

/** The outlet's fees, with those that are chosen and what else decides about them. */
export interface OfferedFees {
  fees: readonly Fee[];
  /**
   * Those already tied to this item or combo. They decide which boxes start ticked.
   */
  linkedFees: readonly Fee[];
  rules: SalesRules;
  salesTypes: readonly SalesType[];
}

/** The fees that a combo is charged with, beside those of every bill. */
export function comboFeeSection(offered: OfferedFees): Markup {
  const { fees } = offered;
  const copy = feeWords();
  const configuration = configurationFor('combo', offered);
  // Extra fees are offered even when they are switched off for every bill. A tax is offered only
  // when it is not global and is enabled, so a global tax never gets a box here.
  const choices = fees.filter(fee => fee.fee_type !== 'tax' || (isOwnTax(fee) && !!fee.enabled));
  // Being tied to a sales type wins over the switch: a fee that is enabled and also excluded is
  // described by its channel, not as part of every bill.
  const scopeOf = (fee: Fee) =>
    configuration.excludedIds.includes(Number(fee.id)) ? copy['channel'] : copy[fee.enabled ? 'globalOn' : 'globalOff'];
  const choice = (fee: Fee) => {
    // A tax has no scope, so its third entry is false and is filtered out before joining. An own
    // tax of 10 percent reads 'Item-specific tax · 10%'. Words that the editor did not supply drop
    // out the same way.
    const about = [
      fee.fee_type === 'tax' ? tr('Item-specific tax') : copy['additional'],
      feeRate(fee),
      fee.fee_type !== 'tax' && scopeOf(fee),
    ];
    return html`<label class="tick-line">
      ${raw(feeBox(fee, offered))}
      <span data-no-translate>${fee.name} <small>${about.filter(Boolean).join(' · ')}</small></span>
    </label>`;
  };
  return html`<details class="form-more catalog-fee-section" data-fee-kind="combo" open>
    <summary>${tr('Taxes & extra fees')}</summary>
    <p class="quiet" data-no-translate>${copy['additive']}</p>
    ${raw(configurationField(configuration))}
    <div class="switch-line">
      <p class="quiet">${tr('Percentage fees follow the combo general or member price. Fixed fees apply to every sold combo unit.')}</p>
      <button type="button" class="button" data-manage-fees>+ ${tr('Manage fee settings')}</button>
    </div>
    ${raw(globalFees(configuration))}
    <div class="catalog-fee-choices">${raw(
      choices.length ? choices.map(choice) : html`<p class="quiet">${tr('No extra fee selected')}</p>`,
    )}</div>
    ${raw(feePreview())}
  </details>`;
}

/** The fees that an item is charged with. They are shown as chips, which the drawer draws from the boxes. */
export function itemFeeRow(offered: OfferedFees): Markup {
  const { fees, linkedFees } = offered;
  const title = itemText('Extra Fee');
  // The boxes sit in a hidden block and still hold the choice. Own taxes that are linked become
  // hidden inputs, not boxes, so that reading the chosen ids returns them too and saving does not
  // lose them.
  return html`<section class="form-row"><h3>${title}</h3>
    <button type="button" class="button icon-only plain" data-add-fee aria-label="${itemText('Add')} ${title}">+</button>
    <div class="chips" data-fee-chips></div>
    <div class="catalog-fee-section" hidden>
      ${raw(configurationField(configurationFor('item', offered)))}
      ${raw(linkedFees.filter(isOwnTax).map(({ id }) => html`<input type="hidden" class="catalog-fee-tax" value="${id}">`))}
      ${raw(fees.filter(({ fee_type }) => fee_type !== 'tax').map(fee => feeBox(fee, offered)))}
    </div>
  </section>`;
}

/** What the chosen fees add, for those who want to know. */
export function itemFeeNotes(offered: OfferedFees): Markup {
  const { additive } = feeWords();
  // This has no configuration of its own, and the preview looks through the whole form for one. It
  // must therefore stand in the same form as the row with the boxes.
  return html`<section><h3>${itemText('Extra Fee')}</h3>${raw(additive && html`<p class="quiet" data-no-translate>${additive}</p>`)}
    ${raw(globalFees(configurationFor('item', offered)))}
    ${raw(feePreview())}
  </section>`;
}

function feeWords(): Readonly<Record<string, string>> {
  // Without the editor this is an empty object, so looking up a word gives undefined and does not
  // throw.
  return globalThis.NalvoFeeEditor?.copy(language()) ?? {};
}

function configurationFor(kind: Kind, { fees, rules, salesTypes }: OfferedFees): FeeConfiguration {
  // A fee that at least one sales type charges is excluded, as it does not apply to every bill.
  // Ids are made numbers here, and each check against this list converts its id as well.
  const excludedIds = fees.filter(fee => typesWithFee(salesTypes, fee).length).map(({ id }) => Number(id));
  return { fees: [...fees], rules, excludedIds, kind };
}

function configurationField(configuration: FeeConfiguration): Markup {
  // The JSON is given as a plain value and not through raw, because its double quotes would
  // otherwise end the attribute.
  return html`<input type="hidden" class="catalog-fee-configuration" value="${JSON.stringify(configuration)}">`;
}

function isOwnTax({ fee_type, is_global }: Fee): boolean {
  return fee_type === 'tax' && !is_global;
}

function isLinked({ id }: Fee, linked: readonly Fee[]): boolean {
  return linked.some(fee => sameId(fee.id, id));
}

function feeBox(fee: Fee, { linkedFees }: Pick<OfferedFees, 'linkedFees'>): Markup {
  return html`<input type="checkbox" class="tick-box catalog-fee-check" value="${fee.id}"${isLinked(fee, linkedFees) && ' checked'}>`;
}

/** What every bill is charged with anyway. */
function globalFees({ fees, rules, excludedIds }: FeeConfiguration): Markup | false {
  // A fee counts here only if it is enabled, its kind is not switched off in the rules, no sales
  // type charges it, and it is not a tax of single items. Taxes and extra fees have separate
  // switches, so turning one off leaves the other listed.
  const global = fees.filter(
    fee =>
      !!fee.enabled &&
      !isOff(fee.fee_type === 'tax' ? rules.tax_enabled : rules.extra_fee_enabled) &&
      !excludedIds.includes(Number(fee.id)) &&
      !isOwnTax(fee),
  );
  const names = global.map(fee => `${fee.name} (${feeRate(fee)})`).join(', ');
  // With no such fee the result is false, and not a paragraph with an empty list.
  return (
    global.length > 0 &&
    html`<p class="catalog-fee-global quiet" data-no-translate>${feeWords()['globalOn']}: ${names}</p>`
  );
}

function feePreview(): Markup {
  const copy = feeWords();
  return html`<div class="catalog-fee-preview form-panel" data-no-translate aria-live="polite">
    <strong>${copy['preview']}</strong>
    <dl>
      <div><dt>${copy['generalPreview']}</dt><dd data-fee-general></dd></div>
      <div><dt>${copy['memberPreview']}</dt><dd data-fee-member></dd></div>
    </dl>
    <small data-fee-added>${copy['none']}</small>
  </div>`;
}

function feeRate({ calculation, value }: Fee): string {
  // Any calculation other than 'percentage' is shown as an amount of money.
  return calculation === 'percentage' ? `${number(value)}%` : idr(value);
}

/** The ids of the chosen fees, and of taxes that the form keeps without showing them. */
export function chosenFeeIds(form: ParentNode): number[] {
  const chosen = form.querySelectorAll<HTMLInputElement>('.catalog-fee-check:checked, .catalog-fee-tax');
  return [...chosen].map(({ value }) => Number(value));
}

/** Keeps the preview in step with the form. */
export function bindCatalogFeeSection(form: HTMLFormElement): void {
  // A form without the section gets no listeners. Each call on a form that has it adds a further
  // set, so it should be called once.
  const section = form.querySelector<HTMLElement>('.catalog-fee-section');
  if (!section) return;
  const update = () => updateCatalogFeePreview(form);
  // Ticking a box from code fires no change event in the browser. Code that does so has to
  // dispatch one that bubbles, or the preview stays as it was.
  section.addEventListener('change', update);
  // Prices are followed at every keystroke through input, while the tax tick further down is
  // followed through change.
  form.addEventListener('input', ({ target }) => {
    if (['sell_price', 'member_price'].includes((target as HTMLInputElement).name)) update();
  });
  form.addEventListener('change', ({ target }) => {
    if ((target as HTMLInputElement).name === '_item_taxed') update();
  });
  update();
}

/** What one unit costs with its fees and those of every bill. */
function updateCatalogFeePreview(form: HTMLFormElement): void {
  const editor = globalThis.NalvoFeeEditor;
  const preview = form.querySelector('.catalog-fee-preview');
  // A preview without an editor is left untouched. Once both are there, the hidden configuration
  // is required, and reading it throws if it is missing.
  if (!editor || !preview) return;
  // Read afresh on each update, so that a fee added to the field in the meantime is counted.
  const { kind, ...configuration } = feeConfigurationOf(form);
  const copy = editor.copy(language());
  // A combo always counts as taxable. An item does so only while its tick is set, and a missing
  // tick field means it is not.
  const taxable = kind === 'combo' || !!fieldIn(form, '_item_taxed')?.checked;
  const selectedIds = chosenFeeIds(form);
  const addedTo = (price: number): number => {
    const charges = editor.preview({ ...configuration, kind, selectedIds, price, taxable });
    return charges.feeTotal + charges.taxAddedTotal + charges.tipTotal;
  };
  // An unusable general price counts as 0, and an unusable member price falls back to the general
  // one. With 20000 and no member price, and charges of 1000 from the editor, both lines show
  // 21000 and the note lists 1000 twice.
  const general = priceOf(form, 'sell_price') ?? 0;
  const member = priceOf(form, 'member_price') ?? general;
  const added = [addedTo(general), addedTo(member)] as const;
  preview.querySelector('[data-fee-general]')!.textContent = idr(general + added[0]);
  preview.querySelector('[data-fee-member]')!.textContent = idr(member + added[1]);
  preview.querySelector('[data-fee-added]')!.textContent = added.some(Boolean)
    ? `${copy['adds']}: ${added.map(idr).join(' · ')}`
    : copy['none']!;
}

function feeConfigurationOf(form: ParentNode): FeeConfiguration {
  return JSON.parse(form.querySelector<HTMLInputElement>('.catalog-fee-configuration')!.value);
}

function priceOf(form: HTMLFormElement, name: string): number | null {
  // An empty amount becomes NaN, which fails the comparison below and so ends as null. An amount
  // beyond the limit, in either direction, ends as null too.
  const amount = Number(amountIn(fieldIn(form, name)) || Number.NaN);
  return Math.abs(amount) <= MOST_MONEY ? amount : null;
}
