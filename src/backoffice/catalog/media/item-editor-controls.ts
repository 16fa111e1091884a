import { menuAccessOf } from '../../../shared/catalog/menu-access';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Flag, Item, MenuAccess } from '../../../shared/records';
import { fieldIn, switchField, textCell } from '../../../shared/screen/fields';
import { controlWords, pictureWords } from './item-media-texts';

/** An item as its form begins; a new one has no id. */
export type EditedItem = Partial<Item> & { auto_generate_sku?: Flag };

export interface ItemControls {
  is_for_sale: boolean;
  auto_generate_sku: boolean;
  tax_mode: NonNullable<Item['tax_mode']>;
  menu_access: MenuAccess;
}

/** The name, and the one in another language. */
export function namesMarkup(record: EditedItem, language: string): Markup {
  const words = pictureWords(language);
  const name = textCell({ name: 'name', label: words.name, value: record.name, required: true, isName: true });
  const more = html`maxlength="200"`;
  const other = { name: 'bilingual_name', label: words.other, value: record.bilingual_name, isName: true, more };
  return html`${raw(name)}${raw(textCell(other))}`;
}

/** Where the item is sold. The buttons below the form switch it. */
export function saleMarkup(record: EditedItem): Markup {
  const isForSale = !isOff(record.is_for_sale);
  const { cashier_enabled, qr_enabled } = menuAccessOf(record);
  const box = (name: string, on: boolean) =>
    html`<input type="checkbox" name="${name}"${isForSale && on && ' checked'}>`;
  return html`<div hidden>
    <input type="hidden" name="is_for_sale" value="${isForSale ? 1 : 0}">
    ${raw(box('_cashier_enabled', cashier_enabled !== false))}
    ${raw(box('_qr_enabled', qr_enabled !== false))}
  </div>`;
}

export function taxMarkup(record: EditedItem, language: string): Markup {
  const words = controlWords(language);
  const tax_mode = record.tax_mode ?? 'store';
  return html`<section class="item-tax-switch">
    <input type="hidden" name="tax_mode" value="${tax_mode}">
    ${raw(switchField({ name: '_item_taxed', label: words.tax, hint: words.taxHint, on: tax_mode !== 'off' }))}
  </section>`;
}

/** The item's code, which the service makes unless somebody types one. */
export function skuMarkup(record: EditedItem): Markup {
  const { sku } = record;
  const isOwn = isOff(record.auto_generate_sku) && (record.id || sku);
  return html`<label class="field"><input type="text" name="sku" value="${sku}" maxlength="120" placeholder="SKU" aria-label="SKU" data-no-translate><input type="hidden" name="auto_generate_sku" value="${isOwn ? 0 : 1}"></label>`;
}

/** A code that was typed is kept; without one, the service makes it. */
export function mountControls(form: HTMLFormElement): void {
  const sku = fieldIn(form, 'sku');
  const automatic = fieldIn(form, 'auto_generate_sku');
  const atFirst = { sku: sku.value, automatic: automatic.value };
  sku.addEventListener('input', () => {
    const made = sku.value.trim() ? '0' : '1';
    automatic.value = sku.value === atFirst.sku ? atFirst.automatic : made;
  });
}

/** What the switches say, in the fields of the record. */
export function collectControls(form: HTMLFormElement, record: EditedItem): ItemControls {
  const isOn = (name: string) => !!fieldIn(form, name)?.checked;
  const [cashier_enabled, qr_enabled] = [isOn('_cashier_enabled'), isOn('_qr_enabled')];
  const isNewWithoutSku = !record.id && !fieldIn(form, 'sku')?.value.trim();
  const taxed = record.tax_mode === 'store' ? 'store' : 'on';
  const rules = menuAccessOf(record);
  const is_for_sale = cashier_enabled || qr_enabled;
  // Both are off while the item is sold out. Once it is back, it is sold where it was before.
  const staysOff = !is_for_sale && isOff(record.is_for_sale);
  return {
    is_for_sale,
    auto_generate_sku: isNewWithoutSku || fieldIn(form, 'auto_generate_sku')?.value === '1',
    tax_mode: isOn('_item_taxed') ? taxed : 'off',
    menu_access: staysOff ? rules : { ...rules, cashier_enabled, qr_enabled },
  };
}
