/*
 * Keeps the device's copies of promotions, reservations, menu items, toppings and prices in step
 * with changes made on it. New records go to the front of their list, and changed ones are altered
 * where they are. When a record isn't on the device, the reply is put together from the request,
 * so the caller gets an answer either way. Item prices take one step more: what is charged is
 * worked out again from the seasonal prices.
 */
import { effectivePrices } from '../../shared/prices/seasonal-price';
import type { Combo, Item, ItemTopping, Promotion, Reservation, SeasonalPrice } from '../../shared/records';
import { state } from '../../shell/state';
import { savedViews } from '../saved-views';
import {
  type ChangeReply,
  changedRecord,
  createdRecord,
  type OfflineChange,
  putFirst,
  recordFields,
  unknownRecord,
} from './change';

// Offers

export function createPromotion(change: OfflineChange): ChangeReply<Promotion> {
  const views = savedViews(change.data);
  // Enabled unless the request says false outright: leaving the field out switches the promotion
  // on.
  const promotion = createdRecord<Promotion>(change, { enabled: change.body.enabled !== false });
  views.promotions = putFirst(views.promotions, promotion);
  return { data: promotion };
}

export function changePromotion(change: OfflineChange): ChangeReply<Promotion> {
  // There may be no saved views yet. Reading them this way doesn't create any just to find nothing
  // in them.
  return { data: changedRecord(change.data.offlineViews?.promotions, change) ?? unknownRecord(change) };
}

// Reservations

export function createReservation(change: OfflineChange): ChangeReply<Reservation> {
  const { data, body, mutationId } = change;
  // Without a public id the reservation gets one from its mutation, so m1 gives offline-m1 and a
  // repeat of the same change gives the same id. An empty or zero store_id falls back to the
  // current outlet, and an empty status to pending.
  const reservation = createdRecord<Reservation>(change, {
    public_id: (body.public_id as string | undefined) ?? `offline-${mutationId}`,
    store_id: Number(body.store_id || state.storeId),
    status: (body.status as Reservation['status'] | undefined) || 'pending',
  });
  data.reservations = putFirst(data.reservations, reservation);
  return { data: reservation };
}

export function changeReservation(change: OfflineChange): ChangeReply<Reservation> {
  return { data: changedRecord(change.data.reservations, change) ?? unknownRecord(change) };
}

// The menu

export function changeItem(change: OfflineChange): ChangeReply<Item> {
  return changeMenu(change.data.items, change);
}

/** The register has it once for each item that offers it. */
export function changeTopping(change: OfflineChange): ChangeReply<ItemTopping> {
  // All rows with this id are collected, as changing only the first would leave the other items
  // with the old topping.
  const rows = change.data.toppings?.filter(({ id }) => Number(id) === change.id) ?? [];
  // Each row is passed as a list of its own, so every one of them gets changed. The first serves
  // as the reply, and without any rows the reply comes from the request.
  return rows.map(row => changeMenu([row], change))[0] ?? changeMenu([], change);
}

export function changeItemPrices(change: OfflineChange): ChangeReply<Item> {
  const { seasonalPrices = [], items } = change.data;
  // The new prices must be on the item before the effective ones are worked out from it.
  const item = changedRecord(items, change);
  if (!item) return { data: unsavedRecord(change) };
  // Without a price of their own, members pay what everybody pays.
  if (change.body.member_price === '') item.member_price = null;
  // Uses the time when the change was made, so a seasonal price counts if it applied then, even
  // when this runs later.
  return { data: Object.assign(item, effectivePrices(item, seasonalPrices, change.capturedAt)) };
}

export function changeComboPrices(change: OfflineChange): ChangeReply<Combo> {
  return changeMenu(change.data.combos, change);
}

/**
 * Answers for a missing row with the id and the fields of the request, without adding it to the
 * list.
 */
function changeMenu<Row extends { id: number }>(rows: Row[], change: OfflineChange): ChangeReply<Row> {
  return { data: changedRecord(rows, change) ?? unsavedRecord(change) };
}

export function createSeasonalPrice(change: OfflineChange): ChangeReply<SeasonalPrice> {
  const price = createdRecord<SeasonalPrice>(change);
  change.data.seasonalPrices = putFirst(change.data.seasonalPrices, price);
  return { data: price };
}

export function changeSeasonalPrice(change: OfflineChange): ChangeReply<SeasonalPrice> {
  return changeMenu(change.data.seasonalPrices, change);
}

/**
 * A missing list or an unknown id gives -1, and nothing is removed. Without the check, splice
 * would take that as the last price and delete it.
 */
export function deleteSeasonalPrice({ data, id }: OfflineChange): undefined {
  const index = data.seasonalPrices?.findIndex(price => Number(price.id) === id) ?? -1;
  if (index >= 0) data.seasonalPrices.splice(index, 1);
  return undefined;
}

/** Nothing of it waits on the device. */
function unsavedRecord<Row>({ id, body }: OfflineChange): Row {
  return { id, ...recordFields(body) } as Row;
}
