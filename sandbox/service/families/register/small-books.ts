/*
 * Keeps the small books of an outlet: categories, expense types under them, and entries booked on
 * either. Reading returns the whole ledger with names, usage counts and totals put together by
 * ledgerOf. An entry passes through bookedEntry when it is added and again when it is changed,
 * which checks the amount and copies the current names and codes into it. Categories and expense
 * types are checked by checkDefinition after each write, which refuses doubled codes and the
 * removal of what is in use.
 */
import type { Context } from 'hono';
import type {
  BookkeepingCategory,
  BookkeepingEntry,
  BookkeepingLedger,
  ExpenseType,
  PaymentMethod,
  PaymentMethods,
} from '../../../../src/shared/records';
import type { ReplyTo } from '../../../../src/shared/requests/service';
import { companyFor, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { momentOf } from '../../device-work';
import { bodyFields, queryOf } from '../../request-body';
import type { KeptRow, Write } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';
import type { Subsystem } from '../../subsystem';

type EntryRow = BookkeepingEntry & Row;
type ExpenseRow = ExpenseType & Row;
type CategoryRow = BookkeepingCategory & Row;

/** What an outlet spends and earns beside its bills: read as a whole, and added to at the register too. */
export const smallBooks: Family = service => {
  const { records } = service;
  const read = (c: Context<RequestContext>): ReplyTo<'GET /api/bookkeeping'> => {
    requireRight(c.var.account, 'finance', 'read');
    // Without from and to the ledger covers all time.
    const { store_id, from = 0, to = Number.MAX_SAFE_INTEGER } = queryOf<'GET /api/pos/bookkeeping'>(c);
    const store = requireStore(c.var.account, store_id) ?? 0;
    return { data: ledgerOf(service, store, Number(from), Number(to)) };
  };
  const add = async (c: Context<RequestContext>): Promise<ReplyTo<'POST /api/bookkeeping/entries'>> => {
    requireRight(c.var.account, 'finance', 'create');
    const { user } = c.var.account;
    const fields = await bodyFields<'POST /api/bookkeeping/entries'>(c);
    // The outlet named in the body goes first, then the one in the header; if neither gives one,
    // the entry is booked under 0.
    const store_id = requireStore(c.var.account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? 0;
    const own = { store_id, company_id: companyFor(c.var.account), staff_id: user.id, staff_name: user.name };
    // The outlet, company and staff are spread last, so that they come from the account and not
    // from fields of the same name in the body.
    const made = records.create<EntryRow>('bookkeeping-entries', { ...bookedEntry(service, fields, store_id), ...own });
    // A register may have made it long before it arrived.
    c.status(201);
    return { data: records.change('bookkeeping-entries', made, { create_time: momentOf(service, c) }) };
  };
  return newRoutes()
    .get('/api/bookkeeping', read)
    .get('/api/pos/bookkeeping', read)
    .post('/api/bookkeeping/entries', add)
    .post('/api/pos/bookkeeping/entries', add);
};

const definition = { right: 'finance', fields: { active: 'flag', category_id: 'number' } } as const;

/** How each part of the books is changed. */
export const bookRecords: Pick<
  NonNullable<Subsystem['collections']>,
  'bookkeeping-categories' | 'expense-types' | 'bookkeeping-entries'
> = {
  'bookkeeping-categories': {
    ...definition,
    path: '/api/bookkeeping/categories',
    required: ['name', 'code'],
    written: write => checkDefinition(write, 'bookkeeping-categories'),
  },
  'expense-types': {
    ...definition,
    path: '/api/bookkeeping/expenses',
    required: ['name', 'code', 'category_id'],
    written: write => checkDefinition(write, 'expense-types'),
  },
  'bookkeeping-entries': {
    right: 'finance',
    path: '/api/bookkeeping/entries',
    // There is no row when an entry was deleted, and nothing to book. Otherwise the saved row goes
    // through bookedEntry once more, so that a changed expense type or method also changes the
    // copied names.
    written({ service, row }) {
      if (row) service.records.change('bookkeeping-entries', row, bookedEntry(service, row, Number(row.store_id)));
    },
  },
};

/**
 * The start belongs to the period and the end doesn't: with from 1000 and below 2000, an entry at
 * 2000 falls into the next period.
 */
function ledgerOf(service: Service, store: number, from: number, below: number): BookkeepingLedger {
  const { records } = service;
  const categories = records.list<CategoryRow>('bookkeeping-categories', { store });
  const expenses = records.list<ExpenseRow>('expense-types', { store });
  const all = records.list<EntryRow>('bookkeeping-entries', { store, sort: '-occurred_at' });
  const entries = all.filter(({ occurred_at }) => Number(occurred_at) >= from && Number(occurred_at) < below);
  // The current name of a definition wins over the copy in an entry; the copy is shown when the id
  // is no longer found.
  const [categoryNames, expenseNames] = [categories, expenses].map(
    rows => new Map(rows.map(row => [row.id, row.name])),
  );
  // These counts take in all entries of the outlet, not just those of the period, because a
  // definition used last year is still in use.
  const [byCategory, byExpense, ofCategory] = [
    countBy(all.map(({ category_id }) => category_id)),
    countBy(all.map(({ expense_id }) => expense_id)),
    countBy(expenses.map(({ category_id }) => category_id)),
  ];
  // Amounts are converted one by one, since adding a text to a number would join them instead of
  // summing.
  const total = (type: string) =>
    entries.filter(({ entry_type }) => entry_type === type).reduce((sum, { amount }) => sum + Number(amount), 0);
  // Income of 500 and expenditure of 200 give a net of 300; spending more than was earned makes it
  // negative.
  const [income, expenditure] = [total('income'), total('expenditure')];
  return {
    entries: entries.map(entry => ({
      ...entry,
      expense_name: expenseNames!.get(Number(entry.expense_id)) ?? entry.expense_name,
      category_name: categoryNames!.get(Number(entry.category_id)) ?? entry.category_name,
    })),
    categories: categories.map(row => ({
      ...row,
      expense_count: ofCategory.get(row.id) ?? 0,
      entry_count: byCategory.get(row.id) ?? 0,
    })),
    expenses: expenses.map(row => ({
      ...row,
      entry_count: byExpense.get(row.id) ?? 0,
      category_name: categoryNames!.get(Number(row.category_id)) ?? '',
    })),
    payment_methods: methodsOf(service, store),
    summary: { income, expenditure, net: income - expenditure },
  };
}

/**
 * Ids are compared as numbers, so "7" and 7 count together, and null counts under 0: [7, "7",
 * null] gives 2 for 7 and 1 for 0.
 */
function countBy(ids: readonly unknown[]): Map<number, number> {
  const counts = new Map<number, number>();
  for (const id of ids) counts.set(Number(id), (counts.get(Number(id)) ?? 0) + 1);
  return counts;
}

/** A code names one thing, and nothing goes that something is booked on. */
function checkDefinition(
  { service: { records }, row, before }: Write<KeptRow<'bookkeeping-categories'>>,
  type: string,
): void {
  // After saving there is a row; after a deletion only the state before is left to check.
  const { id, store_id, code } = (row ?? before)!;
  const store = Number(store_id);
  // The saved row is already among those counted, so one match is itself and a second one is a
  // duplicate.
  if (row && records.count(type, { store, where: { code } }) > 1)
    throw new ServiceError(409, 'DUPLICATE_CODE', 'Another one has this code.');
  if (row) return;
  const field = type === 'expense-types' ? 'expense_id' : 'category_id';
  // A category can be held by entries and by expense types, so both are counted; an expense type
  // only by entries.
  const uses =
    records.count('bookkeeping-entries', { store, where: { [field]: id } }) +
    (type === 'expense-types' ? 0 : records.count('expense-types', { store, where: { category_id: id } }));
  // These two codes stay even when unused, because bookedEntry looks them up for miscellaneous
  // entries.
  if (uses || code === 'OTHER_EXPENSE' || code === 'MISC_INCOME')
    throw new ServiceError(409, 'IN_USE', 'This is in use. Deactivate it instead.');
}

/** What stands for money that goes through somebody's hands: points and the like don't. */
function methodsOf({ records }: Service, store: number): PaymentMethod[] {
  // An outlet without a record of its methods has none, and its entries are booked without a
  // method's name.
  const { methods = [] } = records.get<PaymentMethods & Row>('payment-methods', store) ?? {};
  return methods.filter(({ type, enabled }) => enabled && ['cash', 'qris', 'card', 'transfer'].includes(type));
}

/** An entry with the names of its account and its method. */
function bookedEntry(service: Service, fields: Fields, store: number): Fields {
  const { account_key, expense_id, category_id, ...entry } = fields;
  const { records, now } = service;
  // Written as a negation so that an amount that isn't a number is refused as well: every
  // comparison with NaN is false.
  if (!(Number(entry.amount) > 0)) throw new ServiceError(422, 'INVALID_AMOUNT', 'The amount must be above 0.');
  const isOneOff = account_key === 'miscellaneous';
  const isIncome = entry.entry_type === 'income';
  // A miscellaneous entry gets its account by code: expenditure through an expense type, income
  // straight through a category, which leaves expense false here. Ids that are missing or no
  // number become 0 for the lookup.
  const expense = isOneOff
    ? !isIncome && records.first<ExpenseRow>('expense-types', { store, where: { code: 'OTHER_EXPENSE' } })
    : records.get<ExpenseRow>('expense-types', Number(expense_id) || 0);
  // The category of the expense type outweighs the one sent along: an expense type in category 2
  // books on 2 even if category_id says 9.
  const category =
    isOneOff && isIncome
      ? records.first<CategoryRow>('bookkeeping-categories', { store, where: { code: 'MISC_INCOME' } })
      : records.get<CategoryRow>('bookkeeping-categories', Number(expense ? expense.category_id : category_id) || 0);
  const method = methodsOf(service, store).find(({ key }) => key === entry.payment_method_key);
  // The derived names and ids are spread over the given fields and replace them. The method's name
  // and type are replaced only if an enabled method matches, so an entry keeps those it had when
  // its method has since been switched off.
  return {
    ...entry,
    account_key: undefined,
    occurred_at: entry.occurred_at ?? now(),
    source: entry.source ?? 'backoffice',
    expense_id: expense ? expense.id : null,
    expense_name: expense ? expense.name : '',
    category_id: category?.id ?? null,
    category_name: category?.name ?? '',
    expense_code: expense ? expense.code : '',
    category_code: category?.code ?? '',
    ...(method && { payment_method_name: method.name, payment_method_type: method.type }),
  };
}
