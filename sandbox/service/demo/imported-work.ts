/*
 * Builds order requests carried over from another system, and the lines of a bill that the kitchen
 * has not had. Both go through `savedLine`, which ties a dish name to its catalog id.
 * `importedWork` reads only the first outlet and counts its times back from `now`; `unsentItems`
 * needs nothing but a catalog.
 */
import type { ImportedRequest, SavedLine } from '../../../src/orders/imported/imported-request';
import type { UnsentItem } from '../../../src/shared/records';
import type { Catalog } from './catalog';
import type { MoreRows } from './more-rows';

const HOUR = 3_600_000;

type Saved = SavedLine & { item_id: number };

/**
 * Gives a list of one line, or an empty list when the catalog has no dish of that name, so callers
 * can spread it without a check. `source_total` is for the whole line: two at 20_000 are passed as
 * 40_000.
 */
function savedLine({ items }: Catalog, name: string, quantity: number, source_total: number, notes = ''): Saved[] {
  const item = items.find(item => item.name === name);
  return item ? [{ item_id: item.id, quantity, name, source_total, notes }] : [];
}

/** Orders that an earlier system left open at the first outlet: for a table that is gone, for delivery, and a decided one. */
export const importedWork: MoreRows = ({ now, outlets }) => {
  const { outlet, catalog } = outlets[0]!;
  const base = { store_id: outlet.id, company_id: outlet.company_id!, active: true, status: 'pending', decision: null };
  // The order's time is written after `saved` is spread and so replaces the one in it. Request 1
  // becomes DV-4201, 50 hours old.
  const imported = (id: number, hours: number, saved: ImportedRequest['imported']) => ({
    ...base,
    id,
    name: `DV-${4200 + id}`,
    update_time: now - hours * HOUR,
    imported: { ...saved, source_order_time: now - hours * HOUR },
  });
  // This zero reaches no row, because `imported` overwrites it.
  const time = { source_order_time: 0 };
  return {
    'imported-requests': [
      imported(1, 50, {
        ...time,
        source_table_name: 'Teras 9',
        source_total: 98_000,
        source_status: 1,
        contact: { name: 'Ibu Anggrek', phone: '+62 21 5550 2117' },
        lines: [
          ...savedLine(catalog, 'Es Kopi Susu Nusantara', 2, 40_000, 'Kurang manis'),
          ...savedLine(catalog, 'Nasi Goreng Kampung', 1, 36_000),
          ...savedLine(catalog, 'Pisang Goreng Madu', 1, 22_000),
        ],
        charges: [{ name: 'Service 5%', amount: 4_900, active: false }],
        notes: 'Duduk dekat jendela',
        payload: { channel: 'dine_in', table_id: null },
      }),
      imported(2, 49, {
        ...time,
        source_total: 63_000,
        source_status: 3,
        contact: { name: 'Pak Cendana', phone: '+62 21 5550 2240', email: 'cendana@example.com' },
        lines: savedLine(catalog, 'Croissant Mentega', 3, 63_000),
        charges: [{ name: 'Ongkir', amount: 12_000 }],
        payload: { channel: 'delivery' },
      }),
      {
        ...imported(3, 72, {
          ...time,
          source_table_name: 'A1',
          source_total: 18_000,
          source_status: 1,
          lines: savedLine(catalog, 'Kopi Tubruk Gayo', 1, 18_000),
          payload: { channel: 'dine_in' },
        }),
        status: 'dismissed',
        active: false,
        decision: { action: 'dismissed', time: now - 20 * HOUR },
      },
    ],
  };
};

/** What such a system had on a bill that is still open, but never sent to the kitchen. */
export function unsentItems(catalog: Catalog): (UnsentItem & { item_id: number })[] {
  const wanted = [
    ...savedLine(catalog, 'Kopi Tubruk Gayo', 2, 34_000),
    ...savedLine(catalog, 'Croissant Mentega', 1, 21_000),
  ];
  // Numbered after missing dishes have dropped out, so the event ids run on from 900 without gaps.
  // The line totals are left behind.
  return wanted.map(({ item_id, quantity, name }, index) => ({
    event_id: 900 + index,
    item_id,
    quantity,
    item_name: name!,
    item_variable: '',
  }));
}
