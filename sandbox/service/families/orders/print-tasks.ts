/*
 * Lists print jobs, prints one again on request, and reports which kitchen plans take which
 * products. The job routes work on stored rows: a retry sends the outputs kept in the job through
 * printed and writes the result back to the same row. The routing report stores nothing; it runs
 * the items and combos of a store through coverageOf, which asks the shared kitchen route rule,
 * and then counts the outcomes.
 */
import { isLooseCombo, kitchenPrinterMatches } from '../../../../src/print/kitchen/kitchen-route-rule';
import type { CoverageRow } from '../../../../src/print/tasks/kitchen-coverage';
import type { CashierProfile, Category, Combo, Item, PrintPlan } from '../../../../src/shared/records';
import { listedStores, requireRight, requireStore } from '../../access';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { printed } from '../../kitchen-printing';
import type { PrintJobRow } from '../../print-jobs';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';

const WAITING = ['pending', 'printing'];
const FAILED = ['failed', 'interrupted'];
/**
 * History includes the failed jobs too, so one job can appear under two tabs.
 */
const DONE = ['sent', 'cancelled', ...FAILED];
/** Without one, all that wants attention. */
const TABS: Record<string, string[]> = { waiting: WAITING, failed: FAILED, history: DONE };

/** What the service printed on the outlet's LAN printers, and which products its kitchen plans leave out. */
export const printTasks: Family = service => {
  const { records } = service;
  return newRoutes()
    .get('/api/qr-approvals/print-jobs', c => {
      requireRight(c.var.account, 'orders', 'read');
      const { status: tab, limit = '200' } = c.req.query();
      const store = listedStores(c.var.account, c.req.query('store_id'));
      // Counts look at the chosen stores alone, not at the tab or the limit, so the numbers stay
      // the same while somebody switches tabs.
      const count = (status: string) => records.count('print-jobs', { store, where: { status } });
      const counts = { pending: count('pending'), printing: count('printing'), failed: count('failed') };
      // A missing or unknown tab falls back to failed, interrupted, pending and printing jobs.
      const status = TABS[tab ?? ''] ?? [...FAILED, ...WAITING];
      const data = records.list<PrintJobRow>('print-jobs', {
        store,
        where: { status },
        sort: '-id',
        limit: Number(limit),
      });
      return { data, meta: { counts } };
    })
    .post('/api/qr-approvals/print-jobs/:id/retry', async c => {
      requireRight(c.var.account, 'orders', 'update');
      const job = records.get<PrintJobRow>('print-jobs', Number(c.req.param('id')));
      if (!job) throw notFound('This print job');
      requireStore(c.var.account, job.store_id);
      const { paper_checked } = await bodyFields(c);
      // Just the boolean true confirms the check; the text "true" is refused. Printing twice by
      // mistake would have the kitchen cook twice.
      if (paper_checked !== true || !job.can_retry)
        throw new ServiceError(409, 'PRINT_RETRY', 'Check the paper before printing again.');
      const order = records.get<OrderRow>('orders', job.order_id);
      if (!order) throw notFound('This order');
      // The job keeps its id and its outputs are printed as they were stored, for the order as it
      // is now.
      return { data: records.change('print-jobs', job, printed(service, order, job.outputs, c.var.account.user)) };
    })
    .get('/api/qr-approvals/print-routing', c => {
      requireRight(c.var.account, 'items', 'read');
      const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
      const profile = records.get('cashier-profiles', store) as unknown as CashierProfile;
      const categories = records.list<Category & Row>('categories', { store });
      // Option routes may be absent from a profile; where they exist they count as plans like the
      // others.
      const plans = [...profile.printers.kitchen, ...(profile.printers.kitchen_option_routes ?? [])];
      // Takes the kind first and gives back a function for map, so items and combos share one row
      // shape.
      const coverage = (kind: 'item' | 'combo') => (row: (Item | Combo) & Row) => ({
        name: row.name,
        sku: row.sku ?? '',
        kind,
        category_name: categories.find(({ id }) => id === row.category_id)?.name ?? '',
        ...coverageOf(row, kind, plans, categories),
      });
      const data = [
        ...records.list<Item & Row>('items', { store }).map(coverage('item')),
        ...records.list<Combo & Row>('combos', { store }).map(coverage('combo')),
      ];
      const count = (name: string) => data.filter(row => row.coverage === name).length;
      const [unassigned, variant_only] = [count('unassigned'), count('variant_only')];
      // Products with a plan of their own aren't counted here; they are what remains of the list
      // after these three numbers.
      const meta = { unassigned, variant_only, legacy_fallback: count('legacy_fallback'), plans: plans.length };
      return { data, meta };
    });
};

function coverageOf(
  row: (Item | Combo) & Row,
  kind: 'item' | 'combo',
  plans: PrintPlan[],
  categories: Category[],
): Pick<CoverageRow, 'coverage' | 'routes'> {
  // Builds the smallest order line that the route rule can judge: combo 7 without a category
  // becomes { combo_id: 7, category_id: null }.
  const line = { [`${kind}_id`]: row.id, category_id: row.category_id ?? null };
  const taking = plans.filter(plan => kitchenPrinterMatches(plan, line, categories));
  // An empty plan_name also gives way to the printer's name, since || skips empty text.
  const routes = taking.map(({ plan_name, name, type }) => ({ name: plan_name || name, type }));
  const byVariant = plans.some(({ variant_ids }) => variant_ids?.length);
  // A match decides first: a combo that the rule calls loose is reported as a fallback even though
  // a plan takes it.
  if (routes.length) return { coverage: isLooseCombo(line) ? 'legacy_fallback' : 'assigned', routes };
  return { coverage: byVariant ? 'variant_only' : 'unassigned', routes };
}
