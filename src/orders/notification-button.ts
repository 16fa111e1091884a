/*
 * Writes the number of notifications on the bell as data, label, tooltip and badge, and does
 * nothing on a page without the bell.
 */
import { $ } from '../shell/dom';
import { notificationCount, type OperationalNotifications } from '../shell/navigation/notification-count';
import { tr } from '../shell/texts/language';

/** Counts on the bell what needs attention. */
export function syncNotificationButton(notifications: OperationalNotifications): void {
  const bell = $('#notification-button');
  if (!bell) return;
  const count = notificationCount(notifications);
  const label = tr(count ? `${count} operational notifications` : 'No operational notifications');
  bell.dataset['count'] = String(count);
  bell.setAttribute('aria-label', label);
  bell.title = label;
  const badge = bell.querySelector<HTMLElement>('.count-badge')!;
  badge.hidden = !count;
  // 99 is shown as it is and 100 as "99+"; the label keeps the full number.
  badge.textContent = count > 99 ? '99+' : String(count);
}
