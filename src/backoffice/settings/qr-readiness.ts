/*
 * Builds a note that says whether a customer QR link passed its setup checks, with the single
 * checks listed below it unless the compact form is asked for. It only returns markup; the caller
 * supplies the readiness and places the result.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { QrReadiness } from '../../shared/requests/service/settings';
import { tr } from '../../shell/texts/language';

const READY = {
  mark: '✓',
  title: 'QR link checks passed',
  text: 'The website address passed the setup checks. Scan this QR code with a customer phone to confirm it opens before sharing.',
};
const NOT_READY = {
  mark: '!',
  title: 'Set up your customer QR link before sharing',
  text: 'You can continue testing here. Before sharing this QR code with customers, ask your administrator to set up a public, secure website address for this store. No WeChat account is needed.',
};

/** Whether customers will reach the link behind a code; `compact` leaves the technical part out. */
export function qrCompatibilityPanel(readiness?: QrReadiness | null, compact = false): Markup {
  // Only a definite true counts as ready; a missing or null readiness gives the warning.
  const ready = readiness?.wechat_technical_ready === true;
  const { mark, title, text } = ready ? READY : NOT_READY;
  return html`<section class="note${!ready && ' warn'}" aria-label="${tr('Customer QR link setup')}">
    <strong><span aria-hidden="true">${mark}</span> ${tr(title)}</strong>
    <p>${tr(text)}</p>
    ${raw(!compact && details(readiness))}
  </section>`;
}

function details(readiness: QrReadiness | null | undefined): Markup {
  // Anything but an array counts as no checks, which leaves the list empty.
  const checks = Array.isArray(readiness?.checks) ? readiness.checks : [];
  // What to do about a check is shown only where it failed.
  const rows = checks.map(
    ({ ok, label, action }) => html`<li>${ok ? '✓' : '×'} ${label}${raw(!ok && html` <small>${action}</small>`)}</li>`,
  );
  return html`<details>
    <summary>${tr('Technical details for your administrator')}</summary>
    <ul>${raw(rows)}</ul>
    <p>${readiness?.note}</p>
  </details>`;
}
