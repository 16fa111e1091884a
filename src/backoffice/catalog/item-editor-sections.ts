import { language } from '../../shell/texts/language';
import { bindCatalogFeeSection } from './catalog-fee-section';
import { bindSaleWindows } from './item-sale-windows';
import { warnOfMemberPrices } from './member-price-warning';

/** Makes the sections of an item's or a combo's form work. */
export function bindCatalogRelationshipControls(form: HTMLFormElement, type: 'items' | 'combos'): void {
  bindMinimums(form);
  bindCatalogFeeSection(form);
  if (type === 'items') bindItemControls(form);
  // By now the item's own prices are hidden, where its sizes have theirs.
  warnOfMemberPrices(form);
}

function bindItemControls(form: HTMLFormElement): void {
  bindVariantRows(form);
  bindSaleWindows(form);
  const shown = language();
  globalThis.NalvoIngredientPicker?.bind(form, shown);
  globalThis.NalvoToppingPicker?.bind(form, shown);
  globalThis.NalvoItemPictures?.mountCostControls(form, shown);
  globalThis.NalvoItemVariants?.bind(form);
}

/** The smallest quantity is a whole number from 1 on. */
function bindMinimums(form: HTMLFormElement): void {
  form.addEventListener('change', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.closest('[data-minimum]')) field.value = String(Math.max(1, Math.floor(Number(field.value)) || 1));
  });
}

function bindVariantRows(form: HTMLFormElement): void {
  form.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest('[data-remove-option], [data-remove-variant]');
    button?.closest('.catalog-option-row, .catalog-variant-value-row')?.remove();
  });
}
