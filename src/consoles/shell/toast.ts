const SHOWN_FOR = 3800;

let hiding: ReturnType<typeof setTimeout> | undefined;

/** The console has one place for passing notices: a new one replaces the one before. */
export function toast(message: string, kind: '' | 'error' = ''): void {
  const place = document.getElementById('toast');
  if (!place) return;
  place.textContent = message;
  place.className = `toast show ${kind}`.trim();
  clearTimeout(hiding);
  hiding = setTimeout(() => {
    place.className = 'toast';
  }, SHOWN_FOR);
}

/** A failed read or write, unless the sign-in screen already tells of it. */
export function toastFailure(error: unknown): void {
  if ((error as { status?: number }).status !== 401) toast((error as Error).message, 'error');
}
