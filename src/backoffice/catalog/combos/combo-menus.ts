/*
 * Shows and reads back the rules on where a combo is sold. menusMarkup ticks boxes from the
 * record's menu access, followAllMenus greys out single menus while the box for all is ticked, and
 * collectMenuAccess turns the ticks into the body to send. The data attributes link the three, so
 * they have to change together. An empty menu list stands for all menus in both directions.
 */
import { menuAccessOf } from '../../../shared/catalog/menu-access';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Channel, MenuAccess } from '../../../shared/records';
import { givenName } from '../../../shared/texts/given-names';
import type { ComboModel } from './combo-model';

const CHANNELS: readonly [Channel, string][] = [
  ['dine_in', 'Dine in'],
  ['pickup', 'Takeaway / pickup'],
  ['delivery', 'Delivery'],
];

/** Where the combo is sold, and whether to members only. */
export function menusMarkup({ record, salesTypes, tr }: ComboModel): Markup {
  const { channels = [], sales_type_ids = [], members_only } = menuAccessOf(record);
  // Ids are compared as numbers from here on, because includes and Set.has would not match "4"
  // with 4.
  const chosen = sales_type_ids.map(Number);
  // There is no box for takeaway, so it is shown as pickup; otherwise its tick would be missing
  // and the next save would drop it.
  const sold = channels.map(channel => (channel === 'takeaway' ? 'pickup' : channel));
  const known = new Set(salesTypes.map(({ id }) => Number(id)));
  // Assigned menus that salesTypes lacks get a box too. With 4 and 9 assigned and 4 alone known, 9
  // appears by its number; without a box, saving would lose it.
  const menus = [
    ...salesTypes.map(({ id, name }) => ({ id: Number(id), name: html`<span>${raw(givenName(name))}</span>` })),
    ...chosen
      .filter(id => !known.has(id))
      .map(id => ({ id, name: html`<span>${tr('Assigned sales menu #')}<b>${id}</b></span>` })),
  ];
  const box = (attribute: Markup, on: boolean, label: Markup) =>
    html`<label class="tick-line"><input type="checkbox" class="tick-box" ${raw(attribute)}${on && ' checked'}>${raw(label)}</label>`;
  // With no stored channels, every channel box starts ticked. Single menus are not disabled here,
  // so followAllMenus has to run after rendering.
  return html`<h3>${tr('Menus where this combo appears')}</h3>
    <p class="quiet">${tr('Choose the sales channels and menus for this combo. Included items must also be available in the chosen menu.')}</p>
    <div role="group" aria-label="${tr('Sales channels')}"><strong>${tr('Sales channels')}</strong>
      ${raw(CHANNELS.map(([channel, label]) => box(html`data-combo-channel="${channel}"`, !sold.length || sold.includes(channel), html`<span>${tr(label)}</span>`)))}
    </div>
    <div role="group" aria-label="${tr('Sales menus')}"><strong>${tr('Sales menus')}</strong>
      ${raw(box(html`data-combo-all-menus`, !chosen.length, html`<span>${tr('All sales menus')}</span>`))}
      ${raw(menus.map(({ id, name }) => box(html`data-combo-menu="${id}"`, chosen.includes(id), name)))}
      ${raw(!menus.length && html`<p class="quiet">${tr('No custom sales menus are configured for this outlet.')}</p>`)}
    </div>
    ${raw(box(html`data-combo-members`, !!members_only, html`<span>${tr('Members only')}</span>`))}`;
}

/** Single menus count for nothing while all are ticked. */
export function followAllMenus(builder: Element): void {
  const all = builder.querySelector<HTMLInputElement>('[data-combo-all-menus]')!.checked;
  // Disabling leaves the ticks alone, so the earlier choice returns when the box for all is
  // unticked.
  for (const menu of builder.querySelectorAll<HTMLInputElement>('[data-combo-menu]')) menu.disabled = all;
}

/** The rules as they are sent; the levels, which stand nowhere in the form, stay as they were. */
export function collectMenuAccess(builder: Element, { record }: ComboModel): MenuAccess {
  // Disabled boxes still match :checked, which is why the box for all is tested before single
  // menus are read.
  const ticked = (name: string) => [...builder.querySelectorAll<HTMLElement>(`[data-combo-${name}]:checked`)];
  const channels = ticked('channel').map(({ dataset }) => dataset['comboChannel'] as Channel);
  // An empty list can't be sent to mean "nowhere", since menusMarkup would show it as sold in
  // every channel.
  if (!channels.length) throw new Error('Select at least one sales channel, or turn the combo off sale.');
  const all = ticked('all-menus').length > 0;
  const sales_type_ids = all ? [] : ticked('menu').map(({ dataset }) => Number(dataset['comboMenu']));
  if (!all && !sales_type_ids.length) throw new Error('Select at least one sales menu, or enable All sales menus.');
  return {
    channels,
    sales_type_ids,
    members_only: ticked('members').length > 0,
    member_level_ids: menuAccessOf(record).member_level_ids ?? [],
  };
}
