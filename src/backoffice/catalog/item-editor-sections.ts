import { nodesOf } from '../../shared/page/html';
import { closeModal } from '../../shell/dialogs/dialogs';
import { language, tr } from '../../shell/texts/language';
import { framework } from '../../subsystems';
import { bindCatalogFeeSection } from './catalog-fee-section';
import { bindSaleWindows } from './item-sale-windows';
import { catalogVariantGroup, catalogVariantValueRow } from './item-variant-sections';

/** Makes the sections of an item's or a combo's form work. */
export function bindCatalogRelationshipControls(form: HTMLFormElement, type: 'items' | 'combos'): void {
  bindMinimums(form);
  bindCatalogFeeSection(form);
  if (type !== 'items') return;
  form.querySelector('[data-manage-fees]')?.addEventListener('click', () => {
    closeModal();
    framework.openLinkedTab('catalog', 'fees');
  });
  bindVariantRows(form);
  bindSaleWindows(form);
  const shown = language();
  globalThis.NalvoIngredientPicker?.bind(form, shown);
  globalThis.NalvoToppingPicker?.bind(form, shown);
  globalThis.NalvoItemPictures?.mountCostControls(form, shown);
  globalThis.NalvoItemVariants?.bind(form, { translate: tr });
}

/** The smallest quantity is a whole number from 1 on. */
function bindMinimums(form: HTMLFormElement): void {
  form.addEventListener('change', ({ target }) => {
    const field = target as HTMLInputElement;
    if (field.closest('[data-minimum]')) field.value = String(Math.max(1, Math.floor(Number(field.value)) || 1));
  });
}

function bindVariantRows(form: HTMLFormElement): void {
  const removed = {
    '[data-remove-option]': '.catalog-option-row',
    '[data-remove-variant]': '.catalog-variant-value-row',
    '[data-remove-variant-group]': '.catalog-variant-group',
  };
  form.addEventListener('click', event => {
    const target = event.target as Element;
    for (const [button, row] of Object.entries(removed)) target.closest(button)?.closest(row)?.remove();
    if (target.closest('[data-add-variant-group]'))
      form.querySelector('.catalog-variant-list')!.append(nodesOf(catalogVariantGroup({})));
    if (target.closest('[data-add-variant-value]'))
      target
        .closest('.catalog-variant-group')!
        .querySelector('.catalog-variant-values')!
        .append(nodesOf(catalogVariantValueRow({ name: '', price_delta: 0 })));
  });
}
