/*
 * Describes the order and transaction reports as data: which kinds there are, where their links
 * lead, which rights they need and which filters they offer. The rendering code looks a kind up in
 * these tables, so a new kind needs a title in menus and an entry in FIELDS, and one in NEEDS only
 * if it takes a further right. Titles and labels are the untranslated wordings, and are translated
 * when they are drawn.
 */
import type { Resource } from '../../../shared/records';

/**
 * From a kind to its title. The order of the keys is the order of the links.
 */
type Titles = Readonly<Record<string, string>>;

/** What can be opened, by group and kind, in the order of the side menu. */
export const menus: Readonly<Record<'order' | 'transaction', Titles>> = {
  order: { history: 'Order History', cancelled: 'Canceled order' },
  transaction: {
    summary: 'Payment Summary',
    detail: 'Payment Detail',
    taxes: 'Tax Detail',
    fees: 'Extra Fee Detail',
    tips: 'Tip Detail',
    topups: 'Top Up History',
    cards: 'Card Consumption Details',
    other: 'Other Income/Expenses Summary',
  },
};

/**
 * Follows from menus, so a group added there must also get an entry in GROUPS before the code
 * compiles.
 */
export type ReportGroup = keyof typeof menus;

/**
 * The heading of a group's links, and the address of each. In the order group every kind but
 * cancelled leads to '#orders', so a further kind there needs a case of its own.
 */
export const GROUPS: Record<ReportGroup, { menu: string; address: (kind: string) => string }> = {
  order: { menu: 'Order reports', address: kind => (kind === 'cancelled' ? '#orders/cancelled' : '#orders') },
  transaction: { menu: 'Transaction reports', address: kind => `#reports/transaction/${kind}` },
};

/** What a kind needs besides the reports themselves. */
export const NEEDS: Readonly<Partial<Record<string, Resource>>> = {
  topups: 'members',
  cards: 'members',
  other: 'finance',
};

/**
 * One filter of a report. Without choices it is drawn as a text field, with choices as a select,
 * even when the list is empty.
 */
export interface FilterField {
  /**
   * Name of the form control and key in the filter. It has to be among the defaults of the filter,
   * or what is entered is dropped when the form is read.
   */
  name: string;
  label: string;
  /**
   * The label is used when this isn't set.
   */
  placeholder?: string;
  /**
   * The field is left out of the form for a person without this right.
   */
  needs?: Resource;
  /** Values and their labels; the one for all comes by itself. */
  choices?: readonly (readonly [value: string, label: string])[];
  /** The value that stands for all, and its label when it isn't made of the field's own. */
  all?: { value: string; label?: string };
  /** The list of the reply that the choices come from. */
  from?: 'sales_types' | 'multi_menus' | 'expenses';
}

/**
 * For fields whose default is 'all'. It has no label, so one is made from the field: "Type (View
 * All)".
 */
const ALL = { value: 'all' };
/**
 * The empty list makes this a select from the start; its choices come with the reply. All is ''
 * here, the same as the default of the filter, so an untouched field doesn't narrow anything.
 */
const salesType: FilterField = {
  name: 'sales_type',
  label: 'Sales Type',
  from: 'sales_types',
  choices: [],
  all: { value: '', label: 'All sales types' },
};
/**
 * Works like the sales type, with a list of its own in the reply.
 */
const multiMenu: FilterField = {
  name: 'multi_menu',
  label: 'Multi-menu',
  from: 'multi_menus',
  choices: [],
  all: { value: '', label: 'All multi-menus' },
};
/**
 * Used by both order reports. A field named search also keeps its text and focus when the report
 * is redrawn on a new day.
 */
const orderSearch: FilterField = { name: 'search', label: 'Search', placeholder: 'Order code, reason or approver' };
/**
 * Used for payment details and for top-ups, which tell the two directions of money apart by the
 * same values.
 */
const paidOrRefunded: FilterField = {
  name: 'event_type',
  label: 'Type',
  all: ALL,
  choices: [
    ['paid', 'Payments'],
    ['refunded', 'Refunds'],
  ],
};

/** By what each kind is narrowed down, after its time. */
export const FIELDS: Readonly<Record<string, readonly FilterField[]>> = {
  history: [
    salesType,
    multiMenu,
    {
      name: 'status',
      label: 'Status',
      all: { value: 'all', label: 'All non-cancelled orders (View All)' },
      choices: [
        ['paid', 'Paid'],
        ['open', 'Unpaid'],
      ],
    },
    orderSearch,
  ],
  cancelled: [
    salesType,
    multiMenu,
    {
      name: 'cancellation_type',
      label: 'Cancellation type',
      all: ALL,
      choices: [
        ['before_payment', 'Before payment'],
        ['after_payment', 'After payment'],
        ['legacy', 'Legacy / linked bill'],
      ],
    },
    orderSearch,
  ],
  summary: [
    { name: 'method_name', label: 'Payment Method' },
    {
      name: 'receipt_type',
      label: 'Payment Types',
      all: ALL,
      choices: [
        ['receipts', 'Receipts'],
        ['excluded', 'Excluded receipts'],
      ],
    },
  ],
  detail: [
    paidOrRefunded,
    { name: 'phone', label: 'Phone Number', needs: 'members' },
    { name: 'email', label: 'Email', needs: 'members' },
    { name: 'order_number', label: 'Order ID' },
  ],
  taxes: [{ name: 'name', label: 'Tax Name' }],
  fees: [{ name: 'name', label: 'Name' }],
  tips: [{ name: 'name', label: 'Tip Name' }],
  topups: [paidOrRefunded, { name: 'search', label: 'Search member, card or reference' }],
  cards: [
    {
      name: 'card_type',
      label: 'Type',
      all: ALL,
      choices: [
        ['payment', 'Payments'],
        ['refund', 'Refunds'],
      ],
    },
    { name: 'card_number', label: 'Card Code' },
  ],
  other: [
    { name: 'expense_id', label: 'Expense ID', from: 'expenses', choices: [], all: { value: '' } },
    { name: 'category_name', label: 'Category Name' },
    {
      name: 'entry_type',
      label: 'Type',
      all: ALL,
      choices: [
        ['income', 'Income'],
        ['expenditure', 'Expenditure'],
      ],
    },
  ],
};
