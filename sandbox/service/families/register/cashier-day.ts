/*
 * Keeps an outlet's bookkeeping: one read lists the entries of a span with their totals and the
 * categories, expenses and methods to choose from, and two creates add an entry or an expense
 * type. Both creates run through one helper that checks the right, finds the outlet, stamps the
 * row with its staff member and then sets its creation time. Entries take one more step on the
 * way, which checks the amount and copies in the names of account, category and method.
 */
import type { Context } from 'hono';
import type {
  BookkeepingCategory,
  BookkeepingEntry,
  ExpenseType,
  PaymentMethod,
  PaymentMethods,
} from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { momentOf } from '../../device-work';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';

type Call = Context<RequestContext>;

/** The outlet's small books, which cashiers keep beside the bills. */
export const cashierDay: Family = service => {
  const { records } = service;
  // Without a complete function the body's fields are stored as they came, as for expense types.
  const record = async (c: Call, type: string, complete = (fields: Fields, _store: number) => fields) => {
    requireRight(c.var.account, 'finance', 'create');
    const { user } = c.var.account;
    const fields = await bodyFields(c);
    const store_id = requireStore(c.var.account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? 0;
    const own = { store_id, company_id: user.company_id, staff_id: user.id, staff_name: user.name };
    // The fields in own are spread last, so a body that names another outlet, company or staff
    // member can't override the account's.
    const made = records.create(type, { ...complete(fields, store_id), ...own });
    // A register may have made it long before it arrived.
    return c.json({ data: records.change(type, made, { create_time: momentOf(service, c) }) }, 201);
  };
  return newRoutes()
    .on('GET', ['/api/bookkeeping', '/api/pos/bookkeeping'], c => {
      requireRight(c.var.account, 'finance', 'read');
      const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
      // Query values arrive as text, hence the Number calls below; without them in the query, the
      // span runs from 0 to the largest exact integer.
      const { from = 0, to = Number.MAX_SAFE_INTEGER } = c.req.query();
      const entries = records.list<BookkeepingEntry & Row>('bookkeeping-entries', {
        store,
        where: { occurred_at: { from: Number(from), below: Number(to) } },
        sort: '-id',
      });
      // Number keeps amounts held as text from being strung together. Income of 500 and 200 with
      // an expenditure of 300 gives 700, 300 and a net of 400.
      const sum = (type: string) =>
        entries
          .filter(({ entry_type }) => entry_type === type)
          .reduce((total, { amount }) => total + Number(amount), 0);
      const summary = { income: sum('income'), expenditure: sum('expenditure') };
      return c.json({
        data: {
          entries,
          categories: records.list('bookkeeping-categories', { store }),
          expenses: records.list('expense-types', { store }),
          payment_methods: methodsOf(service, store),
          summary: { ...summary, net: summary.income - summary.expenditure },
        },
      });
    })
    .on('POST', ['/api/bookkeeping/entries', '/api/pos/bookkeeping/entries'], c =>
      record(c, 'bookkeeping-entries', (fields, store) => bookedEntry(service, fields, store)),
    )
    .post('/api/bookkeeping/expenses', c => record(c, 'expense-types'));
};

/** What stands for money that goes through somebody's hands: points and the like don't. */
function methodsOf({ records }: Service, store: number): PaymentMethod[] {
  const { methods = [] } = records.get<PaymentMethods & Row>('payment-methods', store) ?? {};
  // Booked entries look up their method here too, so one that is switched off or of another type
  // adds no name to an entry.
  return methods.filter(({ type, enabled }) => enabled && ['cash', 'qris', 'card', 'transfer'].includes(type));
}

/** An entry with the names of its account and its method. */
function bookedEntry(service: Service, fields: Fields, store: number): Fields {
  // account_key only tells how to find the account, so it is split off and not stored.
  const { account_key, ...entry } = fields;
  const { records, now } = service;
  // Written as a negation so that a missing or unreadable amount, which becomes NaN, is refused
  // along with 0 and less.
  if (!(Number(entry.amount) > 0)) throw new ServiceError(422, 'INVALID_AMOUNT', 'The amount must be above 0.');
  const isIncome = entry.entry_type === 'income';
  const ofOutlet = { store, where: { code: isIncome ? 'MISC_INCOME' : 'OTHER_EXPENSE' } };
  const type = isIncome ? 'bookkeeping-categories' : 'expense-types';
  // 'miscellaneous' takes the outlet's catch-all row by its code; otherwise the id in the entry
  // decides, and one that is no number becomes 0.
  const account =
    account_key === 'miscellaneous'
      ? records.first<Row>(type, ofOutlet)
      : records.get<Row>(type, Number(isIncome ? entry.category_id : entry.expense_id) || 0);
  const expense = isIncome ? undefined : (account as (ExpenseType & Row) | undefined);
  // For income the account is the category itself; an expense leads to its category through
  // category_id.
  const category = records.get<BookkeepingCategory & Row>(
    'bookkeeping-categories',
    Number(isIncome ? account?.id : expense?.category_id) || 0,
  );
  const method = methodsOf(service, store).find(({ key }) => key === entry.payment_method_key);
  // What was found is spread after the entry and so replaces sent names; what wasn't found adds
  // nothing.
  return {
    ...entry,
    occurred_at: entry.occurred_at ?? now(),
    source: entry.source ?? 'backoffice',
    ...(expense && { expense_id: expense.id, expense_name: expense.name, expense_code: expense.code }),
    ...(category && { category_id: category.id, category_name: category.name, category_code: category.code }),
    ...(method && { payment_method_name: method.name, payment_method_type: method.type }),
  };
}
