import type { BusinessType, Epoch, Flag } from './values';

/** The session: who is signed in, where they may work and what they may do. */
export interface Boot {
  user: User;
  /** Platform staff have none of their own. */
  company?: Company;
  /** Client companies; platform operators only. */
  companies?: Company[];
  /** Platform operators only: whether they may move a merchant's data. */
  migration_access?: boolean;
  /** The outlets this account may work in, in the service's order. */
  stores: Store[];
  permissions: Permissions;
  session: SessionFlags;

  /** This account may open the register in a browser. The Android register always may. */
  pos_entry?: Flag;
  pos_role_policy?: {
    /** The role may sell only while a main register vouches for it. */
    zazavevo_dependency?: Flag;
  };
  /** 1: cancelling an order carries the admin approval in the same request. */
  pos_cancel_with_approval?: number;
  /** 1: the Android register polls order events instead of holding the stream. */
  pos_order_event_poll_v1?: number;

  /** Origin of customer links; the page's own when missing. */
  public_base_url?: string;
  language?: string;
  /** The service's clock when it replied. */
  epoch_time: Epoch;
}

export interface SessionFlags {
  selected_store_id: number | null;
  requires_outlet_selection?: Flag;
  /** Only false forbids offline work. */
  offline_allowed?: Flag;
}

export interface User {
  id: number;
  public_id: string;
  name: string;
  role: Role;
  /** Counts for staff only, where a missing one means "cashier". */
  work_mode?: WorkMode;
  company_id: number;
  employee_number?: string;
  has_pos_pin?: Flag;
}

export type Role = 'staff' | 'supervisor' | 'manager' | 'admin_store' | OperatorRole;
export type OperatorRole = 'admin_it_provider' | 'admin_operation_provider';
export type WorkMode = 'auto' | 'cashier' | 'kitchen' | 'delivery' | 'backoffice';

export interface Company {
  id: number;
  brand_name: string;
  legal_name?: string;
  name?: string;
  phone?: string;
  email?: string;
  legal_type?: string;
  website_url?: string;
  province?: string;
  city?: string;
  district?: string;
  postal_code?: string;
  /** Its tax number, which invoices name. */
  npwp_number?: string;
  npwp_name?: string;
  npwp_address?: string;
  ktp_name?: string;
  ktp_number?: string;
  /** Its public page stands at /landing-page/SLUG. */
  landing_page_slug?: string;
  business_type?: BusinessType;
  /** Whether outlets keep their own ingredients or share the company's. */
  inventory_scope?: 'store' | 'company';
}

/** One outlet. */
export interface Store {
  id: number;
  company_id: number;
  /** Names the outlet in customer addresses. */
  public_id: string;
  active?: Flag;

  name: string;
  /** What customers know the outlet by. */
  brand_name?: string;
  name_zh?: string;
  name_ko?: string;
  name_ja?: string;

  /** "fnb" when missing. */
  business_type?: BusinessType;
  /** "Asia/Jakarta" when missing. */
  timezone?: string;
  /** "IDR" when missing. */
  currency?: string;
  /** Time of day at which the business day ends. */
  daily_closing_time?: string;

  province?: string;
  city?: string;
  address?: string;
  phone?: string;
  email?: string;

  logo_url?: string;
  cover_url?: string;
  photo_url?: string;

  /** Staff clock in within this many metres of the outlet. */
  attendance_enabled?: Flag;
  attendance_radius_m?: number;
  attendance_latitude?: number | null;
  attendance_longitude?: number | null;
}

/** What is missing is not allowed. */
export type Permissions = Partial<Record<Resource, Partial<Record<PermissionAction, Flag>>>>;

export type PermissionAction = 'read' | 'create' | 'update' | 'delete';

export type Resource =
  // the register
  | 'pos'
  | 'orders'
  | 'payments'
  | 'tables'
  | 'reservations'
  | 'deliveries'
  | 'shift_reversal'
  | 'sales_totals'
  // the catalog
  | 'items'
  | 'item_prices'
  | 'seasonal_prices'
  | 'categories'
  | 'variants'
  | 'toppings'
  | 'fees'
  | 'units'
  // stock
  | 'ingredients'
  | 'inventory'
  | 'cogs'
  // members
  | 'members'
  | 'member_levels'
  | 'member_card_admin'
  | 'member_topup_corrections'
  | 'promotions'
  | 'vouchers'
  // the business
  | 'dashboard'
  | 'reports'
  | 'finance'
  | 'usage'
  | 'stores'
  | 'users'
  | 'provider_users'
  | 'roles'
  | 'settings'
  | 'features';

/** What an admin approves on the register of somebody who may not do it alone. */
export type ApprovalScope = 'settings' | 'order_price' | 'menu_price' | 'order_cancel' | 'order_reopen';

/** An admin's leave for one step of one cashier; the step's request carries the token. */
export interface AdminApproval {
  /** "local-admin:" and a UUID when the device gave it. */
  token: string;
  scope?: ApprovalScope;
  store_id: number;
  /** The cashier. */
  user_id: number;
  admin_name?: string;
  /** End of a leave to change settings. */
  expires_time?: Epoch;
  /** Lets a ticket line keep a price that was saved for the menu. */
  order_price_token?: string;
  authorization_method?: string;
}
