import { orders } from '../../subsystems';
import { $ } from '../dom';
import { state } from '../state';

/** What needs attention in an outlet. */
export interface OperationalNotifications {
  dashboard?: { open_orders?: number; low_stock?: unknown[] };
  reservations?: unknown[];
}

export function notificationCount({ dashboard, reservations }: OperationalNotifications): number {
  return (Number(dashboard?.open_orders) || 0) + (dashboard?.low_stock?.length ?? 0) + (reservations?.length ?? 0);
}

/** Counts on the bell what needs attention. The register has its own signs. */
export async function refreshNotificationCount(force = false): Promise<void> {
  if (state.route === 'pos') return;
  try {
    orders.syncNotificationButton(await orders.loadOperationalNotifications(force));
  } catch {
    const bell = $('#notification-button');
    if (!bell) return;
    bell.dataset['count'] = '';
    bell.querySelector<HTMLElement>('.count-badge')!.hidden = true;
  }
}
