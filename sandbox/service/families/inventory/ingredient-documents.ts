/*
 * Books ingredient stock in two ways: by documents of several lines, and by single movements. For
 * documents, `kind` tells `documentRoutes` how to read a body and which stock moves follow from
 * it. A single movement is checked, kept and booked right here. In both, the sent quantity is
 * turned into a signed one by a table: `REASONS` for documents, `MOVEMENTS` for movements.
 */
import type { IngredientDocument } from '../../../../src/backoffice/inventory/ingredients/ingredient-document-editor';
import { requireRight, requireStore } from '../../access';
import { followDeliveries } from '../../delivered-costs';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { bookStock, type StockMove } from '../../stock-book';
import type { Fields } from '../../store/records';
import { type DocumentKind, documentRoutes, readLine, supplierOf } from './stock-documents';

/** Which list a document is in, and which way it moves stock. */
const REASONS: Record<string, { movement_type: IngredientDocument['movement_type']; direction: 1 | -1 }> = {
  purchase: { movement_type: 'in', direction: 1 },
  return: { movement_type: 'out', direction: -1 },
  loss: { movement_type: 'adjustment', direction: -1 },
  profit: { movement_type: 'adjustment', direction: 1 },
};

/** What came in, went out, was lost or found of the ingredients. */
export const ingredientDocuments: Family = service => documentRoutes(service, kind);

const kind: DocumentKind<IngredientDocument> = {
  path: '/api/ingredient-workspace/documents',
  type: 'ingredient-documents',
  read(service, body) {
    // The reason alone decides `movement_type`; one sent in the body isn't looked at.
    const reason = REASONS[String(body.ingredient_reason)];
    if (!reason) throw new ServiceError(422, 'INVALID_REASON', 'Choose why the stock changes.');
    const { ingredient_reason, document_time, notes = '' } = body;
    // `namesOf` is spread last, so its id and names win over those of the line. The names are
    // written into the document, which can then be shown without looking up its ingredients.
    const lines = ((body.lines ?? []) as Fields[]).map(line => ({ ...readLine(line), ...namesOf(service, line) }));
    const { movement_type } = reason;
    return {
      movement_type,
      ingredient_reason: String(ingredient_reason),
      document_time: Number(document_time),
      notes: String(notes),
      lines,
      ...supplierOf(service, body.supplier_id),
    };
  },
  // A loss of 3 becomes a move of -3, a purchase of 3 one of +3. `read` has refused unknown
  // reasons, so the entry exists.
  moves: (_service, { ingredient_reason, lines }) =>
    lines.map(line => ({
      type: 'ingredients',
      id: line.ingredient_id,
      quantity: line.quantity * REASONS[String(ingredient_reason)]!.direction,
    })),
};

function namesOf(service: Service, { ingredient_id }: Fields) {
  const ingredient = ingredientOf(service, ingredient_id);
  const symbol = service.records.get<KeptRow<'units'>>('units', Number(ingredient.unit_id))?.symbol;
  return { ingredient_id: ingredient.id, ingredient_name: ingredient.name, unit_name: symbol };
}

function ingredientOf({ records }: Service, id: unknown): KeptRow<'ingredients'> {
  const ingredient = records.get<KeptRow<'ingredients'>>('ingredients', Number(id));
  if (!ingredient) throw notFound('This ingredient');
  return ingredient;
}

/** Movements take away what they say, but for stock that comes in and what was written with its sign. */
const MOVEMENTS: Record<string, 1 | -1> = { in: 1, out: -1, waste: -1, adjustment: 1, transfer: -1 };

/** A single movement, without a document. */
export const ingredientMovements: Family = service =>
  newRoutes().post('/api/inventory/movements', async c => {
    requireRight(c.var.account, 'inventory', 'create');
    const { ingredient_id, movement_type, quantity, unit_cost, notes } = await bodyFields(c);
    const ingredient = ingredientOf(service, ingredient_id);
    // The store that counts is the one the ingredient belongs to, not one named in the body.
    requireStore(c.var.account, ingredient.store_id);
    const direction = MOVEMENTS[String(movement_type)];
    // `Number('')` would be 0, so a blank quantity is made NaN and refused below. A written 0
    // passes, and so does a negative number: an adjustment of -2 books -2, while waste of 5 books
    // -5.
    const amount = String(quantity ?? '').trim() === '' ? Number.NaN : Number(quantity);
    if (!direction || !Number.isFinite(amount))
      throw new ServiceError(422, 'INVALID_MOVEMENT', 'Say what moves, and how much.');
    const data = service.records.together(() => {
      const { id, store_id, company_id } = ingredient;
      // An emptied cost is kept as null on the movement, but booked as 0 when goods come in.
      const cost = unit_cost === '' ? null : Number(unit_cost);
      const kept = { ingredient_id: id, movement_type, quantity: amount, unit_cost: cost, notes, store_id, company_id };
      // The movement has to exist first, because its id is part of the name under which the stock
      // is booked.
      const movement = service.records.create('inventory-movements', kept);
      const move = { type: 'ingredients' as const, id, quantity: amount * direction };
      const book = (moved: StockMove) => bookStock(service, `inventory-movements ${movement.id}`, [moved]);
      // Only stock that comes in carries a cost. Its booking is handed over as a function, so that
      // `followDeliveries` decides when it runs.
      if (movement_type === 'in') followDeliveries(service, [move], () => book({ ...move, unit_cost: cost ?? 0 }));
      else book(move);
      return movement;
    });
    c.status(201);
    return { data };
  });
