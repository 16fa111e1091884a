import { Pencil } from 'lucide';
import { menuAccessOf } from '../../../shared/catalog/menu-access';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Flag, Item, MenuAccess } from '../../../shared/records';
import { fieldIn, switchField, textField } from '../../../shared/screen/fields';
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
  const name = textField({
    name: 'name',
    label: words.name,
    value: record.name ?? '',
    required: true,
    isName: true,
  });
  const other = textField({
    name: 'bilingual_name',
    label: words.other,
    value: record.bilingual_name ?? '',
    hint: words.optional,
    isName: true,
    more: html`maxlength="200"`,
  });
  return html`<section class="item-name-pair field-pair">${raw(name)}${raw(other)}</section>`;
}

/** Where the item is sold. */
export function saleMarkup(record: EditedItem, language: string): Markup {
  const words = controlWords(language);
  const isForSale = !isOff(record.is_for_sale);
  const { cashier_enabled, qr_enabled } = menuAccessOf(record);
  return html`<section class="item-sale-switches">
    <input type="hidden" name="is_for_sale" value="${isForSale ? 1 : 0}">
    ${raw(switchField({ name: '_cashier_enabled', label: words.cashier, on: isForSale && cashier_enabled !== false }))}
    ${raw(switchField({ name: '_qr_enabled', label: words.qr, on: isForSale && qr_enabled !== false }))}
  </section>`;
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
export function skuMarkup(record: EditedItem, language: string): Markup {
  const words = controlWords(language);
  const sku = record.sku ?? '';
  const isOwn = isOff(record.auto_generate_sku) && (record.id || sku);
  return html`<section class="item-sku-editor">
    <h3>SKU</h3>
    <span data-sku-shown${!!sku && ' data-no-translate'}>${sku || words.automatic}</span>
    <input type="hidden" name="sku" value="${sku}" maxlength="120" aria-label="SKU" data-no-translate>
    <input type="hidden" name="auto_generate_sku" value="${isOwn ? 0 : 1}">
    <button type="button" class="button plain icon-only" data-sku-edit aria-expanded="false" aria-label="${words.edit}" title="${words.edit}">${raw(icon(Pencil))}</button>
  </section>`;
}

export function mountControls(form: HTMLFormElement): void {
  putInOrder(form);
  bindSku(form);
}

/** The category follows the names; what is changed least stands last. */
function putInOrder(form: HTMLFormElement): void {
  const own = (selector: string) => {
    const part = form.querySelector(selector)?.closest('section, .labelled-field, .switch-line');
    return part?.parentElement === form ? part : null;
  };
  const category = own('[name="category_id"]');
  if (category) own('.item-name-pair')?.after(category);
  const last = ['[name="is_recommended"]', '[name="barcode"]', '[name="description"]', '.item-sku-editor'];
  for (const selector of [...last, '.item-sale-switches']) {
    const part = own(selector);
    if (part) form.append(part);
  }
}

function bindSku(form: HTMLFormElement): void {
  const sku = fieldIn(form, 'sku');
  const automatic = fieldIn(form, 'auto_generate_sku');
  const atFirst = { sku: sku.value, automatic: automatic.value };
  sku.addEventListener('input', () => {
    const made = sku.value.trim() ? '0' : '1';
    automatic.value = sku.value === atFirst.sku ? atFirst.automatic : made;
  });

  const button = form.querySelector<HTMLElement>('[data-sku-edit]');
  const shown = form.querySelector<HTMLElement>('[data-sku-shown]');
  button?.addEventListener('click', () => {
    const isOpen = sku.type === 'hidden';
    sku.type = isOpen ? 'text' : 'hidden';
    button.setAttribute('aria-expanded', String(isOpen));
    if (isOpen) sku.focus();
    if (!shown) return;
    shown.hidden = isOpen;
    if (!isOpen && sku.value.trim()) shown.textContent = sku.value.trim();
  });
}

/** What the switches say, in the fields of the record. */
export function collectControls(form: HTMLFormElement, record: EditedItem): ItemControls {
  const isOn = (name: string) => !!fieldIn(form, name)?.checked;
  const [cashier_enabled, qr_enabled] = [isOn('_cashier_enabled'), isOn('_qr_enabled')];
  const isNewWithoutSku = !record.id && !fieldIn(form, 'sku')?.value.trim();
  const taxed = record.tax_mode === 'store' ? 'store' : 'on';
  return {
    is_for_sale: cashier_enabled || qr_enabled,
    auto_generate_sku: isNewWithoutSku || fieldIn(form, 'auto_generate_sku')?.value === '1',
    tax_mode: isOn('_item_taxed') ? taxed : 'off',
    menu_access: { ...menuAccessOf(record), cashier_enabled, qr_enabled },
  };
}
