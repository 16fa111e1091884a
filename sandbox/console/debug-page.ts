/*
 * Builds the whole HTML of a database viewer page as a string of markup, with no data in it. Three
 * panels, a diagram, a row browser and an SQL console, are built once when the module loads, and
 * debugPageMarkup sets them into the page with a sidebar button for each. A button and its panel
 * share a name, in data-debug-view and data-view-panel, and the pair called erd starts out active.
 * Tables, counts and results are left as empty elements or waiting texts with ids, for the page's
 * scripts to fill in the browser.
 */
import { html, type Markup, raw } from '../../src/shared/page/html';
import { pageHead } from './page-head';

/**
 * Option values and the names shown for them, each name in its own language. Their order here is
 * the order of the menu, and as no option is marked selected, the browser starts on the first, en.
 */
const LANGUAGES = { en: 'English', id: 'Bahasa Indonesia', 'zh-CN': '中文', ko: '한국어', ja: '日本語' };

/**
 * A sidebar button. The name has to equal the data-view-panel of a section below, and erd alone
 * gets the active class, as its panel does: view('sql', …) gives class "debug-nav entry",
 * view('erd', …) "debug-nav entry active". The space inside ' active' keeps the two class names
 * apart.
 */
const view = (name: string, title: string, more: string): Markup =>
  html`<button type="button" class="debug-nav entry${name === 'erd' && ' active'}" data-debug-view="${name}"><span><strong>${title}</strong><small>${more}</small></span></button>`;

/**
 * The panel that starts active, so its name must stay the one that view() marks. The four figures
 * show "…" until a script writes the real ones, and the viewport holds a waiting text for the same
 * reason.
 */
const DIAGRAM = html`<section class="debug-view active" data-view-panel="erd">
  <header><div><span class="eyebrow">Live database map</span><h1>Entity relationship diagram</h1>
    <p class="quiet">Generated directly from the active SQLite schema and foreign keys.</p></div>
    <label class="switch-line"><span>Auto refresh every 15 seconds</span><input id="auto-refresh" type="checkbox" role="switch"></label></header>
  <div id="schema-stats" class="card">${raw(
    ['Tables', 'Relationships', 'Total rows', 'SQLite'].map(
      label => html`<p><small>${label}</small><strong data-no-translate>…</strong></p>`,
    ),
  )}</div>
  <div class="bar"><label class="field search"><input id="erd-search" type="search" placeholder="Find a table or column" aria-label="Find a table or column"></label>
    <span id="schema-updated" class="quiet">Waiting for schema…</span></div>
  <div id="erd-viewport" class="card"><div class="empty">Reading SQLite schema…</div></div>
</section>`;

/**
 * Opens with no table chosen, so the grid is empty and Previous and Next start disabled. The ids
 * are the only hold that a script has on these elements; renaming one here needs the same change
 * in the script that looks it up.
 */
const BROWSER = html`<section class="debug-view" data-view-panel="browser">
  <header><div><span class="eyebrow">Database browser</span><h1>Data browser</h1>
    <p class="quiet">Inspect live rows, sort columns, search values, and page through each table.</p></div>
    <button id="export-csv" class="button" type="button">Export visible CSV</button></header>
  <div class="browser-desk">
    <aside class="card"><label class="field search"><input id="table-filter" type="search" placeholder="Filter tables" aria-label="Filter tables"></label>
      <nav id="table-list" aria-label="Tables"></nav></aside>
    <div class="card"><div class="bar"><div><h2 id="selected-table" data-no-translate>Select a table</h2><span id="table-result-meta" class="quiet"></span></div>
      <label class="field search"><span>Search rows</span><input id="row-search" type="search" placeholder="Search all columns"></label></div>
      <div id="data-grid" class="scroll"></div>
      <footer class="bar"><button id="previous-page" class="button" type="button" disabled>Previous</button><span id="page-status"></span>
        <button id="next-page" class="button" type="button" disabled>Next</button></footer></div>
  </div>
</section>`;

/**
 * The limit of 500 rows, the redaction and the READ ONLY badge are only words here; nothing in
 * this markup enforces them, so they must be kept in step with the code that runs the query.
 */
const CONSOLE = html`<section class="debug-view" data-view-panel="sql">
  <header><div><span class="eyebrow">SQLite console</span><h1>Read-only SQL</h1>
    <p class="quiet">Run SELECT, WITH, EXPLAIN, and read-only PRAGMA result queries. Press Ctrl + Enter to execute.</p></div><span class="badge good">READ ONLY</span></header>
  <div class="card statement"><textarea id="sql-editor" aria-label="Read-only SQL" spellcheck="false"></textarea>
    <footer class="bar"><button id="format-sample" class="button" type="button">Load sample</button>
      <span class="quiet">Maximum 500 returned rows · sensitive columns redacted</span>
      <button id="run-query" class="button primary" type="button">Run query</button></footer></div>
  <div class="card"><div class="bar"><h2>Query results</h2><span id="query-meta" class="quiet">Not run yet</span></div>
    <div id="query-grid" class="scroll"><div class="empty"><strong>Ready for a read-only query</strong><p>Results and execution timing will appear here.</p></div></div></div>
</section>`;

/** The owner's window onto the database; what it shows, the service only tells the owner. */
export function debugPageMarkup(): Markup {
  // Order counts: pageHead puts web-view-compat first and writes each script with defer, which
  // runs them in the order of the page. So these five names give six script tags, and
  // database-viewer runs last, once the date and language scripts have run.
  const scripts = ['date-time', 'i18n-id', 'i18n-ja-ko', 'i18n', 'database-viewer'];
  // One option for each language, such as value zh-CN with the text 中文.
  const languages = Object.entries(LANGUAGES).map(([code, name]) => html`<option value="${code}">${name}</option>`);
  // All three panels are sent at once, so changing views needs no new request. The lists go
  // through raw because their pieces are markup already and must not be escaped a second time.
  return html`<!doctype html>
<html lang="en">
  ${raw(pageHead('System Debug', 'database-viewer', scripts))}
  <body class="debug-page">
    <header class="debug-top"><img src="/assets/logo.svg" alt="" width="28" height="28"><strong>System Debug</strong>
      <i class="runtime-dot"></i><span id="runtime-status">Connecting to SQLite…</span><span id="environment-badge" class="environment-badge" data-no-translate></span>
      <select class="language-switcher" aria-label="Language" data-no-translate>${raw(languages)}</select>
      <a class="button" href="/app">Back to POS</a><button id="refresh-schema" class="button" type="button">Refresh live schema</button></header>
    <nav class="debug-side"><p>Database tools</p>${raw([
      view('erd', 'Live ERD', 'Schema relationships'),
      view('browser', 'Data browser', 'Search, sort and page through rows'),
      view('sql', 'SQL console', 'Read-only queries'),
    ])}
      <div class="note"><strong>Owner-only access</strong></div>
      <div class="note"><strong>Read-only mode</strong><p>Database changes are blocked in this browser. Sensitive credential and session fields are redacted.</p></div></nav>
    <main>${raw([DIAGRAM, BROWSER, CONSOLE])}</main>
    <div id="debug-toast" class="debug-toast" role="status"></div>
  </body>
</html>`;
}
