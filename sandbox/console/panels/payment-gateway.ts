import { Copy, Search } from 'lucide';
import { html, type Markup, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

const masked = (name: string, label: string): Markup =>
  html`<label class="labelled-field"><span>${label}</span><span class="field"><input id="doku-${name}" type="password"
    autocomplete="off" spellcheck="false"></span><small id="doku-${name}-status"></small></label>`;

const switchLine = (name: string, label: string): Markup =>
  html`<label class="switch-line"><span>${label}</span><input id="doku-${name}" type="checkbox" role="switch"></label>`;

const capability = (name: string, label: string): Markup =>
  html`<label class="tick-line"><input id="doku-capability-${name}" type="checkbox" class="tick-box"><span>${label}</span></label>`;

const searched = (kind: 'company' | 'store', title: string, more: string, list: string): Markup =>
  html`<section class="card gateway-list"><header><div><h2>${title}</h2><p class="quiet">${more}</p></div>
    <label class="field search">${raw(icon(Search))}<input id="doku-${kind}-search" type="search" placeholder="Search" aria-label="Search: ${title}"></label></header>
    <div id="doku-${list}"><div class="empty">Loading…</div></div></section>`;

/** The gateway's account above; who may use it below. */
export const paymentGateway = html`
  <header class="view-head"><h1>Payment gateway</h1>
    <span id="doku-environment-badge" class="badge"></span><span id="doku-readiness-badge" class="badge"></span></header>
  <div id="doku-fallback-notice" class="note"></div>
  <div id="doku-status-grid" class="card gateway-tiles"></div>
  <form id="doku-global-form" class="card" novalidate>
    <section><h2>Provider</h2>
      <label class="labelled-field"><span>Environment</span><span class="field"><select id="doku-environment">
        <option value="sandbox">Sandbox</option><option value="production">Production</option></select></span></label>
      ${raw([switchLine('enabled', 'DOKU enabled'), switchLine('checkout-enabled', 'QRIS checkout enabled')])}
      <label class="labelled-field"><span>Platform fee</span><span class="field percent"><input id="doku-platform-fee" type="number" min="0" step="any"><span class="unit">%</span></span></label>
      <label class="labelled-field"><span>Callback URL</span><span class="field"><input id="doku-callback-url" readonly><button id="doku-copy-callback" class="button plain icon-only" type="button" aria-label="Copy the callback URL">${raw(icon(Copy))}</button></span></label>
    </section>
    <section><h2>Gateway account</h2>
      ${raw([
        capability('business-account', 'Business account'),
        capability('qris-checkout', 'QRIS checkout'),
        capability('subaccount-service', 'Subaccount service'),
        capability('webhook', 'Webhook registered'),
      ])}
      <div id="doku-foundation-readiness" class="quiet"></div>
      <div id="doku-readiness-reasons" class="note warn" hidden></div>
    </section>
    <section><h2>Credentials</h2>
      ${raw([
        masked('client-id', 'Client ID'),
        masked('client-secret', 'Secret key'),
        masked('snap-client-secret', 'SNAP client secret'),
      ])}
      <label class="labelled-field"><span>SNAP private key</span><span class="field"><textarea id="doku-snap-private-key" class="masked"
        rows="3" autocomplete="off" spellcheck="false"></textarea></span><small id="doku-snap-private-key-status"></small></label>
    </section>
    <footer><span id="doku-global-updated" class="quiet"></span>
      <button id="doku-save-global" class="button primary" disabled>Save provider configuration</button></footer>
  </form>
  ${raw([
    searched('company', 'Companies', 'Who may take managed QRIS payments.', 'companies'),
    searched('store', 'Outlets', 'Where the gateway pays each outlet’s money.', 'stores'),
  ])}`;
