import type { PermissionAction, Resource } from '../../shared/records';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { cashierUsesOrderCards } from '../views/order-cards';

interface NavItem {
  view: string;
  label: string;
  /** The quick mode that may switch it off. */
  quickMode?: 'reservations' | 'sold_out' | 'seasonal' | 'bookkeeping';
}

/** The tools of the register's rail, in their order. */
const cashierNavItems: readonly NavItem[] = [
  { view: 'tables', label: 'Cashier' },
  { view: 'messages', label: 'Messages' },
  { view: 'orders', label: 'Orders' },
  { view: 'reports', label: 'Sales reports' },
  { view: 'shift', label: 'Shift' },
  { view: 'members', label: 'Member' },
  { view: 'refresh', label: 'Data update' },
  { view: 'reservations', label: 'Reserve', quickMode: 'reservations' },
  { view: 'sold-out', label: 'Sold out', quickMode: 'sold_out' },
  { view: 'print-tasks', label: 'Print tasks' },
  { view: 'seasonal', label: 'Seasonal items', quickMode: 'seasonal' },
  { view: 'bookkeeping', label: 'Bookkeeping', quickMode: 'bookkeeping' },
  { view: 'attendance', label: 'Attendance' },
];

const NEEDS: Record<string, [Resource, PermissionAction]> = {
  sale: ['orders', 'create'],
  tables: ['orders', 'create'],
  catalog: ['items', 'read'],
  seasonal: ['seasonal_prices', 'read'],
  messages: ['orders', 'read'],
  orders: ['orders', 'read'],
  'print-tasks': ['orders', 'read'],
  reports: ['reports', 'read'],
  members: ['members', 'read'],
  reservations: ['reservations', 'read'],
  bookkeeping: ['finance', 'read'],
};

const SHOW_TOTALS = ['shift', 'reports', 'bookkeeping'];
const REPORT_ROLES = ['admin_store', 'admin_it_provider', 'admin_operation_provider'];

/** Whether the signed-in person may open a view of the register. */
export function cashierViewAllowed(view: string): boolean {
  if (!state.boot || !can('pos')) return false;
  const { permissions, user } = state.boot;
  if (SHOW_TOTALS.includes(view) && permissions.sales_totals?.read === false) return false;
  if (view === 'reports' && !REPORT_ROLES.includes(user.role)) return false;
  if (view === 'sold-out') return can('items') || can('toppings');
  const need = Object.hasOwn(NEEDS, view) && NEEDS[view];
  return !need || can(...need);
}

/** What the rail offers this person at this outlet now. */
export function offeredNavItems(): NavItem[] {
  if (!can('pos')) return [];
  const sellsByCard = cashierUsesOrderCards(state.posData);
  return cashierNavItems
    .map(item => (item.view === 'tables' && sellsByCard ? { ...item, view: 'sale' } : item))
    .filter(isOffered);
}

function isOffered({ view, quickMode }: NavItem): boolean {
  if (quickMode && state.cashierProfile?.behavior.quick_modes?.[quickMode] === false) return false;
  if (view === 'seasonal' && !sellsSeasonalItems()) return false;
  return cashierViewAllowed(view);
}

/** The outlet whose items were last seen, and whether some are seasonal. */
let seen: { outlet?: typeof state.storeId; seasonal?: boolean } | undefined;
const SEEN = 'nalvo.pos.seasonal.v1';

/** The floor loads no items: the rail must not lose a tool there, nor gain one under somebody's finger after a start. */
function sellsSeasonalItems(): boolean {
  seen ??= lastSeen();
  const { items = [] } = state.posData ?? {};
  if (items.length) noteSeasonal(items.some(item => item.is_seasonal));
  return seen.outlet === state.storeId && !!seen.seasonal;
}

function noteSeasonal(seasonal: boolean): void {
  if (seen!.outlet === state.storeId && seen!.seasonal === seasonal) return;
  seen = { outlet: state.storeId, seasonal };
  try {
    localStorage.setItem(SEEN, JSON.stringify(seen));
  } catch {
    // Without storage, the rail follows once the items are there.
  }
}

function lastSeen(): NonNullable<typeof seen> {
  try {
    return JSON.parse(localStorage.getItem(SEEN) ?? 'null') ?? {};
  } catch {
    return {};
  }
}
