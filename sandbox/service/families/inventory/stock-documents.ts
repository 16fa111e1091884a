/*
 * Serves the life of a stock document: written as a draft, finished by booking its moves, and
 * withdrawn by taking those moves back. The routes are the same for each kind; a DocumentKind
 * supplies the path, the reading of the form and the moves. Creating and editing can finish the
 * document in the same request, and then run inside one records.together with the booking. Booked
 * stock carries a source made of type and id, which is how a withdrawal finds what to undo. The
 * helpers below the routes check lines, add up totals and copy a supplier into the document.
 */
import type { Context } from 'hono';
import type { MovementType } from '../../../../src/backoffice/inventory/goods/goods-records';
import { money } from '../../../../src/shared/money/money';
import { quantity } from '../../../../src/shared/quantity';
import type { StoredDocument } from '../../../../src/shared/stock/document-form';
import type { StockLine } from '../../../../src/shared/stock/line-sheet';
import { listedStores, requireRight, requireStore } from '../../access';
import { followDeliveries } from '../../delivered-costs';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { newRoutes, type RequestContext, type Routes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { bookStock, type StockMove, type StockRow, takeBackStock } from '../../stock-book';
import type { Fields } from '../../store/records';

/** What documents of goods and of ingredients have in common. */
interface SharedDocument extends StoredDocument {
  movement_type: MovementType;
  posted_time?: number;
  posted_by_name?: string;
  poster_name?: string;
  creator_name?: string;
  /**
   * This and the two totals come from totalsOf whenever lines are written, so lists can show them
   * without the lines.
   */
  item_count: number;
  total_quantity: number;
  total_amount: number;
  lines: StockLine[];
}

export interface StockDocument extends SharedDocument, Row {}

/** What is special about the documents of ingredients, and about those of goods. */
export interface DocumentKind<Document extends SharedDocument> {
  path: string;
  /** Of their rows. */
  type: string;
  /** What its form says, checked; lines with the names of what they move. */
  read(service: Service, body: Fields): Partial<Document> & Pick<Document, 'movement_type' | 'lines'>;
  /** What finishing it does. */
  moves(service: Service, document: Document): StockMove[];
  /** Its lines hold what was counted, not what moves. */
  isCount?(document: Document): boolean;
  /** More fields that lists are asked by. */
  filter?: (query: Record<string, string>) => Fields;
}

/**
 * Movements that are neither in nor out, such as a count, are numbered with ADJ.
 */
const PREFIXES: Record<string, string> = { in: 'IN', out: 'OUT' };

/** Documents that are written, finished once, and withdrawn once. */
export function documentRoutes(service: Service, kind: DocumentKind<SharedDocument>): Routes {
  const { records } = service;
  const { path, type } = kind;
  // Booking and withdrawing must build the same text, or a withdrawal would not find the rows of
  // its document.
  const source = ({ id }: Row) => `${type} ${id}`;
  // A document that does not exist and one without a permitted store end in the same reply.
  const own = (c: Call): StockDocument => {
    const document = records.get<StockDocument>(type, Number(c.req.param('id')));
    if (!document || !requireStore(c.var.account, document.store_id)) throw notFound('This document');
    return document;
  };
  // Guards editing and deleting: once a document is finished its stock has moved, and changing its
  // lines would no longer match what was booked.
  const draft = (c: Call): StockDocument => {
    const document = own(c);
    if (document.status === 'draft') return document;
    throw new ServiceError(409, 'DOCUMENT_FINISHED', 'Somebody has finished this document already. Open it again.');
  };
  // Checks before it books, and books before it marks the document as posted. Both callers run it
  // inside records.together.
  const finish = (c: Call, document: StockDocument): StockDocument => {
    if (!document.lines.length) throw new ServiceError(422, 'NO_LINES', 'A document needs a line to be finished.');
    const moves = kind.moves(service, document);
    // A line could name stock of another outlet, so the moved rows themselves are asked where they
    // belong.
    if (moves.some(move => outletOf(service, move) !== document.store_id)) throw notFound('This stock');
    if (document.movement_type === 'in') {
      // Moves and lines are matched by place: a kind must return one move for each line, in the
      // same order.
      const priced = moves.map((move, place) => ({ ...move, unit_cost: document.lines[place]!.unit_cost }));
      followDeliveries(service, moves, () => bookStock(service, source(document), priced));
    } else bookStock(service, source(document), moves);
    const { name } = c.var.account.user;
    // The line takes the amount that moved. A count that finds 100 fewer at a cost of 3500 is kept
    // as -100 and -350000. This is stored for counts; other documents keep their lines as they
    // are.
    const lines = document.lines.map((line, index) => withQuantity(line, moves[index]!.quantity));
    return records.change(type, document, {
      ...(kind.isCount?.(document) && { lines, ...totalsOf(lines) }),
      status: 'posted',
      posted_time: service.now(),
      posted_by_name: name,
      poster_name: name,
      operator_name: name,
    });
  };

  return newRoutes()
    .get(path, c => {
      requireRight(c.var.account, 'inventory', 'read');
      const where = (kind.filter?.(c.req.query()) ?? {}) as Record<string, string[]>;
      const store = listedStores(c.var.account, c.req.query('store_id'));
      // Newest document first; the lines are left out below to keep the list short.
      const documents = records.list<StockDocument>(type, { store, where, sort: '-document_time' });
      return c.json({ data: documents.map(({ lines: _lines, ...listed }) => listed) });
    })
    .get(`${path}/:id{\\d+}`, c => {
      requireRight(c.var.account, 'inventory', 'read');
      return c.json({ data: own(c) });
    })
    .post(path, async c => {
      requireRight(c.var.account, 'inventory', 'create');
      const body = await bodyFields(c);
      const store_id = requireStore(c.var.account, body.store_id)!;
      const { company_id, name } = c.var.account.user;
      const data = records.together(() => {
        const fields = kind.read(service, body);
        // What the service decides stands after the fields of the form, so a form cannot set
        // another store or start as posted.
        const made = records.create<StockDocument>(type, {
          ...fields,
          ...totalsOf(fields.lines),
          store_id,
          company_id,
          status: 'draft',
          creator_name: name,
          operator_name: name,
        });
        // The number contains the id, so the row has to be created first and named afterwards: id
        // 42 of store 1 coming in gives IN-1-00042. Longer ids are not cut.
        const document_number = `${PREFIXES[fields.movement_type] ?? 'ADJ'}-${store_id}-${String(made.id).padStart(5, '0')}`;
        const named = records.change(type, made, { document_number });
        return body.status === 'posted' ? finish(c, named) : named;
      });
      return c.json({ data }, 201);
    })
    .patch(`${path}/:id{\\d+}`, async c => {
      requireRight(c.var.account, 'inventory', 'update');
      const body = await bodyFields(c);
      const data = records.together(() => {
        const fields = kind.read(service, body);
        const changes = { ...fields, ...totalsOf(fields.lines), operator_name: c.var.account.user.name };
        // The draft is looked up here and not earlier, so a document finished in the meantime is
        // refused with a 409.
        const changed = records.change(type, draft(c), changes);
        return body.status === 'posted' ? finish(c, changed) : changed;
      });
      return c.json({ data });
    })
    .delete(`${path}/:id{\\d+}`, c => {
      requireRight(c.var.account, 'inventory', 'delete');
      records.remove(type, draft(c));
      return c.body(null, 204);
    })
    .post(`${path}/:id{\\d+}/withdraw`, c => {
      requireRight(c.var.account, 'inventory', 'update');
      const document = own(c);
      // Imported history is refused as well, along with drafts and what was withdrawn before.
      if (document.status !== 'posted' || document.withdrawn_time || document.imported_history)
        throw new ServiceError(409, 'NOT_FINISHED', 'Only a finished document can be withdrawn, and only once.');
      const data = records.together(() => {
        // Read before takeBackStock runs, since these rows tell which stock came in with a cost.
        const rows = records.list<Row & StockRow>('stock-rows', { where: { source: source(document) } });
        const delivered = rows
          .filter(({ unit_cost }) => unit_cost)
          .map(row => ({ type: row.stocked, id: row.stocked_id }));
        followDeliveries(service, delivered, () => takeBackStock(service, source(document)));
        const operator_name = c.var.account.user.name;
        return records.change(type, document, { status: 'cancelled', withdrawn_time: service.now(), operator_name });
      });
      return c.json({ data });
    });
}

type Call = Context<RequestContext>;

/** Sizes and variants are where their item is. */
function outletOf({ records }: Service, { type, id }: StockMove): unknown {
  const row = records.get(type, id);
  // A size or variant without a store of its own is traced through item_id. If nothing is found
  // the result differs from the document's store, and finish refuses it.
  return row?.store_id ?? records.get('items', Number(row?.item_id ?? 0))?.store_id;
}

export function totalsOf(
  lines: readonly StockLine[],
): Pick<StockDocument, 'item_count' | 'total_quantity' | 'total_amount'> {
  // Rounds the sum and not its parts, so small differences do not add up over many lines.
  const sum = (amount: (line: StockLine) => number) => lines.reduce((total, line) => total + amount(line), 0);
  return {
    item_count: lines.length,
    total_quantity: quantity(sum(line => line.quantity)),
    total_amount: money(sum(line => line.quantity * line.unit_cost)),
  };
}

/** A line as forms send it, with its amounts as numbers. */
export function readLine(line: Fields, mayBeNegative = false): StockLine & Fields {
  const [amount, unit_cost] = [Number(line.quantity), Number(line.unit_cost)];
  // Written as !(unit_cost >= 0) because that also catches NaN, which unit_cost < 0 would let
  // through.
  if (!Number.isFinite(amount) || !(unit_cost >= 0) || (amount < 0 && !mayBeNegative))
    throw new ServiceError(422, 'INVALID_LINE', 'Each line needs a quantity and a price of 0 or more.');
  return withQuantity({ ...line, quantity: amount, unit_cost }, amount);
}

/**
 * Keeps quantity and total_amount in step; a total sent by a form is overwritten.
 */
function withQuantity<Line extends StockLine>(line: Line, amount: number): Line {
  return { ...line, quantity: quantity(amount), total_amount: money(amount * line.unit_cost) };
}

/** Its supplier as it is now: the document keeps it so. */
export function supplierOf({ records }: Service, id: unknown): Partial<StoredDocument> {
  const supplier = id ? records.get<KeptRow<'suppliers'>>('suppliers', Number(id)) : undefined;
  // No id means no supplier and gives nulls below; an id that leads nowhere is an error.
  if (id && !supplier) throw notFound('This supplier');
  const { name, phone, email } = supplier ?? {};
  return {
    supplier_id: supplier?.id ?? null,
    supplier_name: name ?? null,
    supplier_phone: phone ?? null,
    supplier_email: email ?? null,
  };
}
