/*
 * Presets the category that the toppings list is filtered by, hands the form to a category control
 * on the global object if there is one, and notes that toppings show only on linked items.
 */
import { html } from '../../../../shared/page/html';
import { toast } from '../../../../shell/dialogs/notices';
import { api } from '../../../../shell/request/request';
import { resource } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';
import type { RecordSteps } from '../record-steps';

export const toppingSteps: RecordSteps = {
  // It was asked for in a list of one category.
  defaults() {
    // No filter gives NaN and an empty one 0; both fail the test below, so no category is preset.
    const category = Number(state.catalogFilters[`${state.storeId}:toppings`]?.category);
    return category > 0 ? { category_id: category } : {};
  },
  bind(form) {
    const reload = () => resource('topping-categories', true);
    globalThis.NalvoToppingCategories?.mount(form, { api, tr, toast, reload, storeId: state.storeId });
  },
  sections: () => html`<aside class="note"><strong>${tr('Shown only on linked items')}</strong>
    <p>${tr('Link this topping in the item editor’s Toppings section. Unlinked toppings do not appear in POS or customer ordering.')}</p></aside>`,
};
