import type { ReportChoice } from '../../../../src/shared/reports/report-reply';
import type { Ask } from '../../rows/reports';

/** A sales type also has the orders of the multi-menus below it. */
export const OF_SALES_TYPE = `(@sales_type = '' OR sales_type_id = CAST(@sales_type AS INTEGER) OR sales_type_id IN (
  SELECT id FROM sales_types WHERE body ->> '$.multi_menu.parent_sales_type_id' = CAST(@sales_type AS INTEGER)))`;

/**
 * 'none' keeps orders whose sales type is not a multi-menu; any other value is cast to the id of
 * one.
 */
export const OF_MULTI_MENU = `(@multi_menu = '' OR iif(@multi_menu = 'none',
  sales_type_id NOT IN (SELECT id FROM sales_types WHERE body ->> 'multi_menu' IS NOT NULL),
  sales_type_id = CAST(@multi_menu AS INTEGER)))`;

/**
 * A multi-menu brings its parent's name along; a plain sales type has no parent, and the LEFT JOIN
 * keeps it with NULL there.
 */
const typesWhere = (condition: string) => `SELECT own.id, own.body ->> 'name' AS name,
    parent.body ->> 'name' AS sales_type_name
  FROM sales_types AS own
    LEFT JOIN sales_types AS parent ON parent.id = own.body ->> '$.multi_menu.parent_sales_type_id'
  WHERE own.store_id = @store AND own.delete_time IS NULL AND own.body ->> 'multi_menu' ${condition} ORDER BY own.id`;

/** What orders can be narrowed down by. */
export function orderChoices(ask: Ask) {
  // The id 'none' is no row of the table but the special value that OF_MULTI_MENU tests for, so
  // both must change together.
  return {
    sales_types: ask<ReportChoice>(typesWhere('IS NULL')),
    multi_menus: [{ id: 'none', name: 'No multi-menu' }, ...ask<ReportChoice>(typesWhere('IS NOT NULL'))],
  };
}
