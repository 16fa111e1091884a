/*
 * Edits the rules that limit an item to channels, sales types and members. Opening reads the item
 * first, since its store_id is needed for the lists of sales types and card levels, then draws the
 * stored rules as ticked boxes. On submit the ticked boxes become the fields of one PUT, after
 * which the dialog closes and the view is drawn anew. An empty list means no limit, so an id must
 * not drop out of the form unnoticed: that could open the item to everybody.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Channel, Item, MemberCardLevel, MenuAccess, SalesType } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import type { RecordTypes } from '../../../shared/requests/service/records';
import { rowById } from '../../../shared/row-by-id';
import { documentSaver } from '../../../shared/screen/document-saver';
import { leaveChanges } from '../../../shared/screen/leaving';
import { closeModal, modal, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { route } from '../../../shell/navigation/router';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { resource } from '../../../shell/request/request-cache';
import { save } from '../../../shell/request/save';
import { tr } from '../../../shell/texts/language';
import { asChannel } from '../ticket-access';

/** Lets a manager say who may order an item, and through which channels. */
export async function openMenuAccess(itemId: number | string): Promise<void> {
  // Reading takes a while; if this opening is no longer current by then, neither the dialog nor
  // its error is shown.
  const isCurrent = noteOpening();
  try {
    const item = await readItem(itemId);
    const mayRestrictMembers = can('member_levels');
    const read = <List extends 'sales-types' | 'member-card-levels'>(list: List) =>
      api<{ data: RecordTypes[List][] }>(`/api/${list}?store_id=${item.store_id}`).then(({ data }) => data);
    // Null levels mean that the role may not change member rules; an empty list means that it may,
    // but there are no card levels.
    const [salesTypes, levels] = await Promise.all([
      read('sales-types'),
      mayRestrictMembers ? read('member-card-levels') : null,
    ]);
    if (isCurrent()) showDialog(item, rulesOf(item), salesTypes, levels);
  } catch (failure) {
    if (isCurrent()) toast((failure as Error).message, 'error');
  }
}

async function readItem(id: number | string): Promise<Item> {
  const item = rowById(await resource('items', true), id);
  if (!item) throw new Error(tr('Item not found.'));
  return item;
}

/** Rules that can't be read are never overwritten: this fails. */
function rulesOf({ menu_access_json }: Item): MenuAccess {
  // An item without stored rules reads as {}, which limits nothing.
  return JSON.parse(menu_access_json || '{}');
}

function showDialog(item: Item, rules: MenuAccess, salesTypes: SalesType[], levels: MemberCardLevel[] | null): void {
  modal({
    title: tr('Menu access'),
    subtitle: item.name,
    subtitleIsName: true,
    wide: true,
    body: html`<form id="menu-access-form" class="menu-access-form">
      <p class="note">${tr('Empty selections allow all. Channel, sales type and membership restrictions apply together, including inside combos.')}</p>
      ${raw(channelBoxes(rules))}
      ${raw(salesTypeBoxes(rules, salesTypes))}
      ${raw(levels ? memberBoxes(rules, levels) : html`<p class="note">${tr('Your role cannot change member restrictions. The existing ones remain.')}</p>`)}
    </form>`,
    footer: html`<button type="button" class="button" data-menu-access-cancel>${tr('Cancel')}</button>
      <button type="submit" form="menu-access-form" class="button primary" id="menu-access-save">${tr('Save menu access')}</button>`,
  });
  const form = $<HTMLFormElement>('#menu-access-form')!;
  $('[data-menu-access-cancel]')!.addEventListener('click', () =>
    leaveChanges(form.closest('.modal-backdrop') ?? form, tr, closeModal),
  );
  // An empty list is truthy as well, so "Members only" can be set even where there are no card
  // levels.
  const withMembers = !!levels;
  // stored, read and readNow give one shape, with numeric ids and the channel names of the boxes,
  // so that a stored "takeaway" equals its ticked pickup box.
  const send = documentSaver(form, {
    stored: rulesAsSent(rules, withMembers),
    read: form => rulesIn(form, withMembers),
    readNow: async () => rulesAsSent(rulesOf(await readItem(item.id)), withMembers),
    write: fields =>
      save(`/api/items/${item.id}/menu-access`, { method: 'PUT', fields, done: tr('Menu access saved.') }),
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    void saveAccess(send);
  });
}

const CHANNELS = [
  ['dine_in', 'Dine in'],
  ['pickup', 'Takeaway / Pickup'],
  ['delivery', 'Delivery'],
] as const;

function channelBoxes({ channels }: MenuAccess): Markup {
  // Older and newer names meet in one entry: "takeaway" and "pickup" tick the same box.
  const stored = new Set(channels?.map(asChannel));
  const boxes = CHANNELS.map(([channel, label]) => box('channel', channel, tr(label), stored.has(channel)));
  return group('Order channels', boxes);
}

function salesTypeBoxes({ sales_type_ids }: MenuAccess, salesTypes: SalesType[]): Markup {
  // A Set tells 2 from "2", so both the stored ids and those of the rows are made numbers.
  const stored = new Set(sales_type_ids?.map(Number));
  const boxes = salesTypes.map(({ id, name }) => nameBox('sales_type', id, name, stored.has(Number(id))));
  // With 2 and 9 stored and just 1 and 2 in the list, 9 gets a ticked box of its own. Without it,
  // saving would drop 9 unseen; had it been the single id, the empty list would allow all sales
  // types.
  boxes.push(
    ...lostOf(stored, salesTypes).map(id => nameBox('sales_type', id, `${tr('Assigned sales menu #')}${id}`, true)),
  );
  return group(
    'Sales types / delivery platforms',
    boxes,
    'Select GrabFood or ShopeeFood to limit this item to that sales type. Empty allows direct orders too.',
  );
}

function memberBoxes({ members_only, member_level_ids }: MenuAccess, levels: MemberCardLevel[]): Markup {
  const stored = new Set(member_level_ids?.map(Number));
  const boxes = levels.map(({ id, name }) => nameBox('member_level', id, name, stored.has(Number(id))));
  // A deleted level has no name left to show, so its id stands in.
  boxes.push(...lostOf(stored, levels).map(id => nameBox('member_level', id, `#${id}`, true)));
  return html`${raw(box('members_only', 1, tr('Members only'), !!members_only))}
    ${raw(group('Allowed member card levels', boxes, 'Select exact levels to allow. A member must have an active card eligible at this outlet.'))}`;
}

/** Those that were deleted: they still keep the item from all others. */
function lostOf(stored: ReadonlySet<number>, rows: readonly { id: number }[]): number[] {
  return [...stored].filter(id => !rows.some(row => Number(row.id) === id));
}

/**
 * Title and hint come in English and are translated here; box labels come ready, since names must
 * stay as they are.
 */
function group(title: string, boxes: Markup[], hint?: string): Markup {
  return html`<fieldset class="choice-group"><legend><b>${tr(title)}</b></legend>
    <div class="choices">${raw(boxes)}</div>${raw(!!hint && html`<small class="quiet">${tr(hint)}</small>`)}</fieldset>`;
}

/** Names stay as the merchant wrote them. */
function nameBox(name: string, value: number, label: string, checked: boolean): Markup {
  return html`<span data-no-translate>${raw(box(name, value, label, checked))}</span>`;
}

function box(name: string, value: string | number, label: string, checked: boolean): Markup {
  return html`<label class="choice with-box"><input type="checkbox" name="${name}" value="${value}" ${checked && 'checked'}><span>${label}</span></label>`;
}

type Sent = SentTo<'PUT /api/items/{id}/menu-access'>;

/**
 * FormData holds ticked boxes alone, so a group with none gives an empty list. Without the right
 * to member rules both fields are left out, which tells them apart from false and an empty list.
 */
function rulesIn(form: HTMLFormElement, withMembers: boolean): Sent {
  const values = new FormData(form);
  const ids = (name: string) => values.getAll(name).map(Number);
  return {
    channels: values.getAll('channel') as Channel[],
    sales_type_ids: ids('sales_type'),
    ...(withMembers && { members_only: values.has('members_only'), member_level_ids: ids('member_level') }),
  };
}

/** Stored rules in the words in which they are sent. */
function rulesAsSent(rules: MenuAccess, withMembers: boolean): Sent {
  // Missing lists become empty, as unticked groups do, so that {} equals a form without ticks.
  const { channels = [], sales_type_ids = [], members_only, member_level_ids = [] } = rules;
  return {
    channels: channels.map(asChannel),
    sales_type_ids: sales_type_ids.map(Number),
    ...(withMembers && { members_only: !!members_only, member_level_ids: member_level_ids.map(Number) }),
  };
}

async function saveAccess(send: () => Promise<unknown>): Promise<void> {
  const button = $<HTMLButtonElement>('#menu-access-save')!;
  // The form is read at once.
  const sending = send();
  // One press sends once; a failure gives the button back, with the ticks still in place.
  button.disabled = true;
  try {
    await sending;
    // On a slow line, somebody may have opened the next item.
    if (button.isConnected) closeModal();
    // Redraws the view even if another dialog is open by now, since the save went through.
    await route(true);
  } catch (failure) {
    button.disabled = false;
    toast((failure as Error).message, 'error');
  }
}
