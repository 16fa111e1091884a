/*
 * Tells the same four customer stories at each outlet and turns them into account rows and ledger
 * rows. booksOf first makes dated entries out of a story, then works out the account's standing
 * from those same entries, so both tables rest on the same amounts. Dates count back from now, so
 * the books look recent whenever they are built.
 */
import type { ReceivableAccount } from '../../../src/shared/records';
import { type NewEntry, standingOf } from '../receivable-book';
import { firstId } from './catalog';
import type { MoreRows, OutletStory } from './more-rows';
import { DAY_MS } from './tills';

/** Customers who pay at the end of the month, with what they took and repaid. */
export const receivables: MoreRows = ({ outlets, users, now }) => {
  // The first user signs the entries of every outlet, so the list of users must not be empty.
  const books = outlets.map(outlet => booksOf(outlet, users[0]!.name, now));
  return {
    receivables: books.flatMap(({ accounts }) => accounts),
    'receivable-entries': books.flatMap(({ entries }) => entries),
  };
};

/**
 * Amounts carry no sign, so the kind alone says which way the money went.
 */
type Told = [daysAgo: number, kind: NewEntry['transaction_type'], amount: number, memo: string];

const CUSTOMERS: [Pick<ReceivableAccount, 'name'> & Partial<ReceivableAccount>, Told[]][] = [
  [
    {
      name: 'PT Cakra Buana',
      account_type: 'business',
      credit_limit: 5_000_000,
      contact_name: 'Ibu Larasati',
      phone: '+62 812-0000-4101',
      person_in_charge: 'Ratna',
    },
    [
      [40, 'adjustment_debit', 1_600_000, 'Saldo dari buku lama'],
      [26, 'adjustment_debit', 850_000, 'Katering rapat'],
      [12, 'repayment', 1_200_000, 'Transfer tagihan bulan lalu'],
    ],
  ],
  [{ name: 'Studio Arunika', account_type: 'business', contact_name: 'Bayu', phone: '+62 812-0000-4102' }, []],
  [
    { name: 'Ibu Seruni', account_type: 'individual', contact_name: 'Ibu Seruni', credit_limit: 500_000 },
    [[9, 'adjustment_credit', 40_000, 'Uang muka pesanan kue']],
  ],
  [
    { name: 'Warung Sebelah', account_type: 'business', contact_name: 'Pak Joko', credit_limit: 900_000 },
    [[20, 'adjustment_debit', 900_000, 'Kopi bubuk dan susu']],
  ],
];

function booksOf({ outlet }: OutletStory, operator_name: string, now: number) {
  const first = firstId(outlet, 100);
  const own = { store_id: outlet.id, company_id: outlet.company_id };
  const stories = CUSTOMERS.map(([customer, told], place) => {
    const id = first + place;
    // Ten entry ids are set aside for each customer: with first at 100, the third customer is
    // account 102 and its only entry is 120. An eleventh entry would take the next customer's
    // first id.
    const entries = told.map(([daysAgo, transaction_type, amount, memo], index) => ({
      id: first + place * 10 + index,
      account_id: id,
      ...own,
      transaction_type,
      amount,
      memo,
      occurred_at: now - daysAgo * DAY_MS,
      operator_name,
      ...(transaction_type === 'repayment' && { payment_method_key: 'transfer', repayer_name: customer.contact_name! }),
    }));
    // The order of the spreads matters: a customer may replace the default status, but the
    // standing, the id and the outlet win over whatever the customer holds.
    return {
      account: { status: 'active', ...customer, ...standingOf(entries, customer.credit_limit), id, ...own },
      entries,
    };
  });
  return {
    accounts: stories.map(({ account }) => account),
    entries: stories.flatMap(({ entries }) => entries),
  };
}
