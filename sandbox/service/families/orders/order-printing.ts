/*
 * Builds what is printed of an order: receipt data from the order and its outlet's records, and
 * tickets split over the kitchen printers. Handlers get the order through ownOrder, then sourceOf
 * or kitchenOf collects the records that the shared print code needs. documentOf, sourceOf and
 * kitchenOf are exported and take no request, so a document can also be built outside these
 * routes.
 */
import {
  buildReceiptData,
  type DocumentRequest,
  type ReceiptSource,
} from '../../../../src/print/document/build-receipt-data';
import type { ReceiptData, ReceiptProfile } from '../../../../src/print/document/receipt-data';
import { kitchenPrinterMatches } from '../../../../src/print/kitchen/kitchen-route-rule';
import { kitchenTickets } from '../../../../src/print/kitchen/kitchen-tickets';
import type {
  CashierProfile,
  Category,
  Combo,
  Item,
  KitchenRevision,
  PrintPlan,
  Store,
  User,
} from '../../../../src/shared/records';
import { requireRight } from '../../access';
import type { Account } from '../../accounts';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { mailText } from '../../mail-text';
import { recordPrint } from '../../print-jobs';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { logosOf } from '../settings/branding';
import { ownOrder } from './orders';

/** What a document of an order says, which kitchen printers it goes to, and the way to the outlet's LAN printers. */
export const orderPrinting: Family = service =>
  newRoutes()
    .get('/api/orders/:id{-?\\d+}/receipt', c => {
      requireRight(c.var.account, 'orders', 'read');
      const { type, route_id, line_ids, kitchen_revision } = c.req.query();
      const lineIds = ids(line_ids);
      const data = asked(() =>
        buildReceiptData(sourceOf(service, ownOrder(service, c), c.var.account), { type, lineIds, routeId: route_id }),
      );
      // For a revision the finished document also names the lines it is about; otherwise the field
      // isn't set here.
      if (kitchen_revision) data.document.kitchen_revision_line_ids = lineIds;
      return { data };
    })
    .get('/api/orders/:id{-?\\d+}/kitchen-print-plan', c => {
      const order = ownOrder(service, c);
      const chosen = ids(c.req.query('line_ids'));
      const lines = order.lines.filter(({ id }) => !chosen.length || chosen.includes(id));
      const { plans, categories } = kitchenOf(service, order);
      return { data: { jobs: kitchenTickets({ ...order, lines }, plans, categories) } };
    })
    .post('/api/orders/:id{-?\\d+}/kitchen-revision-plan', async c => {
      const revision = (await bodyFields(c)) as unknown as KitchenRevision;
      const { plans, categories } = kitchenOf(service, ownOrder(service, c));
      // Each printer plan gets a copy of the revision with only the changes it matches, and plans
      // without one drop out. Of two changes, a drink and a soup, a printer for drinks gets a job
      // with the drink alone.
      const jobs = plans
        .map(plan => ({
          route_id: plan.id,
          selection: {
            ...revision,
            changes: revision.changes.filter(change => kitchenPrinterMatches(plan, change, categories)),
          },
        }))
        .filter(({ selection }) => selection.changes.length);
      // enabled with no jobs means that the outlet has kitchen printers but none of them takes
      // these changes.
      return { data: { enabled: plans.length > 0, jobs } };
    })
    .post('/api/orders/:id{-?\\d+}/receipt/print-lan', async c => {
      requireRight(c.var.account, 'orders', 'read');
      recordPrint(service, ownOrder(service, c), await bodyFields(c));
      return { data: { printed: true } };
    })
    .post('/api/orders/:id{-?\\d+}/receipt/email', async c => {
      const order = ownOrder(service, c);
      const { email } = await bodyFields(c);
      // Checks only the form: 'a@b' passes, while text without an @ or with a space in it is
      // refused.
      if (!/^\S+@\S+$/.test(String(email))) throw new ServiceError(422, 'INVALID_EMAIL', 'This is no e-mail address.');
      service.sendMail({ to: String(email), text: mailText(c, 'Invoice {order}', { order: order.order_number }) });
      return { message: `Invoice queued for ${email}.` };
    });

/** A document that the order may not have is refused with the reason. */
function asked<Result>(build: () => Result): Result {
  try {
    return build();
  } catch (failure) {
    throw new ServiceError(409, 'DOCUMENT_REFUSED', (failure as Error).message);
  }
}

/** A document as the service prints it by itself. */
export function documentOf(
  service: Service,
  order: OrderRow,
  user: Account['user'],
  request: DocumentRequest,
): ReceiptData {
  // Takes a user instead of a whole account, and lets failures through as they are, without the
  // 409 of asked.
  return buildReceiptData(sourceOf(service, order, { user }), request);
}

/**
 * Gathers what buildReceiptData reads, with items, combos and categories limited to the order's
 * store. The store itself must exist, while a missing company becomes an empty object.
 */
export function sourceOf(service: Service, order: OrderRow, { user }: Pick<Account, 'user'>): ReceiptSource {
  const { records } = service;
  const own = { store: order.store_id };
  const store = records.get<Store & Row>('stores', order.store_id)!;
  return {
    order,
    store,
    branding: logosOf(service, store),
    company: records.get('companies', order.company_id!) ?? {},
    user: user as unknown as User,
    cashierProfile: profileOf(service, order),
    receiptProfile: records.get('receipt-profiles', order.store_id) as ReceiptProfile | undefined,
    items: records.list<Item & Row>('items', own),
    combos: records.list<Combo & Row>('combos', own) as ReceiptSource['combos'],
    categories: records.list<Category & Row>('categories', own),
  };
}

interface Kitchen {
  plans: PrintPlan[];
  categories: Category[];
  /** It gets its tickets without anybody's press. */
  isAutomatic: boolean;
}

/**
 * Joins the kitchen's plans and the option routes into one list; an outlet without option routes
 * gives just the first. It reads printers and print_rules at once, so the outlet must have a
 * cashier profile.
 */
export function kitchenOf(service: Service, order: OrderRow): Kitchen {
  const { printers, print_rules } = profileOf(service, order);
  const { kitchen, kitchen_option_routes = [] } = printers;
  const categories = service.records.list<Category & Row>('categories', { store: order.store_id });
  const isAutomatic = !!print_rules.auto_kitchen_ticket_after_approval;
  return { plans: [...kitchen, ...kitchen_option_routes], categories, isAutomatic };
}

/**
 * Cashier profiles are kept under the id of their store, so the order's store_id finds the right
 * one.
 */
function profileOf({ records }: Service, { store_id }: OrderRow): CashierProfile {
  return records.get('cashier-profiles', store_id) as unknown as CashierProfile;
}

/**
 * '3,5,' gives 3 and 5. A missing list gives an empty array, which the kitchen print plan takes as
 * all lines of the order.
 */
function ids(list: string | undefined): number[] {
  return (list ?? '').split(',').filter(Boolean).map(Number);
}
