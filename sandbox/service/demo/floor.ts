/*
 * Lays out the seating of each outlet as table groups and tables, from a fixed plan keyed by
 * outlet id. Each area becomes one group, and its tables carry the group's id. Areas that serve
 * only some courses have these resolved to item ids through the outlet's catalog, so the catalog
 * must be built first.
 */
import type { Store, Table, TableGroup } from '../../../src/shared/records';
import { type Catalog, firstId } from './catalog';

type Seats = 2 | 4 | 6 | 8;

interface Area {
  name: string;
  /** Each table with its seats. */
  tables: Record<string, Seats>;
  /**
   * Overrides the defaults of each table in the area.
   */
  each?: Partial<Table>;
  /** Courses that are served here; all when missing. */
  serves?: string[];
}

/**
 * An outlet whose id has no entry here makes floorOf throw.
 */
const areas: Record<number, Area[]> = {
  1: [
    { name: 'Lantai 1', tables: { A1: 2, A2: 2, A3: 4, A4: 4, A5: 4, A6: 6, A7: 2, A8: 8 } },
    { name: 'Teras', tables: { T1: 2, T2: 2, T3: 4, T4: 4 } },
    { name: 'Lantai 2', tables: { B1: 2, B2: 2, B3: 4, B4: 4, B5: 4, B6: 6, B7: 6, B8: 8 } },
    {
      name: 'Ruang Keluarga (Lantai 2)',
      tables: { 'VIP 1': 8, 'VIP 2': 8 },
      each: {
        minimum_spend_enabled: true,
        minimum_spend: 500_000,
        surcharge_enabled: true,
        surcharge_calculation: 'percentage',
        surcharge_value: 10,
      },
    },
  ],
  2: [
    { name: 'Lantai 1', tables: { K1: 2, K2: 2, K3: 4, K4: 4, K5: 6 } },
    { name: 'Bar', tables: { 'Bar 1': 2, 'Bar 2': 2 }, serves: ['Panas', 'Dingin', 'Teh', 'Camilan', 'Minuman Segar'] },
    {
      name: 'Atap (Lantai 2)',
      tables: { R1: 4, R2: 4, R3: 6, R4: 8 },
      each: { minimum_spend_enabled: true, minimum_spend: 150_000 },
    },
  ],
};

const shapes: Record<Seats, Table['table_type']> = { 2: 'small', 4: 'middle', 6: 'big', 8: 'round' };

export function floorOf(outlet: Store, catalog: Catalog): { tables: Table[]; tableGroups: TableGroup[] } {
  // Groups and tables both count from this number, which works because ids need to be unique only
  // within their list.
  const first = firstId(outlet, 100);
  const tables: Table[] = [];
  const tableGroups = areas[outlet.id]!.map((area, index): TableGroup => {
    // An empty item_ids means no limit only while menu_restricted is false.
    const group: TableGroup = {
      id: first + index,
      store_id: outlet.id,
      name: area.name,
      menu_restricted: area.serves !== undefined,
      item_ids: area.serves ? itemsOf(catalog, area.serves) : [],
      active: true,
    };
    for (const [name, capacity] of Object.entries(area.tables)) {
      // The id is the number of tables pushed so far, across areas: in outlet 1, T1 gets first + 8
      // and "VIP 1" first + 20. Inserting a table shifts the ids of those after it.
      tables.push({
        id: first + tables.length,
        store_id: outlet.id,
        name,
        code: `${outlet.name}-${name}`.toLowerCase().replaceAll(' ', ''),
        table_type: shapes[capacity]!,
        table_group_id: group.id,
        capacity,
        surcharge_enabled: false,
        surcharge_calculation: 'percentage',
        surcharge_value: 0,
        minimum_spend_enabled: false,
        minimum_spend: 0,
        active: true,
        ...area.each,
      });
    }
    return group;
  });
  return { tables, tableGroups };
}

/**
 * Matches courses by category name; a name that the catalog lacks adds nothing and raises no
 * error.
 */
function itemsOf(catalog: Catalog, courses: string[]): number[] {
  const categories = catalog.categories.filter(row => courses.includes(row.name)).map(row => row.id);
  return catalog.items.filter(item => categories.includes(item.category_id!)).map(item => item.id);
}
