/*
 * Builds one sender for each of an item's four lists: recipe, toppings, fees and schedules. A part
 * gives the rows as first read, a way to bring them into the shape that is sent, a reader for the
 * form and a wrapper for the request body; listSaver gets these together with the means to read
 * the list again and to write it. Stored rows and form rows must have the same shape, or an
 * untouched row would look different from its stored self.
 */
import { isOff } from '../../../shared/flags';
import type { SaleSchedule } from '../../../shared/records';
import type { DataOf } from '../../../shared/requests/module-request';
import type { SentTo } from '../../../shared/requests/service';
import { listSaver } from '../../../shared/screen/list-saver';
import { api } from '../../../shell/request/request';
import { chosenFeeIds } from '../catalog-fee-section';
import { type ScheduleBody, weekdaysOf } from '../catalog-records';
import { dataOf, type ItemRelations } from '../item-relations';
import { collectItemSaleSchedules } from '../item-sale-windows';
import { type ItemDraft, tickedIngredients, toppingLinksIn } from './item-draft';

export type ItemList = keyof Pick<ItemDraft, 'recipe' | 'toppings' | 'fees' | 'schedules'>;

/** What sends each list of an item as the form has it, beside what others have changed in it. */
export type ItemLists = Readonly<Record<ItemList, (form: HTMLFormElement) => Promise<void>>>;

type Stored<Name extends ItemList> = DataOf<`GET /api/items/{id}/${Name}`> extends (infer Row)[] ? Row : never;

interface Part<Name extends ItemList, Row> {
  stored: readonly Stored<Name>[];
  asSent: (row: Stored<Name>) => Row;
  nameOf: (row: Row) => unknown;
  read: (form: HTMLFormElement) => Row[];
  body: (rows: Row[]) => SentTo<`PUT /api/items/{id}/${Name}`>;
}

export function itemLists(itemId: () => number | null, relations: ItemRelations): ItemLists {
  const part = <Name extends ItemList, Row>(name: Name, { stored, asSent, nameOf, read, body }: Part<Name, Row>) => {
    // Worked out at the time of the request, because a new item has no id when the senders are
    // built. The id must be known before a sender runs, as null would end up in the address as
    // text.
    const address = () => `/api/items/${itemId()}/${name}`;
    const send = listSaver<Row>({
      stored: stored.map(asSent),
      nameOf,
      // Rows read again pass through the same conversion as those read at first, so the two can be
      // compared.
      readNow: async () => ((await dataOf<`GET /api/items/{id}/${Name}`>(address())) as Stored<Name>[]).map(asSent),
      write: rows => api(address(), { method: 'PUT', body: JSON.stringify(body(rows)) }),
    });
    return (form: HTMLFormElement) => send(read(form));
  };
  const { recipe, toppingLinks, linkedFees, windows } = relations;
  return {
    recipe: part('recipe', {
      stored: recipe,
      asSent: ({ ingredient_id, quantity }) => ({ ingredient_id: Number(ingredient_id), quantity: Number(quantity) }),
      nameOf: ({ ingredient_id }) => ingredient_id,
      read: tickedIngredients,
      body: ingredients => ({ ingredients }),
    }),
    toppings: part('toppings', {
      stored: toppingLinks,
      // A link without a maximum gets 3, the same number that toppingLinksIn takes when the form
      // names none.
      asSent: ({ topping_id, required, max_quantity = 3 }) => ({
        topping_id: Number(topping_id),
        required: !!required,
        max_quantity: Number(max_quantity),
      }),
      nameOf: ({ topping_id }) => topping_id,
      read: toppingLinksIn,
      body: toppings => ({ toppings }),
    }),
    fees: part('fees', {
      stored: linkedFees,
      // The service lists whole fees here but takes bare ids, so a row shrinks to its number,
      // which is also its name.
      asSent: ({ id }) => Number(id),
      nameOf: Number,
      read: chosenFeeIds,
      body: fee_ids => ({ fee_ids }),
    }),
    schedules: part('schedules', {
      stored: windows,
      asSent: windowAsSent,
      // Nothing tells two windows apart.
      nameOf: () => null,
      read: collectItemSaleSchedules,
      body: schedules => ({ schedules }),
    }),
  };
}

/**
 * Evens out the ways in which a window can say nothing: an empty daily time or a table group of 0
 * becomes null, and absent tables become an empty list. The start and end use ?? instead, so a
 * time of 0 is kept.
 */
function windowAsSent(window: SaleSchedule): ScheduleBody {
  const { start_time, end_time, daily_start_time, daily_end_time, table_group_id, table_ids = [], enabled } = window;
  return {
    start_time: start_time ?? null,
    end_time: end_time ?? null,
    weekdays: weekdaysOf(window),
    daily_start_time: daily_start_time || null,
    daily_end_time: daily_end_time || null,
    table_group_id: table_group_id || null,
    table_ids: table_ids.map(Number),
    enabled: !isOff(enabled),
  };
}
