import type { Resource } from '../../shared/records';
import type { NeedsAttention } from '../../shared/requests/service/reports';
import { orders } from '../../subsystems';
import { $ } from '../dom';
import { noteOwner } from '../late-replies';
import { can } from '../permissions';
import type { ApiError } from '../request/api-error';
import { state } from '../state';
import { tr } from '../texts/language';

interface ComingGuest {
  customer_name?: string;
  reservation_time: number;
  party_size?: number;
  status: string;
}

/** What needs attention in an outlet. */
export interface OperationalNotifications {
  dashboard?: Partial<NeedsAttention>;
  reservations?: ComingGuest[];
}

/** Who may see none of these has no use for the bell. */
const SHOWN: Resource[] = ['orders', 'inventory', 'ingredients', 'reservations'];

function notificationCount({ dashboard, reservations }: OperationalNotifications): number {
  return (Number(dashboard?.open_orders) || 0) + (dashboard?.low_stock?.length ?? 0) + (reservations?.length ?? 0);
}

/** Reads what needs attention and counts it on the bell. The register has its own signs. */
export async function refreshNotificationCount(force = false): Promise<void> {
  if (state.route === 'pos') return;
  const sameOwner = noteOwner();
  try {
    const notifications = await orders.loadOperationalNotifications(force);
    if (sameOwner()) syncNotificationButton(notifications);
  } catch (failure) {
    const bell = $('#notification-button');
    if (!bell || !sameOwner()) return;
    // The turnover can be told from it.
    bell.hidden = (failure as ApiError).status === 403;
    bell.dataset['count'] = '';
    bell.querySelector<HTMLElement>('.count-badge')!.hidden = true;
  }
}

/** Counts it on the bell. */
export function syncNotificationButton(notifications: OperationalNotifications): void {
  const bell = $('#notification-button');
  if (!bell) return;
  bell.hidden = !SHOWN.some(resource => can(resource));
  const count = notificationCount(notifications);
  const label = tr(count ? `${count} operational notifications` : 'No operational notifications');
  bell.dataset['count'] = String(count);
  bell.setAttribute('aria-label', label);
  bell.title = label;
  const badge = bell.querySelector<HTMLElement>('.count-badge')!;
  badge.hidden = !count;
  badge.textContent = count > 99 ? '99+' : String(count);
}
