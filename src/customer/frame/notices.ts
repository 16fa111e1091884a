import { tr } from './language';
import { failureText } from './menu-request';

const SHOWN_MS = 3500;

/** Tells the guest something in passing. */
export function toast(message: string, kind: 'success' | 'error' | 'info' = 'success'): void {
  const notice = document.createElement('p');
  notice.className = `toast ${kind}`;
  notice.textContent = message;
  const stack = document.getElementById('toast-stack');
  // What went wrong before has been put right.
  if (kind === 'success') for (const failure of stack?.querySelectorAll('.error') ?? []) failure.remove();
  stack?.append(notice);
  setTimeout(() => notice.remove(), SHOWN_MS);
}

export function clearNotices(): void {
  document.getElementById('toast-stack')?.replaceChildren();
}

/** For work that a press began: its failure must not pass in silence. */
export function tellFailure(failure: unknown): void {
  toast(tr(failureText(failure)), 'error');
}
