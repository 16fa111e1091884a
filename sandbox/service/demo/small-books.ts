/*
 * Books what each outlet spends and earns beside its sales: three categories, ten expense types
 * and the entries that point at them. The entries come from a few recent ones, a list of running
 * costs and a list of repeated purchases, all dated back from now. The lists name an expense by
 * its position, and spent turns this into ids, names and codes, so the order of the names is part
 * of the data.
 */
import type { BookkeepingCategory, BookkeepingEntry, ExpenseType } from '../../../src/shared/records';
import type { DemoUser } from './demo-business';
import type { MoreRows, OutletStory } from './more-rows';
import { DAY_MS, HOUR_MS } from './tills';

/**
 * The groups stand in the order of the first two categories, and the names are counted through
 * both: 0 is 'Gas LPG', 3 'Air galon', 8 'Listrik dan internet'. The lists below use these
 * positions, so a name put in the middle would shift their meaning.
 */
const NAMES = {
  Dapur: ['Gas LPG', 'Es batu', 'Belanja pasar'],
  Operasional: [
    'Air galon',
    'Parkir dan kurir',
    'Perbaikan kecil',
    'Gaji karyawan',
    'Sewa tempat',
    'Listrik dan internet',
  ],
};

/** What is bought again and again: the expense, after how many days, for how much, from whom, and what. */
const EARLIER = [
  [0, 7, 210_000, 'Toko Gas Barokah', 'Dua tabung 12 kg'],
  [1, 4, 60_000, 'Depot Es Kristal', 'Es batu 20 kg'],
  [2, 5, 340_000, 'Pasar Kramat Jati', 'Sayur, telur dan cabai'],
  [3, 6, 88_000, 'Depot Air Segar', 'Empat galon'],
  [5, 28, 450_000, 'Teknik Jaya', 'Servis mesin espresso'],
] as const;

/** What a shop costs in the weeks of its sales: the expense, how many days ago, for how much, to whom, and what. */
const RUNNING = [
  [6, 6, 4_850_000, 'Karyawan', 'Gaji mingguan'],
  [6, 13, 4_850_000, 'Karyawan', 'Gaji mingguan'],
  [6, 20, 4_850_000, 'Karyawan', 'Gaji mingguan'],
  [7, 12, 8_500_000, 'Bapak Suryadi', 'Sewa ruko satu bulan'],
  [8, 9, 1_240_000, 'PLN', 'Tagihan listrik dan internet'],
] as const;

/** What the outlets spend and earn beside their sales, as the owner booked it. */
export const smallBooks: MoreRows = ({ outlets, users, now }) => {
  const books = outlets.map(outlet => booksOf(outlet, users[0]!, now));
  return {
    'bookkeeping-categories': books.flatMap(({ categories }) => categories),
    'expense-types': books.flatMap(({ expenses }) => expenses),
    'bookkeeping-entries': books.flatMap(({ entries }) => entries),
  };
};

function booksOf({ outlet: { id: store_id, company_id } }: OutletStory, owner: DemoUser, now: number) {
  // Categories and expenses both count from here, each in its own table: outlet 2 has categories
  // 200 to 202 and expenses 200 to 209.
  const first = store_id * 100;
  const own = { store_id, company_id, active: true };
  const categories = ['Dapur', 'Operasional', 'Pendapatan lain'].map(
    (name, index) =>
      ({
        ...own,
        id: first + index,
        name,
        code: ['KITCHEN', 'OPERATIONS', 'MISC_INCOME'][index]!,
      }) satisfies BookkeepingCategory,
  );
  const named = Object.values(NAMES).flatMap((names, group) => names.map(name => [name, first + group] as const));
  // The catch-all goes last, behind the nine named ones, so it does not move their positions. It
  // is also the one whose code is not numbered.
  const expenses = [...named, ['Pengeluaran lain', first + 1] as const].map(([name, category_id], index) => {
    const code = index === named.length ? 'OTHER_EXPENSE' : `EXP-${index + 1}`;
    return { ...own, id: first + index, name, code, category_id } satisfies ExpenseType;
  });
  // The hours may be fractions: 0.2 is twelve minutes ago. What is passed as more comes last and
  // so wins over the bank transfer and the other defaults.
  const entry = (index: number, hoursAgo: number, more: Partial<BookkeepingEntry>) => {
    const time = now - hoursAgo * HOUR_MS;
    const booked = { occurred_at: time, create_time: time, staff_id: owner.id, staff_name: owner.name };
    const method = {
      payment_method_key: 'transfer',
      payment_method_name: 'Bank Transfer',
      payment_method_type: 'transfer',
    };
    return {
      id: store_id * 1000 + index,
      store_id,
      company_id,
      ...booked,
      ...method,
      source: 'backoffice',
      ...more,
    };
  };
  // The category is looked up through the expense, so an entry cannot name one that its expense
  // does not belong to.
  const spent = (index: number, amount: number, payer_name: string, memo: string) => {
    const { id: expense_id, name: expense_name, code: expense_code, category_id } = expenses[index]!;
    const category = categories.find(({ id }) => id === category_id)!;
    const account = { expense_id, expense_name, expense_code, ...accountOf(category) };
    return { ...account, entry_type: 'expenditure' as const, amount, payer_name, memo };
  };
  // Income has a category but no expense type, so it does not go through spent.
  const cashback = { ...accountOf(categories[2]!), payer_name: 'PLN' };
  // Ids must not meet within an outlet: the first three take 0 to 2, the repeated purchases start
  // at 3 with fifteen places for each kind, and the running costs start at 100. The shortest
  // interval, four days, needs 56 / 4 = 14 places; one of three days would need 18 and run into
  // the next kind.
  const entries = [
    entry(0, DAY_MS / HOUR_MS, spent(2, 385_000, 'Pasar Kramat Jati', 'Sayur dan cabai')),
    entry(1, 0.2, spent(0, 210_000, 'Toko Gas Barokah', 'Dua tabung 12 kg')),
    entry(2, 0.1, { ...cashback, entry_type: 'income', amount: 75_000, memo: 'Cashback token listrik' }),
    ...RUNNING.map(([expense, daysAgo, amount, payer, memo], index) =>
      entry(100 + index, (daysAgo * DAY_MS) / HOUR_MS, spent(expense, amount, payer, memo)),
    ),
    ...EARLIER.flatMap(([expense, everyDays, amount, payer, memo], kind) =>
      Array.from({ length: Math.floor(56 / everyDays) }, (_, time) => {
        // The kind adds an hour or more, so that purchases of different kinds on the same day do
        // not share a moment. The first gas is 168 hours ago, the first water 6 × 24 + 3 = 147.
        const hoursAgo = ((time + 1) * everyDays * DAY_MS) / HOUR_MS + kind;
        // Lets the price vary without chance: the steps go 0, 2, 4, 1, 3 and round again, so gas
        // costs 210,000, then 215,000, 220,000, 212,500 and 217,500.
        const paid = amount + ((time * 7) % 5) * 2_500;
        return entry(3 + kind * 15 + time, hoursAgo, spent(expense, paid, payer, memo));
      }),
    ),
  ];
  return { categories, expenses, entries };
}

/**
 * Without a code the key is left out altogether instead of being set to undefined.
 */
function accountOf({ id: category_id, name: category_name, code: category_code }: BookkeepingCategory) {
  return { category_id, category_name, ...(category_code && { category_code }) };
}
