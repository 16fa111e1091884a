import { draw, html, type Markup, raw } from '../../shared/page/html';
import { ticket } from '../../subsystems';
import { androidPosHost } from '../android-host';
import { $, $$ } from '../dom';
import { state } from '../state';
import { catalogTerms } from '../texts/business-texts';
import { tr } from '../texts/language';

export type ToastTone = 'success' | 'error' | 'notice';

const TOAST_TIME = 3600;
const TOASTS_AT_ONCE = 3;
/** So long on the screen, a notice has been read. */
const READ_TIME = 1000;
/** Marks what nobody here has pressed for. */
const NEWS = 'news';
/** Work that ends sooner shows no notice: a flash would only unsettle. */
const NOTICE_DELAY = 140;

/** Shows a short notice. The register, where customers look on, has errors in the calmer tone of notices. */
export function toast(message: string, type: ToastTone = 'success'): void {
  showToast(message, type, false);
}

/** A notice with a merchant's name in it, which no language may change: the rest is translated already. */
export function namedToast(message: string, type: ToastTone = 'success'): void {
  showToast(message, type, true);
}

function showToast(message: string, type: ToastTone, isNamed: boolean, mark = ''): void {
  const stack = $('#toast-stack');
  if (!stack) return;
  const tone = type === 'error' && (state.route === 'pos' || androidPosHost()) ? 'notice' : type;
  const key = `${tone}:${message}`;
  const same = $$<HTMLElement>('.toast', stack).find(other => other.dataset['toastKey'] === key);
  if (same && !same.classList.contains('read')) return;
  // That one was about the time before, and would go before this one is read.
  same?.remove();

  const notice = document.createElement('div');
  notice.className = `toast ${tone} ${mark}`.trim();
  notice.dataset['toastKey'] = key;
  notice.setAttribute('role', 'status');
  draw(
    notice,
    html`<span${isNamed && ' data-no-translate'}>${message}</span><button type="button" aria-label="${tr('Dismiss notification')}">×</button>`,
  );
  notice.querySelector('button')!.addEventListener('click', () => notice.remove());
  if (mark === NEWS) {
    $(`.${NEWS}`, stack)?.remove();
    stack.prepend(notice);
  } else stack.append(notice);
  if (stack.childElementCount > TOASTS_AT_ONCE) stack.firstElementChild!.remove();
  setTimeout(() => notice.classList.add('read'), READ_TIME);
  setTimeout(() => notice.remove(), TOAST_TIME);
}

/**
 * Tells what others did, in words that are translated already. Of a busy outlet's news only the last stands there, above
 * what answers a press, and gives way to it.
 */
export function newsToast(message: string): void {
  showToast(message, 'success', true, NEWS);
}

/** A notice with a name in it that is only true until the ticket is sent. */
export function unsentToast(message: string): void {
  showToast(message, 'success', true, 'unsent');
}

export function endUnsentToasts(): void {
  for (const notice of $$('#toast-stack .unsent')) notice.remove();
}

/** Another view has no use for what was said in the last one. What came with the change stays. */
export function endReadToasts(): void {
  for (const notice of $$('#toast-stack .read')) notice.remove();
}

/** Shows "Loading…" while a back-office action takes its time; overlapping actions share the notice. */
export async function withBackofficeLoading<Result>(action: () => Promise<Result>): Promise<Result> {
  if (state.route === 'pos') return action();
  const record = state.backofficeLoading ?? announceLoading();
  record.pending += 1;
  try {
    return await action();
  } finally {
    record.pending -= 1;
    if (!record.pending && state.backofficeLoading === record) record.cancel();
  }
}

function announceLoading(): NonNullable<typeof state.backofficeLoading> {
  const notice = document.createElement('div');
  notice.className = 'backoffice-loading-notice';
  notice.setAttribute('role', 'status');
  const timer = setTimeout(() => {
    document.body.append(notice);
    draw(notice, backofficeLoadingMarkup());
  }, NOTICE_DELAY);
  const record = {
    pending: 0,
    cancel: () => {
      clearTimeout(timer);
      notice.remove();
      state.backofficeLoading = null;
    },
  };
  state.backofficeLoading = record;
  return record;
}

function backofficeLoadingMarkup(): Markup {
  return html`<span class="loader" aria-hidden="true"></span><span>${tr('Loading…')}</span>`;
}

/** Draws the placeholder of the current route; the returned function ends it. */
export function loading(changeView = false): () => void {
  state.backofficeLoading?.cancel();
  const host = $('#main-content');
  if (!host) return () => {};
  const onRegister = state.route === 'pos';
  const skeletons = onRegister && globalThis.NalvoPosLoading;
  if (skeletons) {
    return skeletons.begin(host, {
      changeView,
      label: tr('Loading…'),
      slowLabel: tr('Still loading…'),
      initialMarkup: () => registerSkeleton(skeletons.markup),
    });
  }
  draw(
    host,
    onRegister
      ? html`<div class="loader" role="status" aria-label="${tr('Loading')}"></div>`
      : html`<div class="backoffice-loading-page" role="status">${raw(backofficeLoadingMarkup())}</div>`,
  );
  return () => {};
}

const REGISTER_TITLES: Record<string, string> = {
  tables: 'New order',
  orders: 'Orders',
  messages: 'Messages',
  settings: 'Register settings',
  shift: 'Shift',
  members: 'Member',
  reports: 'Sales reports',
  attendance: 'Attendance',
  reservations: 'Reservations',
  'sold-out': 'Sold out',
};

function registerViewTitle(view: string): string {
  return view === 'catalog' ? catalogTerms().catalog : (REGISTER_TITLES[view] ?? 'Register');
}

function registerSkeleton(markupOf: (view: string) => Markup): Markup {
  const view = state.posView || 'sale';
  const title = registerViewTitle(view);
  const skeleton = markupOf(view);
  const content = view === 'orders' ? html`${raw(ticket.cashierTop(title))}${raw(skeleton)}` : skeleton;
  return ticket.cashierShell(view, content, title, undefined, true);
}
