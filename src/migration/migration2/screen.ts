import { RefreshCw } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';

/** Where production is, unless the page says otherwise: the service that serves it. */
export function productionOrigin(): string {
  return document.documentElement.dataset['serviceOrigin'] || location.origin;
}

/** Both sides of a transfer stand on one screen: an installation may be either. */
export function screenMarkup(): Markup {
  return html`<header class="view-head"><div><span class="eyebrow">Zorim only · second migration option</span><h1>Migration 2.0</h1>
      <p class="quiet">Send a verified DodaVIV capture from this PC directly to production in resumable chunks.</p></div>
      <button id="mig2-refresh" class="button push" type="button">${raw(icon(RefreshCw))}Refresh</button></header>
    <p id="mig2-message" role="status" aria-live="polite"></p>
    <section id="mig2-downloads" class="card mig2-panel" hidden></section>
    <section id="mig2-source-preparation"></section>
    <div class="mig2-sides">${raw([RECEIVER, giver()])}</div>
    <div id="mig2-operational-imports"></div>
    ${raw(PROGRESS)}
    <p id="mig2-local-updated" class="quiet" role="status" aria-live="polite">Loading saved migration status…</p>
    <div id="mig2-jobs"></div>`;
}

const RECEIVER = html`<section class="card mig2-panel"><h2>Production receiver</h2>
  <p>Open this menu on production first. Create a pairing code, then paste it into the local giver form. This code only permits Migration 2.0 transfers.</p>
  <button id="mig2-pair" class="button" type="button" disabled>Create receiver pairing code</button>
  <label id="mig2-new-code-label" class="labelled-field" hidden><span>Full pairing code · starts with MIG2. · shown once</span>
    <span class="field"><textarea id="mig2-new-code" rows="2" readonly autocomplete="off" spellcheck="false"></textarea></span></label>
  <button id="mig2-copy-code" class="button" type="button" hidden>Copy pairing code</button>
  <p id="mig2-copy-message" role="status" aria-live="polite"></p>
  <p id="mig2-code-expiry"></p>
  <div id="mig2-pairs"></div></section>`;

function giver(): Markup {
  return html`<section class="card mig2-panel"><h2>Local PC giver</h2>
    <p>The VPN stays on this PC. The production receiver needs no connection to DodaVIV.</p>
    <form id="mig2-giver" novalidate>
      <label class="labelled-field"><span>Captured company / outlets</span><span id="mig2-source-field" class="field"><select id="mig2-source"></select></span></label>
      <button id="mig2-prepare" class="link-button" type="button">Prepare a source capture above</button>
      <p class="quiet">Preserve source data must reach 100% before sending. Source-only jobs stop there; production translates the capture.</p>
      <label class="labelled-field"><span>Production URL</span><span class="field"><input id="mig2-url" type="url" value="${productionOrigin()}"></span></label>
      <label class="labelled-field"><span>Receiver pairing code</span><span class="field"><input id="mig2-code" type="password" autocomplete="one-time-code" spellcheck="false" placeholder="MIG2.&lt;pairing ID&gt;.&lt;secret&gt;"></span>
        <small>Copy the full code starting with MIG2. from production. The pairing ID alone is incomplete.</small></label>
      <button id="mig2-send" class="button primary" disabled>Start sending chunks</button>
      <p id="mig2-send-message" role="status" aria-live="polite"></p>
    </form>
    <p class="quiet">Both installations must use the same mapper version and existing migration transfer key. This option creates no large download/upload package.</p></section>`;
}

const PROGRESS = html`<section class="card mig2-panel"><h2>Local progress, resync and retries</h2>
  <p>Successful chunks are acknowledged after being saved on production. The existing translator starts after the complete capture and its relationships can be verified. On production, Open while importing can prepare daily operations first and continue the captured history afterward.</p>
  <p>Before opening in Kuvo, click <b>Resync</b> on a finished transfer to catch up new DodaVIV sales and changes. Keep this PC’s VPN connected. Existing source identities update instead of duplicating. Once opened for Kuvo sales, finish the existing capture; replaying operational data from DodaVIV requires conflict review.</p>
  <p>Saved work survives restarts of the local server. Pending jobs restart automatically; paused or failed jobs use Resume / retry. Keep the local migration files for recovery.</p>
  <label class="button"><input id="mig2-retry-file" type="file" class="unseen" accept=".txt,text/plain">Retry using a local failure TXT</label>
  <p id="mig2-reports" class="quiet"></p></section>`;
