/*
 * Holds the navigation as plain data: the main menu with its groups, a second list of links, and
 * the table that ties menu keys to resources. A link carries a menuKey, MENU_RESOURCES turns that
 * into a resource, and the right to read the resource shows the link. Several keys may lead to one
 * resource: library_items and library_combos both lead to items, so one right shows both. Nothing
 * here checks a key against the table, because menuKey is a plain string and a misspelt one still
 * compiles.
 */
import type { Resource } from '../../shared/records';

/** One link of the main navigation. Its route is the first part of the hash, unless it leaves the page. */
export interface MenuLink {
  /**
   * For an entry whose icon holder names no icon, navigation-icons.ts picks one by the words of
   * its text. A changed label can therefore change the icon: any text with "order" in it and no
   * earlier match gets the report picture.
   */
  label: string;
  /**
   * A second part may follow the route: #classic/qr-code has the route classic, and
   * #bookkeeping/income the route bookkeeping. An address such as /kitchen.html loads another page
   * instead.
   */
  address: string;
  /** What decides whether the user sees it; a key without a resource is always shown. */
  menuKey?: string;
  /**
   * A name from NAVIGATION_PICTURES or DRAWINGS in navigation-icons.ts. The type doesn't enforce
   * this, and an unknown name ends as the book drawing. In MAIN_MENU the top-level entries have
   * one, the links inside groups don't.
   */
  icon?: string;
  /**
   * Lets other code find this one link. The shell tests look up backoffice-report-link,
   * usage-heatmap-link and vorn-system-debug-link, so a renamed id has to change there, too.
   */
  id?: string;
  /**
   * Marks the label whose text useBusinessWording in app-shell.ts replaces with the wording for
   * the kind of business. The label given here therefore lasts only until the shell is filled.
   */
  labelId?: string;
  /** The tab that the route opens on. */
  tab?: string;
  /**
   * Names the view apart from the address, because the hash doesn't always tell it: Expense has
   * the bare #bookkeeping, while its view is expenses.
   */
  bookkeepingView?: string;
  /**
   * Set on both System debug links, which have no menuKey. For the one in the main menu the shell
   * tests expect the role to decide: it shows for admin_it_provider and stays hidden for
   * admin_store.
   */
  hidden?: boolean;
}

/**
 * A heading with links below it, without an address or a menuKey of its own. Whether it shows
 * follows from its links: the shell tests expect the library group to stay for a single readable
 * link and to go when none is left. In MAIN_MENU the links property tells a group from a plain
 * link.
 */
export interface MenuGroup {
  label: string;
  icon: string;
  links: MenuLink[];
  /**
   * Library alone sets this; in the other groups it is undefined.
   */
  open?: boolean;
}

/**
 * Gives a run of links the same menu key. The pair Outlets and #classic/outlets under settings
 * becomes a link with that label, that address and the menuKey settings. A group may join several
 * runs to keep its order, as Online Store does with reservations between two runs of online_store.
 */
const links = (menuKey: string, entries: [label: string, address: string][]): MenuLink[] =>
  entries.map(([label, address]) => ({ label, address, menuKey }));

/**
 * These links share the address #catalog and differ by tab, so the hash alone doesn't tell which
 * one is meant. Units is built this way, too, although it stands in the Ingredient group. Without
 * a labelId the property is left out, not set to undefined.
 */
const catalogTab = (label: string, tab: string, menuKey: string, labelId?: string): MenuLink => ({
  label,
  address: '#catalog',
  tab,
  menuKey,
  ...(labelId && { labelId }),
});

/**
 * The order here matters: the shell tests compare the visible classic links with lists in this
 * order, so moving a link within Tracking or Employees means changing them as well. A menu key
 * isn't the whole rule for a link, either. By those tests Blacklist needs features on top of its
 * online_store key, the item_tracking links show with the right to read inventory, and the usage
 * heatmap depends on the role.
 */
export const MAIN_MENU: (MenuLink | MenuGroup)[] = [
  { label: 'Dashboard', icon: 'dashboard', address: '#dashboard', menuKey: 'dashboard' },
  {
    label: 'Report',
    icon: 'report',
    address: '#reports',
    menuKey: 'report_sales',
    id: 'backoffice-report-link',
  },
  {
    label: 'Library',
    icon: 'library',
    open: true,
    links: [
      catalogTab('Items', 'items', 'library_items', 'vorn-catalog-nav-label'),
      catalogTab('Combos', 'combos', 'library_combos'),
      catalogTab('Categories', 'categories', 'library_categories'),
      catalogTab('Variants', 'variants', 'library_variants'),
      catalogTab('Toppings', 'toppings', 'library_toppings'),
      catalogTab('Fees & tax', 'fees', 'library_fees'),
      { label: 'Multi-Menus', address: '#classic/multi-menus', menuKey: 'library_multi_menus' },
      { label: 'Order', address: '#library-orders', menuKey: 'library_orders' },
    ],
  },
  { label: 'Tables', icon: 'tables', address: '#operations', tab: 'tables', menuKey: 'tables' },
  {
    label: 'Online Store',
    icon: 'online',
    links: [
      ...links('online_store', [
        ['Online outlets', '#classic/online-outlet'],
        ['QR-Code', '#classic/qr-code'],
        ['Outlet settings', '#classic/online-settings'],
      ]),
      { label: 'Public library', address: '#classic/public-library', menuKey: 'public_library' },
      { label: 'Delivery settings', address: '#classic/delivery-settings', menuKey: 'delivery_management' },
      ...links('reservations', [
        ['Reservation', '#classic/reservation-settings'],
        ['Queue', '#classic/queue-settings'],
      ]),
      ...links('online_store', [
        ['Blacklist', '#classic/blacklist'],
        ['User evaluation', '#classic/evaluations'],
      ]),
    ],
  },
  {
    label: 'Member',
    icon: 'member',
    links: [
      ...links('members', [
        ['Member MGT', '#classic/member-management'],
        ['Card benefits', '#classic/member-cards'],
        ['Top up plan', '#classic/topup-plans'],
      ]),
      { label: 'Card levels', address: '#classic/member-levels', menuKey: 'member_levels' },
      { label: 'Points', address: '#classic/point-settings', menuKey: 'members' },
    ],
  },
  {
    label: 'Promotion',
    icon: 'promotion',
    links: [
      ...links('promotions', [
        ['Promotion', '#classic/promotions'],
        ['Coupon', '#classic/coupons'],
        ['Items coupon', '#classic/item-coupons'],
      ]),
      { label: 'Voucher', address: '#classic/vouchers', menuKey: 'vouchers' },
    ],
  },
  {
    label: 'Business Settings',
    icon: 'business',
    links: [
      ...links('business_settings', [
        ['Sales type', '#classic/sales-types'],
        ['Sales settings', '#classic/sales-settings'],
        ['Payments', '#classic/payment-methods'],
      ]),
      { label: 'Operation reason', address: '#classic/operation-reasons', menuKey: 'operation_reasons' },
      ...links('business_settings', [
        ['Printer settings', '#classic/printer-settings'],
        ['Receipts', '#classic/receipts'],
      ]),
      { label: 'Credit Sales', address: '#receivables', menuKey: 'receivables' },
    ],
  },
  {
    label: 'Bookkeeping',
    icon: 'bookkeeping',
    links: [
      { label: 'Expense', address: '#bookkeeping', bookkeepingView: 'expenses', menuKey: 'bookkeeping' },
      {
        label: 'Expenditure',
        address: '#bookkeeping/expenditure',
        bookkeepingView: 'expenditure',
        menuKey: 'bookkeeping',
      },
      { label: 'Income', address: '#bookkeeping/income', bookkeepingView: 'income', menuKey: 'bookkeeping' },
    ],
  },
  {
    label: 'Ingredient',
    icon: 'ingredient',
    links: [
      ...links('ingredients', [
        ['Ingredient library', '#classic/ingredient-library'],
        ['Ingredient categories', '#classic/ingredient-categories'],
        ['Ingredient ratio', '#classic/ingredient-ratio'],
        ['Ingredient in', '#classic/ingredient-in'],
        ['Ingredient out', '#classic/ingredient-out'],
        ['Ingredients profit/loss', '#classic/ingredient-profit'],
      ]),
      catalogTab('Units', 'units', 'ingredient_units'),
    ],
  },
  {
    label: 'Tracking',
    icon: 'tracking',
    links: [
      ...links('item_tracking', [
        ['Supplier', '#classic/tracking-suppliers'],
        ['Item stock', '#classic/tracking-stock'],
        ['Item in', '#classic/tracking-in'],
        ['Item out', '#classic/tracking-out'],
        ['Stock opname', '#classic/tracking-opname'],
      ]),
      { label: 'Usage heatmap', address: '#analytics', menuKey: 'usage_heatmap', id: 'usage-heatmap-link' },
    ],
  },
  {
    label: 'Employees',
    icon: 'employees',
    links: [
      ...links('employees', [
        ['Roles', '#classic/roles'],
        ['Employees MGT', '#classic/employees'],
      ]),
      { label: 'Attendance', address: '#classic/attendance', menuKey: 'attendance' },
      { label: 'Driver MGT', address: '#classic/drivers', menuKey: 'driver_management' },
      { label: 'Shift', address: '#classic/shifts', menuKey: 'staff_shifts' },
    ],
  },
  {
    label: 'Settings',
    icon: 'settings',
    links: links('settings', [
      ['Merchant', '#classic/merchant'],
      ['Outlets', '#classic/outlets'],
      ['System integration', '#classic/integrations'],
    ]),
  },
  { label: 'Kitchen display', icon: 'kitchen', address: '/kitchen.html', menuKey: 'kitchen' },
  { label: 'Delivery staff', icon: 'delivery', address: '/delivery.html', menuKey: 'delivery' },
  { label: 'System debug', icon: 'debug', address: '/debug', id: 'vorn-system-debug-link', hidden: true },
];

/** A second navigation that is never displayed; other code still reads and writes its elements. */
export const LEGACY_MENU: MenuLink[] = [
  { label: 'Overview', address: '#dashboard' },
  { label: 'New sale', address: '/app#pos' },
  { label: 'Orders', address: '#orders' },
  { label: 'Sales reports', address: '#reports' },
  { label: 'Profit & Loss', address: '#pnl' },
  { label: 'Finance statements', address: '#finance', id: 'finance-nav-link' },
  { label: 'Menu & stock', address: '#catalog', labelId: 'catalog-nav-label' },
  { label: 'Customers', address: '#customers' },
  { label: 'On account', address: '#receivables' },
  { label: 'Team & stores', address: '#team' },
  { label: 'Settings', address: '#settings' },
  { label: 'System debug', address: '/debug', id: 'system-debug-link', hidden: true },
];

/** The right to read this shows the links of a menu key. */
export const MENU_RESOURCES: Record<string, Resource | undefined> = {
  dashboard: 'dashboard',
  report_sales: 'reports',
  report_orders: 'orders',
  report_pnl: 'finance',
  report_finance: 'finance',
  report_member: 'reports',
  library_items: 'items',
  library_combos: 'items',
  library_categories: 'categories',
  library_variants: 'variants',
  library_toppings: 'toppings',
  library_fees: 'fees',
  library_multi_menus: 'features',
  library_orders: 'orders',
  tables: 'tables',
  reservations: 'reservations',
  members: 'members',
  member_levels: 'member_levels',
  promotions: 'promotions',
  vouchers: 'vouchers',
  business_settings: 'stores',
  bookkeeping: 'finance',
  receivables: 'finance',
  ingredients: 'ingredients',
  ingredient_units: 'units',
  attendance: 'users',
  employees: 'users',
  settings: 'stores',
  kitchen: 'orders',
  delivery: 'deliveries',
  online_store: 'stores',
  delivery_management: 'deliveries',
};
