import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import { groupedItemVariants } from '../../shared/prices/variant-groups';
import { setsPrice } from '../../shared/prices/variant-pricing';
import { decimalField, moneyField, textField } from '../../shared/screen/fields';
import { currentStore } from '../../shell/current-outlet';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { isLegacyDefault, type Option, type Variant } from './catalog-records';

/** An option, or what a new one begins with. */
export type OptionDraft = Partial<Option> & { _key?: string };

/** One outlet keeps its default options: its accounts rest on them. */
const KEEPS_DEFAULT = { store: 25, company: 20 };

/** Everything that an item's sizes and choices are kept in. */
export function variantsSection(options: readonly Option[], variants: readonly Variant[]): Markup {
  return html`<details class="form-more catalog-variants" open>
    <summary>${tr('Variants')}</summary>
    <p class="quiet">${tr('Grouped or standalone choices, with final prices or no price change.')}</p>
    <p class="quiet">${tr('General and member prices are final item prices, not additions. Leave both blank for no price change. A blank member price uses the variant general price.')}</p>
    <p class="quiet catalog-price-hint" hidden>${tr('Item prices are set by the priced variants below.')}</p>
    ${raw(
      options.length > 0 &&
        html`<section class="catalog-options">
          <h3>${tr('Existing price variants')}</h3>
          <p class="quiet">${tr('Existing option stock and barcode links are retained.')}</p>
          <div class="catalog-option-list">${raw(options.map(catalogOptionRow))}</div>
        </section>`,
    )}
    <div class="catalog-variant-list">${raw(groupedItemVariants(variants).map(catalogVariantGroup))}</div>
    <button type="button" class="button add" data-add-variant-group>+ ${tr('Add variants / group')}</button>
  </details>`;
}

export function catalogOptionRow(option: OptionDraft, index = 0): Markup {
  const isDefault = isLegacyDefault(option.name);
  const store = currentStore();
  const stays =
    isDefault && !!option.id && store?.id === KEEPS_DEFAULT.store && store.company_id === KEEPS_DEFAULT.company;
  const key = option._key ?? (option.id ? `option-${option.id}` : `option-new-${Date.now()}-${index}`);
  return html`<div class="catalog-option-row" data-option-id="${option.id}" data-row-key="${key}"${isDefault && ' data-legacy-default'}>
    ${raw(
      textField({
        ...unnamed('catalog-option-name', tr('Option')),
        value: isDefault ? 'Default' : option.name,
        placeholder: tr('Example: Chocolate Milkshake'),
      }),
    )}
    ${raw(moneyField({ ...unnamed('catalog-option-general', tr('General price')), value: option.general_price }))}
    ${raw(moneyField({ ...unnamed('catalog-option-member', tr('Member price')), value: option.member_price }))}
    ${raw(moneyField({ ...unnamed('catalog-option-cost', tr('Cost price')), value: option.cost_price }))}
    ${raw(!stays && removeButton('data-remove-option', tr('Remove option')))}
    <div class="catalog-row-more">
      ${raw(tickLine('catalog-option-stock', tr("Track this option's stock"), !!option.stock_tracking_enabled))}
      ${raw(
        decimalField({
          ...unnamed('catalog-option-threshold', tr('Low-stock threshold')),
          value: option.low_stock_threshold ?? 0,
          min: 0,
        }),
      )}
      ${raw(textField({ ...unnamed('catalog-option-sku', tr('SKU')), value: option.sku, placeholder: tr('Optional') }))}
      <div class="labelled-field"><span>${tr('Minimum order')}</span>${raw(
        minimumStepper(option.min_order, html`class="catalog-option-minimum"`, {
          less: tr('Decrease option minimum order'),
          value: tr('Option minimum order'),
          more: tr('Increase option minimum order'),
        }),
      )}</div>
      ${raw(tickLine('catalog-option-sale', tr('For sale'), !isOff(option.is_for_sale)))}
    </div>
  </div>`;
}

/** A smallest quantity between − and +, which the form makes work. */
export function minimumStepper(
  minimum: number | undefined,
  control: Markup,
  labels: { less: string; value: string; more: string },
): Markup {
  return html`<span class="stepper" data-minimum><button type="button" data-step="-1" aria-label="${labels.less}">−</button><input type="number" inputmode="numeric" min="1" step="1" value="${Math.max(1, Math.floor(Number(minimum ?? 1)) || 1)}" aria-label="${labels.value}" ${raw(control)}><button type="button" data-step="1" aria-label="${labels.more}">+</button></span>`;
}

export interface VariantGroupDraft {
  name?: string;
  selection_type?: 'single' | 'multiple';
  is_required?: boolean | 0 | 1;
  values?: readonly Partial<Variant>[];
}

export function catalogVariantGroup(group: VariantGroupDraft): Markup {
  const values = group.values?.length ? group.values : [{ name: '', price_delta: 0, is_for_sale: true }];
  return html`<section class="catalog-variant-group">
    <header>
      ${raw(
        textField({
          ...unnamed('catalog-group-name', tr('Variant group (optional)')),
          value: group.name,
          placeholder: tr('Optional — leave blank for no group'),
        }),
      )}
      <label class="labelled-field"><span>${tr('Customer can choose')}</span><span class="field"><select class="catalog-group-selection">
        <option value="single">${tr('One value')}</option>
        <option value="multiple"${group.selection_type === 'multiple' && ' selected'}>${tr('Multiple values')}</option>
      </select></span></label>
      ${raw(tickLine('catalog-group-required', tr('Required'), !!group.is_required))}
      ${raw(removeButton('data-remove-variant-group', tr('Remove variant group')))}
    </header>
    <div class="catalog-variant-values">${raw(values.map(catalogVariantValueRow))}</div>
    <button type="button" class="button add" data-add-variant-value>+ ${tr('Add value')}</button>
  </section>`;
}

const LANGUAGES = [
  ['id', 'Indonesian name'],
  ['zh', 'Mandarin name'],
  ['ko', 'Korean name'],
  ['ja', 'Japanese name'],
] as const;

export function catalogVariantValueRow(variant: Partial<Variant>): Markup {
  const shared = variant.shared_variant_id;
  const readOnly = html`${!!shared && 'readonly'}`;
  const delta = Number(variant.price_delta ?? 0);
  return html`<div class="catalog-variant-value-row" data-variant-id="${variant.id}" data-shared-variant-id="${shared}" data-price-delta="${delta}">
    ${raw(
      textField({
        ...unnamed('catalog-variant-name', tr('Value'), readOnly),
        value: variant.name,
        placeholder: tr('Example: Less Sugar'),
      }),
    )}
    ${raw(
      moneyField({
        ...unnamed('catalog-variant-general', tr('General price')),
        value: variant.general_price,
        placeholder: tr('No price change'),
      }),
    )}
    ${raw(
      moneyField({
        ...unnamed('catalog-variant-member', tr('Member price')),
        value: variant.member_price,
        placeholder: tr('Same as general'),
      }),
    )}
    ${raw(moneyField({ ...unnamed('catalog-variant-cost', tr('Cost price')), value: variant.cost_price }))}
    ${raw(removeButton('data-remove-variant', tr('Remove variant value')))}
    <div class="catalog-row-more">
      ${raw(textField({ ...unnamed('catalog-variant-sku', tr('SKU')), value: variant.sku, placeholder: tr('Optional') }))}
      ${raw(tickLine('catalog-variant-sale', tr('For sale'), !isOff(variant.is_for_sale)))}
      ${raw(
        delta !== 0 &&
          !setsPrice(variant) &&
          html`<p class="quiet">${tr('Existing price adjustment')}: ${idr(delta)}. ${tr('Enter a general price to replace it with a final price.')}</p>`,
      )}
      <details class="form-more">
        <summary>${tr('Names in other languages')}</summary>
        <div class="form">${raw(
          LANGUAGES.map(([code, label]) =>
            textField({
              ...unnamed(`catalog-variant-name-${code}`, tr(label), html`maxlength="120" ${raw(readOnly)}`),
              value: variant[`name_${code}`],
            }),
          ),
        )}</div>
      </details>
      ${raw(
        !!shared &&
          html`<p class="quiet">${tr('Shared variant: edit names and selection rules in Library > Variants. Prices apply only to this item.')}</p>`,
      )}
    </div>
  </div>`;
}

/** A control without a name is no part of the item's own record. */
function unnamed(className: string, label: string, more?: Markup): { name: string; label: string; more: Markup } {
  return { name: '', label, more: html`class="${className}" ${raw(more)}` };
}

export function tickLine(className: string, label: string, on: boolean): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box ${className}"${on && ' checked'}><span>${label}</span></label>`;
}

function removeButton(action: string, label: string): Markup {
  return html`<button type="button" class="catalog-row-remove" ${action} aria-label="${label}">×</button>`;
}
