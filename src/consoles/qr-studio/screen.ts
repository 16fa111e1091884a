/*
 * Builds the static page of the studio as markup: the choice of company and outlet, the card that
 * chooses the QR, the design form and the preview with its downloads. Nothing here reacts to
 * anything; the data-part names are the link to the code that does, since newStudio collects those
 * elements into a map and part looks them up by name. The markup therefore has to be in the host
 * before newStudio runs, and a renamed data-part needs the same change wherever part asks for it.
 */
import { Download, RefreshCw, Search } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { designForm, styleCard } from './design-markup';
import { tabButtons, tabField } from './tabs';

/**
 * Both texts go into constants further down that are built while the module loads, so they have to
 * be declared above CHOOSE and PREVIEW.
 */
export const NO_TITLE = 'Your next counter piece';
export const NO_OUTLET = 'Choose an outlet';

/**
 * CHOOSE and PREVIEW are declared below, which works because they are read only when this function
 * is called, after the module has loaded. The outlet select starts disabled with a placeholder;
 * offer in source.ts enables it once there is more than the placeholder to choose.
 */
export function studioMarkup(): Markup {
  return html`<header class="view-head">
    <div><span class="eyebrow">Kuvo POS · Creative services</span><h1>QR Print Studio</h1></div>
    <p class="studio-message" data-part="message" role="status" aria-live="polite" hidden></p>
    <p class="quiet studio-intro">Turn an outlet link or table QR into artwork for acrylic stands, wood displays and printed signs.</p>
    <button type="button" class="button" data-part="refresh">${raw(icon(RefreshCw))}Refresh outlets</button>
  </header>
  <div class="studio-source">
    <label class="field"><span>Find a company</span><input type="search" data-part="company-search" placeholder="Company name" maxlength="100"></label>
    <label class="field"><span>Company</span><select data-part="company"><option value="">Loading companies…</option></select></label>
    <label class="field"><span>Outlet</span><select data-part="outlet" disabled><option value="">Choose a company first</option></select></label>
  </div>
  ${raw(CHOOSE)}
  <div class="studio-design">${raw(designForm())}${raw(styleCard())}</div>
  ${raw(PREVIEW)}`;
}

/**
 * The tab marked at the start, 'outlet', has to agree with the mode that newStudio sets. For the
 * same reason the tables panel starts hidden: selectMode shows it together with the batch block of
 * the preview when the mode becomes 'tables'. The list stays empty until tables draws its rows
 * into it.
 */
const CHOOSE = html`<section class="card studio-choose">
  <header><h2>1. Choose the QR</h2><p class="quiet" data-part="count">${NO_OUTLET}</p></header>
  ${raw(tabButtons('mode', 'QR destination', { outlet: 'Online outlet', tables: 'Tables' }, 'outlet'))}
  <p class="quiet">Online outlet opens the customer menu. Table codes also select the correct table.</p>
  <p class="note warn" data-part="warnings" hidden></p>
  <div class="studio-tables" data-part="tables-panel" hidden>
    <label class="field">${raw(icon(Search))}<input type="search" data-part="table-search" placeholder="Find table, code or area" aria-label="Find a table"></label>
    <div class="studio-ends"><button type="button" class="link-button" data-part="select-all">Select all</button>
      <button type="button" class="link-button" data-part="select-none">Clear</button></div>
    <ul data-part="tables"></ul>
  </div>
</section>`;

/**
 * The stage starts with the class desk, matching the surface chosen in the tabs above it. The
 * artwork holder contains a single canvas without a data-part, which stage.ts finds through its
 * holder, and it starts hidden because there is no artwork yet. Facts, destination, batch and
 * cancel button start hidden too. The progress line stays visible but empty, so that a screen
 * reader announces what is written there later.
 */
const PREVIEW = html`<aside class="card studio-preview">
  <header class="card-head"><div><span class="eyebrow">Live artwork</span><h2 data-part="title">${NO_TITLE}</h2></div>
    ${raw(tabField('surface', 'Preview surface', { desk: 'Desk', acrylic: 'Acrylic', wood: 'Wood' }, 'desk'))}</header>
  <div class="studio-stage desk" data-part="stage">
    <div class="empty" data-part="empty"><b aria-hidden="true">▦</b><h3>Start with a company &amp; outlet</h3>
      <p class="quiet">Your design appears here. Switch frames, wording and print sizes to see it update.</p></div>
    <p class="studio-fault" data-part="fault" aria-hidden="true" hidden></p>
    <div class="studio-artwork" data-part="artwork" hidden><canvas role="img"></canvas></div>
  </div>
  <p class="quiet">Surface is a display mockup. Downloads contain the flat artwork for your printer.</p>
  <p class="studio-facts" data-part="specification" hidden><span><b data-part="print-size"></b> finished size</span>
    <span><b data-part="pixels"></b> · <span data-part="resolution"></span></span></p>
  <p class="studio-facts" data-part="destination" hidden><span>Scan destination</span><a data-part="link" target="_blank" rel="noopener noreferrer"></a></p>
  <div class="studio-exports">
    <button type="button" class="button primary" data-part="png">${raw(icon(Download))}Download PNG</button>
    <button type="button" class="button" data-part="jpeg">Download JPEG</button>
    <div class="studio-batch" data-part="batch" hidden>
      <label class="field"><span>Table file format</span><select data-part="format"><option value="png">PNG</option><option value="jpeg">JPEG</option></select></label>
      <button type="button" class="button" data-part="zip">Download selected tables (.zip)</button>
    </div>
    <button type="button" class="button danger" data-part="cancel" hidden>Cancel batch</button>
    <p role="status" aria-live="polite" data-part="progress"></p>
  </div>
  <p class="quiet">High error correction · 4-module white margin · logo outside the QR. Scan a printed sample before producing a full batch.</p>
</aside>`;
