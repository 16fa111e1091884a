import { $ } from '../shell/dom';
import { tr } from '../shell/language';
import { notificationCount, type OperationalNotifications } from '../shell/notification-count';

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
  badge.textContent = count > 99 ? '99+' : String(count);
}
