import { noticePlace } from '../../shared/page/notice-place';

export const toast = noticePlace(() => document.getElementById('toast'), 'toast', 3800);

/** A failed read or write, unless the sign-in screen already tells of it. */
export function toastFailure(error: unknown): void {
  if ((error as { status?: number }).status !== 401) toast((error as Error).message, 'error');
}
