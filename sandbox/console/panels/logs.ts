/*
 * Makes the static markup of the request log view: a filter form, an empty table with paging
 * buttons, and a dialog for a single request. The filters are read by their field names, the other
 * elements by id. Apply has no type and so submits the form, while Reset puts the fields back
 * through the browser. Both paging buttons start disabled, as no page has been loaded.
 */
import { ChevronLeft, ChevronRight, RefreshCw, Search, X } from 'lucide';
import { html, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

/**
 * The methods that can be picked besides Any, in menu order. Their options have no value
 * attribute, so the text itself, such as GET, is what the form gives.
 */
const METHODS = ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'];

/** Filters, a page of requests, and one of them in a sheet beside its list. */
export const logs = html`
  <header class="view-head">
    <h1>Request logs</h1><span id="logs-total" class="quiet"></span><span id="logs-page" class="quiet"></span>
    <button id="refresh-logs" class="button" type="button">${raw(icon(RefreshCw))}Refresh</button>
  </header>
  <form id="log-filters">
    <label class="field search">${raw(icon(Search))}<input name="search" type="search" placeholder="Path, user, IP or error" aria-label="Path, user, IP or error"></label>
    <label class="field"><span>Method</span><select name="method"><option value="">Any</option>${raw(
      METHODS.map(method => html`<option>${method}</option>`),
    )}</select></label>
    <label class="field"><input name="failure" type="checkbox"><span>Failures only</span></label>
    <label class="field"><span>From</span><input name="from" type="datetime-local"></label>
    <label class="field"><span>To</span><input name="to" type="datetime-local"></label>
    <button class="button primary">Apply</button><button class="button plain" type="reset">Reset</button>
  </form>
  <div id="logs-table" class="card scroll"></div>
  <footer class="view-head">
    <button id="logs-previous" class="button icon-only" type="button" aria-label="Previous" disabled>${raw(icon(ChevronLeft))}</button>
    <span id="logs-place"></span>
    <button id="logs-next" class="button icon-only" type="button" aria-label="Next" disabled>${raw(icon(ChevronRight))}</button>
  </footer>
  <dialog id="log-dialog" class="side-sheet" aria-labelledby="log-title">
    <div class="sheet">
      <header><h2 id="log-title"></h2><button id="close-log-dialog" class="button plain icon-only" type="button" aria-label="Close">${raw(icon(X))}</button></header>
      <div id="log-detail" class="sheet-body"></div>
    </div>
  </dialog>`;
