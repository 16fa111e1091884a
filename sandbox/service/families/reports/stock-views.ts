import { UNIT_RATIOS } from '../../../../src/shared/stock/goods-cost';

const CLOCK = `coalesce(ingredient_documents.body ->> 'document_time', item_documents.body ->> 'document_time',
  moved.body ->> 'create_time')`;

const lines = (type: string, name: string) => `SELECT document.store_id, '${name}' AS stock_type,
    document.body ->> 'document_time' AS time, document.body ->> 'supplier_id' AS supplier_id,
    document.body ->> 'movement_type' AS movement_type, line.value ->> 'quantity' AS quantity,
    line.value ->> 'total_amount' AS amount
  FROM ${type} AS document, json_each(document.body, '$.lines') AS line
  WHERE document.delete_time IS NULL AND document.body ->> 'status' = 'posted'`;

/** What one costs that is sold, and how much of its stock that takes: as `stockCost` has it. */
const ITEM_COST = `CASE items.body ->> 'cogs_source' WHEN 'recipe' THEN items.body ->> 'cogs_per_unit'
  ELSE items.body ->> 'cost_price' END`;
const UNIT_RATIO = `CASE WHEN items.body ->> 'stock_unit' = items.body ->> 'selling_unit' THEN 1
  ELSE CASE coalesce(items.body ->> 'selling_unit', 'g') || ' ' || lower(trim(items.body ->> 'stock_unit'))
  ${UNIT_RATIOS.map(([sold, stock, ratio]) => `WHEN '${sold} ${stock}' THEN ${ratio}`).join(' ')} END END`;
const PER_SALE = `CASE WHEN items.body ->> 'is_weighing_item'
  THEN coalesce(coalesce(nullif(items.body ->> 'quantity_multiplier', 0), 1.0) * ${UNIT_RATIO}, 1) ELSE 1 END`;

/** Whether the recipe of a size or variant is that of a dish as it was sold. */
const OF_CHOICE = `own.body ->> 'item_id' = dish.item_id AND own.delete_time IS NULL
  AND CASE own.body ->> 'choice_kind' WHEN 'option' THEN own.body ->> 'choice_id' = dish.option_id
    ELSE own.body ->> 'choice_id' IN (SELECT value FROM json_each(coalesce(dish.variant_ids, '[]'))) END`;

/** What counting, losing and finding changed, at the cost that was written down with it. */
const losses = (type: string, thing: string) => `SELECT moved.store_id, document.body ->> 'document_time' AS time,
    -(moved.body ->> 'quantity') * coalesce((SELECT line.value ->> 'unit_cost' FROM json_each(document.body, '$.lines') AS line
      WHERE ${thing} = moved.body ->> 'stocked_id'), 0) AS cost
  FROM ${type} AS document
    JOIN stock_rows AS moved ON moved.body ->> 'source' = '${type.replace('_', '-')} ' || document.id
  WHERE moved.delete_time IS NULL AND document.body ->> 'movement_type' NOT IN ('in', 'out')`;

/** A size, a variant and an item can have the same id. */
const OF_GOODS = `CASE moved.body ->> 'stocked' WHEN 'options' THEN line.value ->> 'option_id'
  WHEN 'variants' THEN line.value ->> 'variant_id'
  ELSE iif(coalesce(line.value ->> 'option_id', line.value ->> 'variant_id') IS NULL, line.value ->> 'item_id', NULL) END`;

export const stockViews: Record<string, string> = {
  /** What came and went, and when. What was there before the first of it isn't a movement. */
  stock_movements: `SELECT moved.store_id, moved.body ->> 'stocked' AS stocked, moved.body ->> 'stocked_id' AS stocked_id,
      moved.body ->> 'quantity' AS quantity, ${CLOCK} AS time
    FROM stock_rows AS moved
      LEFT JOIN ingredient_documents ON moved.body ->> 'source' = 'ingredient-documents ' || ingredient_documents.id
      LEFT JOIN item_documents ON moved.body ->> 'source' = 'item-documents ' || item_documents.id
    WHERE moved.delete_time IS NULL AND moved.body ->> 'source' != 'opening'`,
  /** Above 0 for what is gone, below 0 for what was found. */
  stock_losses: `${losses('ingredient_documents', "line.value ->> 'ingredient_id'")}
    UNION ALL ${losses('item_documents', OF_GOODS)}
    UNION ALL SELECT moved.store_id, moved.body ->> 'create_time', -(moved.body ->> 'quantity') * coalesce(own.body ->> 'unit_cost', 0)
      FROM inventory_movements AS own JOIN stock_rows AS moved ON moved.body ->> 'source' = 'inventory-movements ' || own.id
      WHERE moved.delete_time IS NULL AND own.body ->> 'movement_type' IN ('waste', 'adjustment')`,
  /** Lines of finished stock documents. */
  document_lines: `${lines('ingredient_documents', 'Ingredients')} UNION ALL ${lines('item_documents', 'Items')}`,
  /** What dishes were sold, parts of combos included. */
  sold_dishes: `SELECT order_id, store_id, create_time, status, item_id, option_id, variant_ids, quantity FROM sold_lines
    UNION ALL SELECT order_id, store_id, create_time, status, part.value ->> 'item_id', part.value ->> 'option_id',
        part.value ->> 'variant_ids', part.value ->> 'quantity' * quantity
      FROM sold_lines, json_each(combo_items) AS part WHERE combo_items IS NOT NULL`,
  /** What they were made of. A size or variant with a recipe of its own doesn't go by the item's. */
  used_ingredients: `SELECT dish.order_id, dish.store_id, dish.create_time, dish.status,
        line.value ->> 'ingredient_id' AS ingredient_id, line.value ->> 'quantity' * dish.quantity AS quantity
      FROM sold_dishes AS dish JOIN ratio_groups AS own ON ${OF_CHOICE}, json_each(own.body, '$.ingredients') AS line
    UNION ALL SELECT dish.order_id, dish.store_id, dish.create_time, dish.status,
        recipe.body ->> 'ingredient_id', recipe.body ->> 'quantity' * dish.quantity
      FROM sold_dishes AS dish JOIN item_recipes AS recipe ON recipe.body ->> 'item_id' = dish.item_id
      WHERE recipe.delete_time IS NULL AND NOT EXISTS (SELECT 1 FROM ratio_groups AS own WHERE ${OF_CHOICE})`,
  /** Goods with a stock of their own: an item, or one of its sizes or variants. */
  stocked_goods: `SELECT items.store_id, items.body ->> 'category_id' AS category_id, items.body ->> 'sku' AS code,
      items.body ->> 'name' AS name, items.body ->> 'bilingual_name' AS other_name, items.body ->> 'stock_unit' AS unit,
      items.body ->> 'stock_quantity' AS quantity, ${ITEM_COST} / ${PER_SALE} AS cost
    FROM items WHERE delete_time IS NULL AND items.body ->> 'stock_tracking_enabled'
    ${['options', 'variants']
      .map(
        type => `UNION ALL SELECT items.store_id, items.body ->> 'category_id', coalesce(own.body ->> 'sku', items.body ->> 'sku'),
      items.body ->> 'name' || ' · ' || (own.body ->> 'name'), items.body ->> 'bilingual_name',
      coalesce(own.body ->> 'stock_unit', items.body ->> 'stock_unit'), own.body ->> 'stock_quantity',
      coalesce(nullif(own.body ->> 'cogs_per_unit', 0), nullif(own.body ->> 'cost_price', 0), ${ITEM_COST})
    FROM ${type} AS own JOIN items ON items.id = own.body ->> 'item_id'
    WHERE own.delete_time IS NULL AND items.delete_time IS NULL AND own.body ->> 'stock_tracking_enabled'`,
      )
      .join(' ')}`,
  /** Whatever lies in an outlet's store, at the cost of today. */
  stocked_materials: `SELECT store_id, 'Items' AS stock_type, code, name, unit, quantity, cost FROM stocked_goods
    UNION ALL SELECT store_id, 'Ingredients', body ->> 'sku', body ->> 'name',
      (SELECT body ->> 'symbol' FROM units WHERE id = ingredients.body ->> 'unit_id'),
      body ->> 'stock_quantity', body ->> 'cost_per_unit'
    FROM ingredients WHERE delete_time IS NULL`,
};
