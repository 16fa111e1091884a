import type {
  BlockedContact,
  BookkeepingCategory,
  BookkeepingEntry,
  Category,
  Combo,
  Coupon,
  Epoch,
  ExpenseType,
  FeatureRecord,
  Fee,
  Ingredient,
  IngredientCategory,
  Item,
  Member,
  MemberCardLevel,
  MemberCardType,
  MemberTier,
  MenuAccess,
  NamedVariantGroup,
  OperationReason,
  Option,
  Permissions,
  Promotion,
  QueueEntry,
  ReceivableAccount,
  Reservation,
  SalesType,
  SeasonalPrice,
  StaffRole,
  StaffShift,
  Store,
  Supplier,
  Table,
  TableGroup,
  Topping,
  ToppingCategory,
  TopupPlan,
  Unit,
  Variant,
  VariantDefinition,
  Voucher,
} from '../../records';

/** Records that are listed, made, changed and deleted alike, at /api/resources/TYPE. */
export interface RecordTypes {
  // what is sold
  items: Item;
  options: Option;
  variants: Variant;
  'variant-groups': NamedVariantGroup;
  categories: Category;
  toppings: Topping;
  'topping-categories': ToppingCategory;
  combos: Combo;
  fees: Fee & { id: number };
  'sales-types': SalesType;
  'seasonal-prices': SeasonalPrice;
  // what it is made of
  units: Unit;
  ingredients: Ingredient;
  'ingredient-categories': IngredientCategory;
  suppliers: Supplier;
  // who buys it
  members: Member;
  'member-levels': MemberTier;
  'member-cards': MemberCardType;
  'member-card-levels': MemberCardLevel;
  'member-topup-plans': TopupPlan;
  promotions: Promotion;
  vouchers: Voucher;
  coupons: Coupon;
  receivables: ReceivableAccount;
  blacklist: BlockedContact;
  evaluations: FeatureRecord;
  // where they sit
  tables: Table;
  'table-groups': TableGroup;
  reservations: Reservation;
  'queue-entries': QueueEntry;
  // who works there
  stores: Store;
  roles: StaffRole;
  shifts: StaffShift;
  'operation-reasons': OperationReason;
  // the shop's books
  'bookkeeping-categories': BookkeepingCategory;
  'expense-types': ExpenseType;
  'bookkeeping-entries': BookkeepingEntry;
}

export type RecordType = keyof RecordTypes;

/** Where some of them are met as well. */
interface OwnAddresses {
  'variant-groups': '/api/variant-groups';
  'sales-types': '/api/sales-types';
  'seasonal-prices': '/api/seasonal-prices';
  'member-cards': '/api/member-cards';
  'member-card-levels': '/api/member-card-levels';
  'member-topup-plans': '/api/member-topup-plans';
  promotions: '/api/promotions';
  coupons: '/api/coupons';
  receivables: '/api/receivables';
  blacklist: '/api/features/blacklist';
  evaluations: '/api/features/evaluations';
  tables: '/api/tables';
  'queue-entries': '/api/features/queue_entries';
  'operation-reasons': '/api/features/operation_reasons';
  'bookkeeping-categories': '/api/bookkeeping/categories';
  'expense-types': '/api/bookkeeping/expenses';
  'bookkeeping-entries': '/api/bookkeeping/entries';
}

export type OwnAddress<Type> = Type extends keyof OwnAddresses ? OwnAddresses[Type] : never;
type AddressOf<Type extends RecordType> = `/api/resources/${Type}` | OwnAddress<Type>;

/** What is sent with a record where it isn't one of its fields, or is kept otherwise. */
interface SentBeside {
  items: SentWithProduct;
  combos: SentWithProduct;
  /** Kept as text. */
  roles: { permissions_json?: Permissions };
  reservations: { auto_assign_tables?: true };
  vouchers: { scope?: 'order' };
}

interface SentWithProduct {
  /** A missing code is made up. */
  auto_generate_sku?: boolean;
  /** Kept as text, in `menu_access_json`. */
  menu_access?: MenuAccess;
}

/** A change leaves out what stays. Numbers may come as texts, as forms have them. */
export type SentRecord<Type extends RecordType> = Omit<Typed<RecordTypes[Type]>, keyof SentOnly<Type>> & SentOnly<Type>;

type Typed<Fields> = { [Name in keyof Fields]?: Fields[Name] | (number extends Fields[Name] ? string : never) };

type SentOnly<Type> = (Type extends keyof SentBeside ? SentBeside[Type] : object) & {
  /** None: all outlets of the company. */
  store_id?: number | null;
  company_id?: number | null;
  /** The version that a change rests on: it is refused when there is a newer one. */
  expected_update_time?: Epoch | undefined;
};

/** What a list's reply holds beside its rows. */
interface ListedBeside {
  /** The service's clock. */
  'seasonal-prices': { epoch_time: Epoch };
  /** Where cards can be accepted. */
  'member-cards': { stores: Pick<Store, 'id' | 'name'>[] };
  'member-card-levels': { cards: MemberCardType[]; plans: TopupPlan[] };
}

export type BesideList<Type> = Type extends keyof ListedBeside ? ListedBeside[Type] : object;

/** Read as a whole, with their sums. */
type Books = 'receivables' | 'bookkeeping-categories' | 'expense-types' | 'bookkeeping-entries';

type Lists = {
  [Type in Exclude<RecordType, Books | 'variants'> as `GET ${AddressOf<Type>}`]: {
    /** `parent_id` is that of an item, for what belongs to one. */
    query: 'store_id' | 'company_id' | 'ids' | 'parent_id' | 'view' | 'picker';
    reply: { data: RecordTypes[Type][] } & BesideList<Type>;
  };
};

/** Of small records nothing comes back but that they are saved. */
type Saved<Type extends RecordType> = Type extends 'blacklist' | 'evaluations' | 'queue-entries' | 'operation-reasons'
  ? object
  : { data: RecordTypes[Type] };

type Creations = {
  [Type in Exclude<RecordType, 'bookkeeping-entries'> as `POST ${AddressOf<Type>}`]: {
    query: 'company_id';
    sent: SentRecord<Type>;
    reply: Saved<Type>;
  };
};

type Changes = {
  [Type in RecordType as `PATCH ${AddressOf<Type>}/{id}`]: {
    query: 'company_id';
    sent: SentRecord<Type>;
    reply: Saved<Type>;
  };
};

type Deletions = {
  [Type in RecordType as `DELETE ${AddressOf<Type>}/{id}`]: {
    query: 'company_id';
    sent: { expected_update_time?: Epoch | undefined };
    reply: null;
  };
};

export interface RecordRequests extends Lists, Creations, Changes, Deletions {
  'GET /api/resources/variants': {
    /** `shared=1`: what several items share comes once, under a negative id. */
    query: 'store_id' | 'company_id' | 'ids' | 'parent_id' | 'shared';
    reply: { data: VariantDefinition[] };
  };
}
