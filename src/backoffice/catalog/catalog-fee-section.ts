import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import type { SalesRules, SalesType } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { amountIn, fieldIn, MOST_MONEY } from '../../shared/screen/fields';
import { language, tr } from '../../shell/texts/language';
import { idr, number } from '../../shell/texts/money-text';
import type { Fee } from './catalog-records';

type Kind = 'item' | 'combo';

/** What the preview counts with. Fees that are made while the form is open join it. */
export interface FeeConfiguration {
  fees: Fee[];
  rules: SalesRules;
  /** Charged by a sales type alone. */
  excludedIds: number[];
  kind: Kind;
}

interface FeeSection {
  kind?: Kind;
  rules?: SalesRules;
  salesTypes?: readonly SalesType[];
}

/** The fees that an item or a combo is charged with, beside those of every bill. */
export function catalogFeeSection(
  fees: readonly Fee[],
  linkedIds: readonly number[],
  { kind = 'item', rules = {}, salesTypes = [] }: FeeSection = {},
): Markup {
  const copy = globalThis.NalvoFeeEditor?.copy(language()) ?? ({} as Readonly<Record<string, string>>);
  const excludedIds = [...new Set(salesTypes.flatMap(({ fee_ids = [] }) => fee_ids.map(Number)))];
  const isGlobal = (fee: Fee) =>
    !!fee.enabled &&
    !isOff(fee.fee_type === 'tax' ? rules.tax_enabled : rules.extra_fee_enabled) &&
    !excludedIds.includes(Number(fee.id)) &&
    (fee.fee_type !== 'tax' || !!fee.is_global);
  const ownTax = (fee: Fee) => fee.fee_type === 'tax' && !fee.is_global;
  const isLinked = (fee: Fee) => linkedIds.some(id => sameId(id, fee.id));
  const offered = fees.filter(fee => fee.fee_type !== 'tax' || (kind === 'combo' && ownTax(fee) && !!fee.enabled));
  const global = fees.filter(isGlobal);
  const configuration: FeeConfiguration = { fees: [...fees], rules, excludedIds, kind };
  const scopeOf = (fee: Fee) =>
    excludedIds.includes(Number(fee.id)) ? copy['channel'] : copy[fee.enabled ? 'globalOn' : 'globalOff'];

  return html`<details class="form-more catalog-fee-section" data-fee-kind="${kind}" open>
    <summary>${tr(kind === 'combo' ? 'Taxes & extra fees' : 'Extra fees')}</summary>
    <p class="quiet" data-no-translate>${copy['additive']}</p>
    <input type="hidden" class="catalog-fee-configuration" value="${JSON.stringify(configuration)}">
    ${raw(
      kind === 'item' &&
        fees
          .filter(fee => ownTax(fee) && isLinked(fee))
          .map(({ id }) => html`<input type="hidden" class="catalog-fee-tax" value="${id}">`),
    )}
    <div class="switch-line">
      <p class="quiet">${tr(
        kind === 'combo'
          ? 'Percentage fees follow the combo general or member price. Fixed fees apply to every sold combo unit.'
          : 'Assign extra fees to this item. Tax is controlled by the Taxed switch.',
      )}</p>
      <button type="button" class="button" data-manage-fees>+ ${tr('Manage fee settings')}</button>
    </div>
    ${raw(
      global.length > 0 &&
        html`<p class="catalog-fee-global quiet" data-no-translate>${copy['globalOn']}: ${global.map(fee => `${fee.name} (${feeRate(fee)})`).join(', ')}</p>`,
    )}
    <div class="catalog-fee-choices">${raw(
      offered.length
        ? offered.map(fee =>
            feeChoice(fee, isLinked(fee), [
              fee.fee_type === 'tax' ? tr('Item-specific tax') : copy['additional'],
              feeRate(fee),
              fee.fee_type !== 'tax' && scopeOf(fee),
            ]),
          )
        : html`<p class="quiet">${tr('No extra fee selected')}</p>`,
    )}</div>
    <div class="catalog-fee-preview form-panel" data-no-translate aria-live="polite">
      <strong>${copy['preview']}</strong>
      <dl>
        <div><dt>${copy['generalPreview']}</dt><dd data-fee-general></dd></div>
        <div><dt>${copy['memberPreview']}</dt><dd data-fee-member></dd></div>
      </dl>
      <small data-fee-added>${copy['none']}</small>
    </div>
  </details>`;
}

function feeChoice(fee: Fee, isLinked: boolean, about: (string | undefined | false)[]): Markup {
  return html`<label class="tick-line">
    <input type="checkbox" class="tick-box catalog-fee-check" value="${fee.id}"${isLinked && ' checked'}>
    <span data-no-translate>${fee.name} <small>${about.filter(Boolean).join(' · ')}</small></span>
  </label>`;
}

function feeRate({ calculation, value }: Fee): string {
  return calculation === 'percentage' ? `${number(value)}%` : idr(value);
}

/** The ids of the chosen fees, and of taxes that the form keeps without showing them. */
export function chosenFeeIds(form: ParentNode): number[] {
  const chosen = form.querySelectorAll<HTMLInputElement>('.catalog-fee-tax, .catalog-fee-check:checked');
  return [...chosen].map(({ value }) => Number(value));
}

/** Keeps the preview in step with the form. */
export function bindCatalogFeeSection(form: HTMLFormElement): void {
  const section = form.querySelector<HTMLElement>('.catalog-fee-section');
  if (!section) return;
  const update = () => updateCatalogFeePreview(form);
  section.addEventListener('change', update);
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
  if (!editor || !preview) return;
  const { kind, ...configuration } = feeConfigurationOf(form);
  const copy = editor.copy(language());
  const taxable = kind === 'combo' || !!fieldIn(form, '_item_taxed')?.checked;
  const selectedIds = chosenFeeIds(form);
  const addedTo = (price: number): number => {
    const charges = editor.preview({ ...configuration, kind, selectedIds, price, taxable });
    return charges.feeTotal + charges.taxAddedTotal + charges.tipTotal;
  };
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
  const amount = Number(amountIn(fieldIn(form, name)) || Number.NaN);
  return Math.abs(amount) <= MOST_MONEY ? amount : null;
}
