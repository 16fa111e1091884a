/*
 * Builds the inbox as markup in two stages: the frame once, before any data, and the list of
 * requests whenever it is drawn anew. The `data-qr-*` attributes are the agreement with `QrInbox`,
 * which finds parts, folds and buttons by them, so renaming one here breaks the behaviour there.
 * Plain values go into the `html` templates directly, while finished markup is passed through
 * `raw`.
 */
import { Check, RefreshCw, SlidersHorizontal, X } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { Translate } from '../../shared/screen/services';
import type { QrRequest } from '../live/qr-requests';
import type { Inbox } from './inbox-options';

/**
 * The keys are compared with the `data-channel` of each request; `all` stands for no filter.
 * `requestName` uses the same labels.
 */
const FILTERS = { all: 'All', dine_in: 'Dine In', pickup: 'Take Away', delivery: 'Delivery' };

/** The inbox before anything is loaded. */
export function inboxMarkup(inbox: Inbox): Markup {
  const { expanded, tr } = inbox;
  // Hidden until a list has been read, so that no number is shown before one is known.
  const count = html`<b class="badge accent" data-qr-count hidden></b>`;
  const title = tr(expanded ? 'Incoming QR orders' : 'New orders & waiting queue');
  // The compact form has no filter buttons, so its filter stays at `all`.
  if (!expanded)
    return html`<details class="qr-inbox qr-inbox-compact" data-qr-fold="inbox">
      <summary><span class="unseen">${title}</span>${raw(count)}</summary>
      <div class="qr-inbox-panel">
        <header class="qr-inbox-head"><h2>${title}</h2>${raw(tools(inbox))}</header>
        ${raw(content(tr))}
      </div>
    </details>`;
  // `all` starts as pressed, in step with the first value of `filter` in `QrInbox`.
  const filters = Object.entries(FILTERS).map(
    ([key, label]) =>
      html`<button type="button" data-qr-filter="${key}" aria-pressed="${String(key === 'all')}" class="${key === 'all' && 'active'}">${tr(label)}</button>`,
  );
  return html`<section class="qr-inbox card">
    <header class="qr-inbox-head">
      <h2>${title}</h2>${raw(count)}
      <div class="tabs" role="group" aria-label="${tr('Order type')}">${raw(filters)}</div>
      ${raw(tools(inbox))}
    </header>
    ${raw(content(tr))}
  </section>`;
}

function tools({ canManage, tr }: Inbox): Markup {
  const settings = html`<button type="button" class="button" data-qr-settings>${raw(icon(SlidersHorizontal))}<span>${tr('Approval settings')}</span></button>`;
  return html`<div class="qr-inbox-tools">
    <button type="button" class="button" data-qr-refresh>${raw(icon(RefreshCw))}<span>${tr('Refresh orders')}</span></button>
    ${raw(canManage && settings)}
  </div>`;
}

/**
 * Error line and empty notice start hidden and are only switched on later. The fold names `queue`
 * and `printing` also serve as keys for looking up the side lists.
 */
function content(tr: Translate): Markup {
  return html`<p class="note warn" role="alert" data-qr-error hidden></p>
    <div class="qr-requests" data-qr-list aria-busy="true"><p class="empty quiet">${tr('Loading incoming orders…')}</p></div>
    <p class="empty quiet" data-qr-none hidden>${tr('No incoming orders of this type.')}</p>
    ${raw(fold('queue', tr('Waiting queue')))}
    ${raw(fold('printing', tr('Printer & connection alerts')))}`;
}

/**
 * The rows stay empty until `QrInbox` finds the fold open and reads its list.
 */
const fold = (name: string, title: string): Markup =>
  html`<details class="qr-fold" data-qr-fold="${name}"><summary>${title}</summary><div data-qr-rows></div></details>`;

export function requestsMarkup(requests: readonly QrRequest[], inbox: Inbox): Markup {
  const { canReview, tr } = inbox;
  // Returns before the note about the role, which therefore appears only above actual requests.
  if (!requests.length) return html`<p class="empty quiet">${tr('No orders awaiting approval.')}</p>`;
  const role = 'Your role can view requests but cannot approve or reject orders.';
  return html`${raw(!canReview && html`<p class="note">${tr(role)}</p>`)}
    ${raw(requests.map(request => requestMarkup(request, inbox)))}`;
}

/** Who ordered, and for which place. */
export function requestName({ channel, table_name, guest_name }: QrRequest, tr: Translate): string {
  // The table comes first, then the channel's label; an unknown channel counts as Dine In. Table
  // `A1` with guest Rani gives `A1 · Rani`, a pickup without a table `Take Away · Bagas`.
  const place = table_name || tr(FILTERS[channel as keyof typeof FILTERS] ?? FILTERS.dine_in);
  return [place, guest_name].filter(Boolean).join(' · ');
}

function requestMarkup(request: QrRequest, { canReview, earlierDay, tr }: Inbox): Markup {
  const { id, channel, create_time, guest_count, seated, capacity, items = [] } = request;
  // Nobody answered it then: who ordered may be long gone.
  const sent = earlierDay?.(create_time);
  // Two guests with one of four seats taken read `2 · 1/4`. A missing guest count is shown as 1.
  // Without a capacity this line gives way to `Online order`.
  const seats = html`<span data-no-translate>${guest_count ?? 1} · ${seated ?? 0}/${capacity}</span> ${tr('seats currently used')}`;
  // `answer` travels in `data-qr-review` and is what gets sent for the request in `data-id`.
  // Without the right to review, the buttons are drawn disabled.
  const button = (answer: string, look: string, sign: Markup, label: string) =>
    html`<button type="button" class="button ${look}" data-qr-review="${answer}" data-id="${id}"${!canReview && ' disabled'}>${raw(sign)}<span>${tr(label)}</span></button>`;
  return html`<article class="qr-request" data-channel="${channel}">
    <div>
      <h3 data-no-translate>${requestName(request, tr)}</h3>
      <p class="quiet">${raw(capacity ? seats : html`${tr('Online order')}`)}</p>
      ${raw(!!sent && html`<p><span class="badge warn" data-no-translate>${sent}</span></p>`)}
      <p data-no-translate>${items.map(({ quantity, name }) => `${quantity} × ${name}`).join(', ')}</p>
    </div>
    ${raw(button('rejected', 'danger', icon(X), 'Reject order'))}
    ${raw(button('approved', 'primary', icon(Check), 'Approve order'))}
  </article>`;
}
