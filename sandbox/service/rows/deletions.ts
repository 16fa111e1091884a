import type { Row } from '../demo/demo-business';
import type { Service } from '../service';
import { ServiceError } from '../service-error';

/** What hangs on a record of one kind. A kind that isn't here can go: past orders keep its name and its price. */
interface Deletion {
  /** Why it stays, and what serves instead. Nothing: it may go. */
  refusal?: (service: Service, row: Row) => readonly [code: string, message: string] | false;
  /** What belonged to it goes on without it, by the field that named it. */
  frees?: readonly (readonly [type: string, field: string])[];
  /** Making it inactive would hide the same. */
  alsoInactive?: true;
}

/** What an outlet has in the books. */
const BOOKED = ['orders', 'register-shifts', 'bookkeeping-entries', 'wallet-transactions', 'ingredient-documents'];

const DELETIONS: Readonly<Partial<Record<string, Deletion>>> = {
  stores: {
    refusal: ({ records }, { id }) =>
      BOOKED.some(type => records.first(type, { store: id, where: { store_id: id } })) && [
        'STORE_IN_USE',
        'The reports would lose the sales of this outlet. Make it inactive instead.',
      ],
  },
  users: {
    refusal: ({ records }, { id }) =>
      !!records.first('register-shifts', { where: { operator_id: id, end_time: null } }) && [
        'SHIFT_OPEN',
        'The shift of this employee is still open. Switch the account off instead, until its cash has been counted.',
      ],
  },
  members: {
    refusal: (_service, { stored_value_balance }) =>
      Number(stored_value_balance) > 0 && [
        'MEMBER_HAS_MONEY',
        'This member has prepaid money on a card. Make the member inactive instead.',
      ],
  },
  tables: {
    refusal: ({ records }, { id }) =>
      !!records.first('orders', { where: { closed_time: null, 'table_ids[]': id } }) && [
        'TABLE_IN_USE',
        'Guests still have an open bill at this table. Close it first, or move them to another table.',
      ],
    alsoInactive: true,
  },
  'table-groups': { frees: [['tables', 'table_group_id']] },
  categories: {
    frees: [
      ['items', 'category_id'],
      ['combos', 'category_id'],
      ['categories', 'parent_category_id'],
    ],
  },
  'topping-categories': {
    frees: [
      ['toppings', 'category_id'],
      ['topping-categories', 'parent_category_id'],
    ],
  },
  ingredients: {
    refusal({ records }, { id }) {
      const recipes = [
        ...records.list('item-recipes', { where: { ingredient_id: eitherWay(id) } }),
        ...records.list('ratio-groups', { where: { 'ingredients[].ingredient_id': eitherWay(id) } }),
      ];
      const items = recipes.map(({ item_id }) => Number(item_id));
      const names = items.length ? records.list('items', { ids: items }).map(({ name }) => String(name)) : [];
      return (
        names.length > 0 && [
          'INGREDIENT_IN_USE',
          `Take this ingredient out of these recipes first: ${shortened(names)}`,
        ]
      );
    },
  },
  'ingredient-categories': { frees: [['ingredients', 'category_id']] },
  units: {
    refusal: ({ records }, { id }) =>
      !!records.first('ingredients', { where: { unit_id: eitherWay(id) } }) && [
        'UNIT_IN_USE',
        'Ingredients are measured in this unit, which they keep. Delete them first.',
      ],
  },
  roles: {
    refusal: ({ records }, { id }) =>
      !!records.first('users', { where: { role_profile_id: id } }) && [
        'ROLE_IN_USE',
        'People still have this role. Give them another one first.',
      ],
  },
  'sales-types': {
    refusal: ({ records }, { id }) =>
      !!records.first('orders', { where: { sales_type_id: id } }) && [
        'SALES_TYPE_IN_USE',
        'This sales type has orders. Turn it off instead.',
      ],
  },
};

/** Forms send ids as texts, and some are kept so. */
const eitherWay = (id: number) => [id, String(id)];

const MOST_NAMES = 5;

function shortened(names: readonly string[]): string {
  return [...names.slice(0, MOST_NAMES), ...(names.length > MOST_NAMES ? ['…'] : [])].join(', ');
}

/** Refuses what would take money, history or somebody's bill along. */
export function requireDeletable(service: Service, type: string, row: Row): void {
  const refusal = DELETIONS[type]?.refusal?.(service, row);
  if (refusal) throw new ServiceError(409, ...refusal);
}

/** The same where a row is switched off, and that hides what hangs on it. */
export function requireIdle(service: Service, type: string, before: Row, row: Row): void {
  const isSwitchedOff = !row.active && (before.active ?? true);
  if (isSwitchedOff && DELETIONS[type]?.alsoInactive) requireDeletable(service, type, before);
}

/** What belonged to a deleted row goes on without it. */
export function freeFrom({ records }: Service, type: string, { id }: Row): void {
  for (const [other, field] of DELETIONS[type]?.frees ?? [])
    for (const row of records.list(other, { where: { [field]: eitherWay(id) } }))
      records.change(other, row, { [field]: null });
}
