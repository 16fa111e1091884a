/*
 * Looks up each line of an order in the device's menu data and returns the records by line id, or
 * throws as soon as one line can't be sold or priced offline. A line is first screened on its own
 * figures, then matched to an item, a combo or, for a custom line, a made-up record. That record
 * is checked against the old bill and, if part of the line moves, against the new bill too.
 * Minimum quantities come last, since they need the record.
 */
import { isOff } from '../../../../shared/flags';
import { quantity } from '../../../../shared/quantity';
import type { Combo, Item, Order, OrderLine, PosData } from '../../../../shared/records';
import { sameId } from '../../../../shared/row-by-id';
import { isLineId, isQuantity } from './checked-request';
import type { Destination } from './destination';
import { type MenuRecord, memberLevels, refuseOffMenu, type Sale } from './menu-access';
import type { SplitPreviewOptions } from './offline-split-preview';
import { anyOf, refuseIf, strictNumber } from './strict-values';

/** For each line by its id, what the menu knows of it; fails where a part of it couldn't be sold as it would be. */
export function soldLines(
  order: Order,
  data: PosData,
  { channel, type, sourceType }: Destination,
  moved: Map<number, number>,
  options: SplitPreviewOptions,
): Map<number, MenuRecord> {
  const before: Sale = {
    channel: order.channel,
    salesTypeId: Number(sourceType?.id ?? 0),
    levels: memberLevels(order, data),
    time: options.capturedAt,
  };
  // Member levels and time are shared by both bills; channel and sales type are what may differ.
  const after: Sale = { ...before, channel, salesTypeId: Number(type.id) };

  return new Map(
    order.lines.map(line => {
      refuseUnclearLine(line, options.allowLocalIds);
      const part = moved.get(Number(line.id)) ?? 0;
      // A line that doesn't move is checked against the old bill alone, so the destination can't
      // refuse it.
      const sales = part ? [before, after] : [before];
      const record = menuRecord(line, data, sales);
      for (const sale of sales) refuseOffMenu(record, sale);
      refuseSmallParts(line, record, part, data);
      return [Number(line.id), record];
    }),
  );
}

function refuseUnclearLine(line: OrderLine, allowLocalIds: boolean | undefined): void {
  refuseIf(anyOf(line.discount_amount, line.manual_discount_percent) || line.timed_session);
  refuseIf(!isLineId(Number(line.id), allowLocalIds) || !isQuantity(strictNumber(line.quantity)));
  refuseIf(strictNumber(line.unit_price) < 0);
}

function menuRecord(line: OrderLine, data: PosData, sales: Sale[]): MenuRecord {
  // A custom line has no menu row to look up. Pricing taxes every mode but "off", so this record
  // counts as taxable.
  if (line.is_custom) return { name: line.item_name, tax_mode: 'store', min_order: 1 };
  if (line.combo_id) return comboRecord(line, data, sales);
  const item = onSale(data, line.item_id);
  refuseIf(!('tax_mode' in item));
  return item;
}

/** A combo is sold where all of its components are. */
function comboRecord(line: OrderLine, data: PosData, sales: Sale[]): MenuRecord {
  const combo = data.combos?.find(({ id }) => sameId(id, line.combo_id));
  refuseIf(!combo || combo.details_pending || !Array.isArray(combo.fee_ids) || !line.combo_items?.length);
  for (const component of line.combo_items!) {
    const item = onSale(data, component.item_id);
    for (const sale of sales) refuseOffMenu(item, sale);
  }
  return { ...(combo as Combo & MenuRecord), tax_mode: 'store' };
}

function onSale({ items }: PosData, id: number | null | undefined): Item {
  const item = items?.find(item => sameId(item.id, id));
  refuseIf(!item || isOff(item.is_for_sale) || item.delete_time);
  return item!;
}

/** Neither bill may get less of something than is sold at once. */
function refuseSmallParts(line: OrderLine, record: MenuRecord, part: number, { options }: PosData): void {
  let least = Math.max(1, strictNumber(record.min_order ?? 1));
  if (line.option_id) {
    const option = options?.find(({ id }) => sameId(id, line.option_id));
    refuseIf(!option || isOff(option.is_for_sale) || option.delete_time);
    // An option's own minimum goes before the record's, and anything below 1 is raised to 1.
    least = Math.max(1, strictNumber(option!.min_order ?? record.min_order ?? 1));
  }
  if (record.is_weighing_item) return;
  // Of 5 pieces with a minimum of 2, moving 4 leaves 1 and fails, while moving all 5 leaves 0 and
  // passes. An unmoved line has the parts 0 and its whole quantity, so it is checked as well.
  const parts = [part, quantity(Number(line.quantity) - part)];
  if (parts.some(part => part > 0 && part < least))
    throw new Error(`${record.name || line.item_name} has a minimum order of ${least}.`);
}
