import { draw, html, type Markup } from '../../../shared/page/html';

export interface LoadingOptions {
  /** Drawn when the host shows no register yet, or another view of it. */
  initialMarkup?: Markup | (() => Markup);
  changeView?: boolean;
  label?: string;
  slowLabel?: string;
  timers?: Pick<typeof globalThis, 'setTimeout' | 'clearTimeout'>;
}

/** A view that is ready sooner shows no notice. */
const NOTICE_DELAY = 140;
const SLOW_AFTER = 8000;

/** The running loading of each host: what ends it. */
const running = new WeakMap<Element, () => void>();

/** Locks the register's frame, except its rail, until the returned function is called. */
export function begin(host: Element, options: LoadingOptions = {}): () => void {
  const { initialMarkup, changeView = false, label = 'Loading…', slowLabel = 'Still loading…' } = options;
  const timers = options.timers ?? globalThis;
  running.get(host)?.();
  if (initialMarkup && (changeView || !host.querySelector('.register-shell')))
    draw(host, typeof initialMarkup === 'function' ? initialMarkup() : initialMarkup);

  const unlock = lockFrame(host);
  const status = statusElement(label);
  host.append(status);
  host.classList.add('pos-loading-active');
  const notice = timers.setTimeout(() => {
    status.hidden = false;
  }, NOTICE_DELAY);
  const slow = timers.setTimeout(() => {
    status.querySelector('[data-pos-loading-label]')!.textContent = slowLabel;
    status.classList.add('is-slow');
  }, SLOW_AFTER);

  function finish(): void {
    if (running.get(host) !== finish) return;
    running.delete(host);
    timers.clearTimeout(notice);
    timers.clearTimeout(slow);
    status.remove();
    unlock();
    host.classList.remove('pos-loading-active');
  }
  running.set(host, finish);
  return finish;
}

/** What was locked before stays locked after. */
function lockFrame(host: Element): () => void {
  const parts = [...host.querySelectorAll<HTMLElement>('.register-shell > :not(.cashier-rail)')];
  const locked = parts.filter(part => !part.inert);
  for (const part of locked) part.inert = true;
  return () => {
    for (const part of locked) part.inert = false;
  };
}

function statusElement(label: string): HTMLElement {
  const status = document.createElement('div');
  status.className = 'pos-loading-status';
  status.hidden = true;
  status.setAttribute('role', 'status');
  status.setAttribute('aria-live', 'polite');
  status.setAttribute('aria-atomic', 'true');
  draw(
    status,
    html`<span class="pos-loading-dots" aria-hidden="true"><i></i><i></i><i></i></span>
      <span data-pos-loading-label>${label}</span>`,
  );
  return status;
}
