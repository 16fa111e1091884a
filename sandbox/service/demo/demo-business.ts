import { catalogOf } from './catalog';
import { company, outlets } from './outlets';
import { roles, users } from './staff';

/** What a sandbox starts with. Ids are numbers, as the service gives them, and unique within their list. */
export interface DemoBusiness {
  companies: Row[];
  /** Outlets; each names its `company_id`. */
  stores: Row[];
  users: DemoUser[];
  /** Roles that a company made itself; each with `company_id` and `permissions_json`. */
  roles: Row[];
  /** The rows behind `/api/resources/TYPE`, by that type, such as "items" or "item-fees". */
  resources: Record<string, Row[]>;
  /** Rows that other requests read, by a name of your own, such as "orders". */
  tables: Record<string, Row[]>;
}

export interface Row {
  id: number;
  /** None: the row belongs to the company. */
  store_id?: number | null;
  company_id?: number | null;
  [field: string]: unknown;
}

/** The password and the PIN are plain here and hashed before they are stored. */
export interface DemoUser extends Row {
  name: string;
  email: string;
  password: string;
  pos_pin?: string;
  role: string;
  /** Where the person works; none means every outlet of the company. */
  store_ids?: number[];
  /** The password is a temporary one and must be changed before anything else. */
  password_change_required?: boolean;
  /** The account already sells on a device of this outlet. */
  in_use_at_store_id?: number;
  /** Set for accounts that the start message should offer: what the account is for. */
  demo_title?: string;
}

/** A café with two outlets; `items` adds so many products to the first one. */
export function demoBusiness(_options: { items?: number } = {}): DemoBusiness {
  const catalogs = outlets.map(catalogOf);
  return {
    companies: [company],
    stores: rows(outlets),
    users,
    roles,
    resources: {
      categories: rows(catalogs.flatMap(catalog => catalog.categories)),
      items: rows(catalogs.flatMap(catalog => catalog.items)),
      options: rows(catalogs.flatMap(catalog => catalog.options)),
      variants: rows(catalogs.flatMap(catalog => catalog.variants)),
      toppings: rows(catalogs.flatMap(catalog => catalog.toppings)),
      combos: rows(catalogs.flatMap(catalog => catalog.combos)),
    },
    tables: {},
  };
}

/** Records have no index signature of their own. */
function rows(records: { id: number }[]): Row[] {
  return records as Row[];
}
