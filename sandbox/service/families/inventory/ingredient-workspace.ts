/*
 * Reads and writes ingredients, and the recipes that say how much of each goes into an item. A
 * recipe has two parts: the base lines, kept through `saveRecipe`, and `ratio-groups`, which
 * belong to a choice of the item. Each write is followed by what depends on it: recipes and
 * changed ingredients renew costs, and a new initial quantity goes through `setInitial` to the
 * stock book. The checks of amounts come before the first write.
 */
import type { Context } from 'hono';
import type { ItemRatio, RatioGroup } from '../../../../src/backoffice/inventory/ingredients/ratio-records';
import { quantity } from '../../../../src/shared/quantity';
import type { RecipeLine } from '../../../../src/shared/records';
import type { SentTo } from '../../../../src/shared/requests/service';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { recipeOf, renewCosts, renewCostsWith } from '../../goods-costs';
import { bodyFields, queryOf } from '../../request-body';
import type { Received } from '../../routes';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { bookStock } from '../../stock-book';
import { saveRecipe } from '../catalog/item-recipe';

const PATH = '/api/ingredient-workspace';

/** The ingredients and what they go into, as their own pages write them. */
export const ingredientWorkspace: Family = service => {
  const { records } = service;
  // Checks the right first, then the item. An item that doesn't exist and one whose store isn't
  // granted can end in the same answer, which doesn't tell which it was.
  const itemFor = (c: Context<RequestContext>, action: 'read' | 'update') => {
    requireRight(c.var.account, 'items', action);
    const item = records.get<KeptRow<'items'>>('items', Number(c.req.param('id')));
    if (!item || !requireStore(c.var.account, item.store_id)) throw notFound('This item');
    return item;
  };
  const ingredientFor = (c: Context<RequestContext>, id: unknown) => {
    const row = records.get<IngredientRow>('ingredients', Number(id));
    if (!row || !requireStore(c.var.account, row.store_id)) throw notFound('This ingredient');
    return row;
  };
  // Serves the reading route and the answer after saving, so the page gets back what was kept
  // rather than what it sent.
  const ratiosOf = (item: Row) => ({
    base: recipeOf(service, item).map(lineOf),
    groups: records
      .list<Row & RatioGroup>('ratio-groups', { where: { item_id: item.id } })
      .map(({ choice_kind, choice_id, ingredients }) => ({ choice_kind, choice_id, ingredients })),
  });

  return newRoutes()
    .get(`${PATH}/recipes`, c => {
      requireRight(c.var.account, 'items', 'read');
      const store = listedStores(c.var.account, queryOf(c).store_id);
      const base = records.list<Row & RecipeLine & { item_id: number }>('item-recipes', { store });
      return {
        data: records.list<Row & RatioGroup & { item_id: number }>('ratio-groups', { store }),
        base: base.map(row => ({ ...lineOf(row), item_id: row.item_id })),
      };
    })
    .get(`${PATH}/recipes/:id{\\d+}`, c => ({ data: ratiosOf(itemFor(c, 'read')) }))
    .put(`${PATH}/recipes/:id{\\d+}`, async c => {
      const item = itemFor(c, 'update');
      const { base = [], groups = [] } = (await bodyFields(c)) as Partial<ItemRatio>;
      // Base and groups are checked as one flat list before anything is removed.
      requireAmounts([base, ...groups.map(({ ingredients }) => ingredients)].flat());
      records.together(() => {
        saveRecipe(service, item, base.map(lineOf));
        // The groups sent replace all the old ones; none is matched or merged. Leaving `groups`
        // out therefore clears them, as an empty list does.
        for (const row of records.list('ratio-groups', { where: { item_id: item.id } }))
          records.remove('ratio-groups', row);
        const { id: item_id, store_id, company_id } = item;
        for (const { choice_kind, choice_id, ingredients } of groups)
          records.create('ratio-groups', { choice_kind, choice_id, ingredients, item_id, store_id, company_id });
        // Comes last, when both the base lines and the groups are the new ones.
        renewCosts(service, item_id);
      });
      return { data: ratiosOf(item) };
    })
    .post(`${PATH}/ingredients`, async c => {
      requireRight(c.var.account, 'ingredients', 'create');
      const body = await bodyFields(c);
      const fields = ingredientFields(body);
      const store_id = requireStore(c.var.account, body.store_id);
      const { company_id } = c.var.account.user;
      // A new ingredient has had no movements, so what is there now equals what was there at
      // first.
      const stock_quantity = fields.initial_quantity;
      c.status(201);
      return {
        data: records.create<IngredientRow>('ingredients', { ...fields, stock_quantity, store_id, company_id }),
      };
    })
    .patch(`${PATH}/ingredients/:id{\\d+}`, async c => {
      requireRight(c.var.account, 'ingredients', 'update');
      const row = ingredientFor(c, c.req.param('id'));
      // What it is counted in can't change under what was counted.
      const { initial_quantity, unit_id: _kept, ...fields } = ingredientFields(await bodyFields(c));
      records.together(() => {
        // The initial quantity is kept out of `fields`, because it must move the stock too.
        // `setInitial` starts from the row that `change` returns, not from the older one.
        setInitial(service, records.change('ingredients', row, fields), initial_quantity);
        renewCostsWith(service, row.id);
      });
      // Read again, since booking and renewing costs come after the row in hand.
      return { data: records.get<IngredientRow>('ingredients', row.id)! };
    })
    .post(`${PATH}/bulk`, async c => {
      requireRight(c.var.account, 'ingredients', 'update');
      const { ids = [], kind, value } = (await bodyFields(c)) as Partial<SentTo<'POST /api/ingredient-workspace/bulk'>>;
      // Only an initial quantity may be below 0; a warning threshold may not.
      const amount = amountOf(value, kind === 'initial');
      records.together(() => {
        // `map` looks up and checks all ids before the loop changes the first row, so one wrong id
        // refuses the request before any write.
        for (const row of ids.map(id => ingredientFor(c, id)))
          if (kind === 'initial') setInitial(service, row, amount);
          else records.change('ingredients', row, { low_stock_threshold: amount, inventory_warning_enabled: true });
      });
      return { data: { changed: ids.length } };
    });
};

type IngredientRow = KeptRow<'ingredients'>;

/**
 * Drops what else a stored row or a sent line carries, such as its own id.
 */
const lineOf = ({ ingredient_id, quantity }: RecipeLine): RecipeLine => ({ ingredient_id, quantity });

function requireAmounts(lines: readonly RecipeLine[]): void {
  // Written as "not above 0" so that a missing quantity or NaN is refused as well; `quantity <= 0`
  // would let both through.
  if (lines.some(line => !line.ingredient_id || !(line.quantity > 0)))
    throw new ServiceError(422, 'INVALID_RATIO', 'Each ingredient needs a quantity above 0.');
}

/**
 * Shared by creating and changing, so a change has to send the whole set of fields too: without a
 * name or unit it is refused, and a category left out becomes null.
 */
function ingredientFields(body: Received<'POST /api/ingredient-workspace/ingredients'>) {
  const { name, sku, category_id, unit_id } = body;
  if (!String(name ?? '').trim() || !unit_id)
    throw new ServiceError(422, 'MISSING_FIELD', 'An ingredient needs a name and a unit.');
  return {
    name: String(name),
    sku: String(sku ?? ''),
    category_id: category_id ? Number(category_id) : null,
    unit_id: Number(unit_id),
    cost_per_unit: amountOf(body.cost_per_unit),
    initial_quantity: amountOf(body.initial_quantity, true),
    inventory_warning_enabled: body.inventory_warning_enabled === true,
    low_stock_threshold: amountOf(body.low_stock_threshold),
  };
}

/**
 * Null and an empty text count as 0, but a value left out becomes NaN and is refused. -3 passes
 * only with `mayBeNegative`.
 */
function amountOf(value: unknown, mayBeNegative = false): number {
  const amount = Number(value);
  if (Number.isFinite(amount) && (amount >= 0 || mayBeNegative)) return amount;
  throw new ServiceError(422, 'INVALID_NUMBER', 'Amounts must be numbers of 0 or more.');
}

/** What was there at first moves what is there now by the same amount. */
function setInitial(service: Service, row: IngredientRow, initial_quantity: number): void {
  // An ingredient without an initial quantity is measured from its present stock. Example: 10 at
  // first, 7 now, and the first should have been 12: the difference of 2 is booked, which brings
  // the stock to 9.
  const before = Number(row.initial_quantity ?? row.stock_quantity ?? 0);
  const difference = quantity(initial_quantity - before);
  bookStock(service, 'initial', [{ type: 'ingredients', id: row.id, quantity: difference }]);
  // Booking may have changed the row, so it is read again and written only if the initial quantity
  // isn't right yet.
  const now = service.records.get<IngredientRow>('ingredients', row.id)!;
  if (now.initial_quantity !== initial_quantity) service.records.change('ingredients', now, { initial_quantity });
}
