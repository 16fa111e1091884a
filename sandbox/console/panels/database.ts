/*
 * Makes the static markup of the console's database view: a list of tables at the left, and at the
 * right a desk with three parts for rows, SQL and the audit. Each tab's data-open-part equals the
 * data-database-part of the section it opens, and rows is both the active tab and the one section
 * not hidden. The parts are constants that the exported markup reads at load, so they must stand
 * above it. No data is read here; scripts find the elements by id.
 */
import { ChevronLeft, ChevronRight, RefreshCw, Search } from 'lucide';
import { html, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

/**
 * Buttons that start a statement of each kind. The id is made from the word in lower case, so
 * DELETE gives database-delete; a new word here also needs a script that knows its id.
 */
const TEMPLATES = ['SELECT', 'INSERT', 'UPDATE', 'DELETE', 'CREATE'].map(
  kind => html`<button id="database-${kind.toLowerCase()}" class="link-button" type="button">${kind}</button>`,
);

/**
 * The part that shows first. Search, Previous and Next start disabled because there is nothing to
 * search or page through until a table is chosen, and the structure stays hidden until asked for.
 */
const ROWS = html`<section data-database-part="rows">
  <div class="bar"><h2 id="selected-database-table">Choose a table</h2><span id="database-table-meta" class="quiet"></span>
    <button id="database-structure" class="button push" type="button">Structure</button>
    <label class="field search">${raw(icon(Search))}<input id="database-row-search" type="search" placeholder="Search rows" aria-label="Search rows" disabled></label></div>
  <div id="database-structure-details" class="scroll" hidden></div>
  <div id="database-rows" class="scroll code"><div class="empty">Choose a table to see its rows.</div></div>
  <footer class="bar"><button id="database-previous" class="button icon-only" type="button" aria-label="Previous" disabled>${raw(icon(ChevronLeft))}</button>
    <span id="database-page"></span>
    <button id="database-next" class="button icon-only" type="button" aria-label="Next" disabled>${raw(icon(ChevronRight))}</button></footer>
</section>`;

/**
 * Two editors, one for the statement and one for its parameters; "[]" is only a placeholder, so
 * the second starts out empty. The panel for committing is hidden at first and asks for a typed
 * phrase, the console password and a ticked box. These fields stand in no form and carry no check
 * of their own, so whatever handles commit-sql has to read and test each of them. The phrase
 * itself is left blank for a script to write.
 */
const SQL = html`<section data-database-part="sql" hidden>
  <div class="editors">
    <div class="editor"><header class="bar"><small>Start from</small>${raw(TEMPLATES)}
      <button id="load-sql-sample" class="link-button" type="button">Failed requests</button><span id="statement-badge" class="badge push"></span></header>
      <textarea id="sql-editor" aria-label="Statement" spellcheck="false"></textarea></div>
    <div class="editor"><header class="bar"><small>Parameters</small></header>
      <textarea id="sql-parameters" aria-label="Parameters" spellcheck="false" placeholder="[]"></textarea></div>
  </div>
  <div class="bar"><button id="run-sql" class="button primary" type="button">Run SQL</button><small>Ctrl + Enter</small>
    <button id="explain-sql" class="button" type="button">Explain</button><strong id="sql-meta"></strong>
    <span id="write-confirm" class="quiet" hidden>A change is rehearsed first; nothing is committed yet.</span>
    <button id="export-sql" class="button push" type="button" disabled>Download CSV</button></div>
  <div id="sql-commit-panel" class="note warn" hidden>
    <p>To commit exactly this preview, type <code id="sql-confirmation-phrase"></code>. <span id="sql-preview-database"></span></p>
    <div class="bar">
      <label class="field"><input id="write-confirmation" aria-label="Confirmation phrase" autocomplete="off" spellcheck="false"></label>
      <label class="field"><input id="sql-commit-password" type="password" placeholder="Console password" aria-label="Console password" autocomplete="current-password"></label>
      <label class="tick-line"><input id="sql-commit-ack" type="checkbox" class="tick-box"><span>I have read what this changes.</span></label>
      <button id="commit-sql" class="button danger push" type="button">Commit change</button>
      <button id="discard-sql" class="button" type="button">Discard</button></div>
  </div>
  <div id="sql-result" class="scroll code"></div>
</section>`;

/**
 * Starts hidden, with an empty list and no waiting text, so it stays blank until a script fills
 * database-audit. Refresh has its own id, apart from the button that reads the schema again.
 */
const AUDIT = html`<section data-database-part="audit" hidden>
  <div class="bar"><h2>Statements that ran</h2><button id="refresh-audit" class="button push" type="button">${raw(icon(RefreshCw))}Refresh</button></div>
  <div id="database-audit" class="scroll code"></div>
</section>`;

/** What there is at the left, what one does with it at the right. */
export const database = html`
  <aside class="card table-list">
    <header class="bar"><h1>Database</h1><button id="database-refresh" class="button push" type="button">${raw(icon(RefreshCw))}Refresh schema</button></header>
    <div id="database-summary"><p class="quiet">Reading the schema…</p></div>
    <label class="field search">${raw(icon(Search))}<input id="table-search" type="search" placeholder="Find a table" aria-label="Find a table"></label>
    <nav id="database-tables" aria-label="Tables"></nav>
  </aside>
  <div class="card database-desk">
    <header class="bar"><div class="tabs">${raw(
      [
        ['rows', 'Table rows'],
        ['sql', 'SQL console'],
        ['audit', 'Audit'],
      ].map(
        ([part, label]) =>
          html`<button type="button" data-open-part="${part}" class="${part === 'rows' && 'active'}">${label}</button>`,
      ),
    )}</div>
      <span id="database-export-status" class="quiet push" role="status">Copy of the whole database</span><a id="database-export-download" hidden>Download again</a>
      <button id="database-export-sqlite" class="button" type="button">SQLite file</button>
      <button id="database-export-dump" class="button" type="button">SQL dump</button></header>
    ${raw([ROWS, SQL, AUDIT])}
  </div>`;
