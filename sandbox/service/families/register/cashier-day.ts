import type { Context } from 'hono';
import type { BookkeepingEntry, ExpenseType } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { momentOf } from '../../device-work';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext } from '../../service';

/** The outlet's small books, which cashiers keep beside the bills. */
export const cashierDay: Family = service => {
  const { records } = service;
  const record = async (c: Context<RequestContext>, type: string) => {
    const { user } = c.var.account;
    const fields = await bodyFields(c);
    const store_id = requireStore(c.var.account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
    const own = { store_id, company_id: user.company_id, staff_id: user.id, staff_name: user.name };
    const occurred_at = fields.occurred_at ?? momentOf(service, c);
    return c.json({ data: records.create(type, { ...fields, ...own, occurred_at }) }, 201);
  };
  return newRoutes()
    .on('GET', ['/api/bookkeeping', '/api/pos/bookkeeping'], c => {
      const store = requireStore(c.var.account, c.req.query('store_id'));
      const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', { store, sort: '-id' });
      const sum = (type: string) =>
        entries
          .filter(({ entry_type }) => entry_type === type)
          .reduce((total, { amount }) => total + Number(amount), 0);
      const summary = { income: sum('income'), expenditure: sum('expenditure') };
      return c.json({
        data: {
          entries,
          categories: [],
          expenses: records.list<ExpenseType & Row>('expense-types', { store }),
          payment_methods: records.get('payment-methods', store ?? 0)?.methods ?? [],
          summary: { ...summary, net: summary.income - summary.expenditure },
        },
      });
    })
    .on('POST', ['/api/bookkeeping/entries', '/api/pos/bookkeeping/entries'], c => record(c, 'bookkeeping-entries'))
    .post('/api/bookkeeping/expenses', c => record(c, 'expense-types'));
};
