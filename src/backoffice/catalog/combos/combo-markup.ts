/*
 * Renders the builder of a combo from a ComboModel: a tab with the groups and their components,
 * and a tab with the sales menus. builderMarkup frames both panels, groupsMarkup lays out the
 * groups, and groupMarkup and entryMarkup fill them. The markup holds no handlers; buttons and
 * rows carry data attributes with an action and a position in model.groups, such as "up:2" or
 * "remove:1:0". These positions go stale when groups or entries move, so the groups must be
 * rendered again after such a change.
 */
import { ArrowDown, ArrowUp, Pencil, Plus, Trash2 } from 'lucide';
import { itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Item, Variant } from '../../../shared/records';
import { rowById, sameId } from '../../../shared/row-by-id';
import { decimalInput, moneyText } from '../../../shared/screen/fields';
import { menusMarkup } from './combo-menus';
import { type ComboEntry, type ComboGroup, type ComboModel, priceOf } from './combo-model';

/** What a combo consists of, and where it is sold. */
export function builderMarkup(model: ComboModel): Markup {
  const { tr } = model;
  // The panel name must equal a data-combo-panel value below, as that pairs a tab with its panel.
  const tab = (panel: string, label: string, shown: boolean) =>
    html`<button type="button" role="tab" data-combo-tab="${panel}" class="${shown && 'active'}" aria-selected="${String(shown)}">${tr(label)}</button>`;
  // The menus panel is rendered at once and merely hidden, so its boxes can be read even if its
  // tab was never opened.
  return html`<section class="combo-catalog">
    <div class="tabs" role="tablist" aria-label="${tr('Combo configuration')}">${raw([tab('contents', 'Set Meal Info', true), tab('menus', 'Multi-Menus', false)])}</div>
    <div class="combo-parts" role="tabpanel" data-combo-panel="contents">${raw(groupsMarkup(model))}</div>
    <div class="combo-menus" role="tabpanel" data-combo-panel="menus" hidden>${raw(menusMarkup(model))}</div>
    <input type="hidden" data-combo-snapshot>
  </section>`;
}

export function groupsMarkup(model: ComboModel): Markup {
  const { tr, groups } = model;
  // Places are given before the first group is split off, so the custom groups start at 1 and
  // match their index in model.groups.
  const [first, ...others] = groups.map((group, place) => groupMarkup(model, group, place));
  return html`${raw(first)}
    <header class="combo-custom"><h3>${tr('Custom Category')}</h3><button type="button" class="button icon-only" data-combo-key="new" aria-label="${tr('Add custom category')}">${raw(icon(Plus))}</button></header>
    ${raw(others)}`;
}

function groupMarkup(model: ComboModel, group: ComboGroup, place: number): Markup {
  const { tr, groups } = model;
  const heads = ['Name', 'Code', 'Category', 'Variant', 'Quantity', 'Price / upgrade'];
  // Rows are numbered as group:entry, so the third entry of the second group is "1:2". The last,
  // empty heading stands above the remove buttons.
  const table = html`<table class="data-table">
    <thead><tr>${raw(heads.map(head => html`<th>${tr(head)}</th>`))}<th></th></tr></thead>
    <tbody>${raw(group.entries.map((entry, at) => entryMarkup(model, entry, `${place}:${at}`)))}</tbody>
  </table>`;
  const button = (key: string, sign: Parameters<typeof icon>[0], label: string, off = false) =>
    html`<button type="button" class="button plain icon-only" data-combo-key="${key}:${place}" aria-label="${label}"${off && ' disabled'}>${raw(icon(sign))}</button>`;
  // Place 0 is the default group, which gets no buttons to move or edit it. Moving up is off at
  // place 1, because that would displace the default group; with three groups, moving down is off
  // at place 2.
  const head = place
    ? html`<div><h4 data-no-translate>${group.name} <small>${group.name_zh}</small></h4><p class="quiet">${raw(ruleOf(group, tr))}</p></div>
      ${raw([
        button('up', ArrowUp, tr('Move group up'), place === 1),
        button('down', ArrowDown, tr('Move group down'), place === groups.length - 1),
        button('edit', Pencil, `${tr('Edit category')} ${group.name}`),
      ])}`
    : html`<div><h4>${tr('Default')}</h4><p class="quiet">${tr('These items are automatically included in every combo.')}</p></div>`;
  return html`<section class="combo-part">
    <header>${raw(head)}</header>
    ${raw(group.entries.length > 0 && table)}
    <button type="button" class="button add" data-combo-key="add:${place}">+ ${tr('Item')}</button>
  </section>`;
}

/** How many of a group's items a customer picks. */
function ruleOf({ mode, count }: ComboGroup, tr: ComboModel['tr']): Markup {
  // A required group shows no count, since the customer has nothing to choose.
  if (mode === 'required') return html`${tr('Required Item')}`;
  // With a count of 3, optional reads "0–3", range reads "1–3" and quantity reads "3". A mode
  // outside this table also shows the bare count.
  const from = { optional: '0–', range: '1–', quantity: '' }[mode] ?? '';
  return html`${tr('Customer selects')} <b>${from}${count}</b> ${tr('item(s) from this group')}`;
}

function entryMarkup(model: ComboModel, entry: ComboEntry, place: string): Markup {
  const { tr, items, variants, categories } = model;
  const item = rowById(items, entry.item_id);
  // The variant is looked up among the item's own, so an id that belongs to another item counts as
  // unavailable.
  const own = variants.filter(({ item_id }) => sameId(item_id, entry.item_id));
  const variant = rowById(own, entry.variant_id);
  // An item that is gone keeps the name stored with the component, and has an empty one if none
  // was stored.
  const name = item?.name ?? entry.item_name ?? '';
  const missing = !item && tr('Unavailable item');
  const about = (label: string) => `${tr(label)} · ${name}`;
  // A missing item with a stored name shows that name with "Unavailable item" below it; without a
  // name, the notice takes its place. A stored variant that no longer exists gets an extra
  // selected option, as the select would otherwise fall back to "No variant" and misstate the
  // entry. The upgrade field prefers typed_price, so text that is not yet a price survives a new
  // rendering.
  return html`<tr data-entry="${place}">
    <td data-no-translate><span class="person">${raw(pictureOf(item, name))}<span><strong>${name || missing}</strong><small>${item ? item.bilingual_name || item.name_zh : name && missing}</small></span></span></td>
    <td data-title="${tr('Code')}" data-no-translate>${item?.sku || '—'}</td>
    <td data-title="${tr('Category')}"><span data-no-translate>${rowById(categories, item?.category_id)?.name ?? tr('Uncategorised')}</span></td>
    <td data-title="${tr('Variant')}"><span class="field"><select data-entry-variant aria-label="${about('Variant')}">
      <option value="">${tr('No variant')}</option>
      ${raw(own.map(one => variantOption(one, one === variant)))}
      ${raw(!!entry.variant_id && !variant && html`<option value="${entry.variant_id}" selected data-no-translate>${entry.variant_name || tr('Unavailable variant')}</option>`)}
    </select></span></td>
    <td data-title="${tr('Quantity')}"><span class="field"><input ${raw(decimalInput(entry.quantity))} data-entry-quantity min="0.001" max="999999" required aria-label="${about('Quantity')}"></span></td>
    <td data-title="${tr('Price / upgrade')}"><span class="combo-upgrade"><span>${raw(item && priceOf(model, item, variant, 'general'))}</span><span class="field money"><span class="unit">+ Rp</span><input type="text" inputmode="decimal" autocomplete="off" data-number="money" data-entry-price value="${entry.typed_price ?? moneyText(entry.price_delta)}" aria-label="${about('Price / upgrade')}"></span></span></td>
    <td class="row-actions"><button type="button" data-combo-key="remove:${place}" aria-label="${tr('Remove')} ${name}">${raw(icon(Trash2))}</button></td>
  </tr>`;
}

/**
 * A variant "Large" in the group "Size" reads "Size: Large"; without a group it reads "Large".
 */
function variantOption({ id, group_name, name }: Variant, chosen: boolean): Markup {
  return html`<option value="${id}"${chosen && ' selected'} data-no-translate>${group_name ? `${group_name}: ${name}` : name}</option>`;
}

/**
 * Falls back to the initials of the name when the item is missing or has no picture. It is hidden
 * from screen readers, as the callers print the name beside it.
 */
export function pictureOf(item: Item | undefined, name: string): Markup {
  const picture = item?.image_url && html`<img src="${item.image_url}" alt="" loading="lazy">`;
  return html`<span class="thumb" aria-hidden="true">${raw(picture || html`${itemInitials(name)}`)}</span>`;
}
