import { noticePlace } from '../../shared/page/notice-place';

export const toast = noticePlace(toastPlace, 'toast', 3800);

/** An open dialog lies over everything outside it. */
function toastPlace(): Element | null {
  const notice = document.getElementById('toast');
  const dialog = document.querySelector('dialog[open]');
  if (!notice || notice.parentElement === (dialog ?? document.body)) return notice;
  (dialog ?? document.body).append(notice);
  dialog?.addEventListener('close', () => dialog.contains(notice) && document.body.append(notice), { once: true });
  return notice;
}

/** A failed read or write, unless the sign-in screen already tells of it. */
export function toastFailure(error: unknown): void {
  if ((error as { status?: number }).status !== 401) toast((error as Error).message, 'error');
}
