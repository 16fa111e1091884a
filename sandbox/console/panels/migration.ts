/*
 * Makes the static markup of the migration view and, apart from it, three side sheets. The view
 * runs from the list of runs through the offline package to a form of three numbered steps for a
 * new plan, and ends with step 4, where a plan or run is reviewed and started. All of it is built
 * once at load with waiting texts, and the buttons that need a plan or a file start disabled.
 * Scripts fill and enable the elements by id.
 */
import { RefreshCw, Search, X } from 'lucide';
import { html, type Markup, raw } from '../../../src/shared/page/html';
import { icon } from '../../../src/shared/page/icon';

/** What is uploaded, and below it what a run is packed into. */
const migrationTransfer = html`<section id="migration-transfer" class="card" aria-labelledby="transfer-title" hidden>
  <header><h2 id="transfer-title">Offline package</h2><span id="transfer-key-status" class="badge"></span>
    <span class="push"></span><button id="transfer-stop" class="button" type="button" hidden>Stop</button>
    <label class="field"><input id="transfer-file" type="file" accept=".nalvo-migration" aria-label="Package"></label>
    <button id="transfer-upload" class="button primary" type="button" disabled>Upload and verify</button></header>
  <p id="transfer-database-status" class="quiet"></p>
  <div class="gauge"><progress id="transfer-progress" max="100" aria-label="Upload" hidden></progress></div>
  <p class="transfer-line"><span id="transfer-message" role="status"></span>
    <a id="transfer-log-link" download hidden>Download upload log (.txt)</a></p>
  <div id="transfer-result"></div>
  <div id="transfer-activity" class="transfer-progress"></div>
  <div id="transfer-export-status" class="transfer-progress"></div>
</section>`;

/** The runs, the run or plan at hand, and what a new plan is built from. */
export const migration = html`
  <header class="view-head"><h1>Migration</h1><span id="migration-adapter" class="quiet"></span>
    <button id="migration-refresh-runs" class="button push" type="button">${raw(icon(RefreshCw))}Refresh runs</button></header>
  <div id="migration-runs" class="card scroll"><p class="empty" role="status"><i class="spinner"></i>Reading the runs…</p></div>
  ${raw(migrationTransfer)}
  ${raw(preparation())}
  ${raw(planPanel())}`;

/** Beside the views, as others open them too. */
export const migrationSheets = html`<div class="migration">${raw([
  sheet('migration-go-live', 'Go live'),
  sheet('migration-accounts', 'Temporary passwords'),
  sheet('migration-activation', 'Staged activation'),
])}</div>`;

/**
 * Steps 1 to 3, in the order they depend on each other: inspecting the source gives the companies,
 * a company gives its outlets, and an outlet is then given a destination. The waiting text in each
 * column names the step that has to come before it.
 */
function preparation(): Markup {
  // The details element has no open attribute, so the form starts folded. The fields for From and
  // Until hold a local time without a zone, which is why the time zone is asked for beside them.
  // By the hint, the start counts and the end doesn't: from 1 March 00:00 until 1 April 00:00
  // takes in all of March and nothing of April.
  return html`<details id="migration-preparation" class="card"><summary><h2>New migration</h2></summary>
    <section class="migration-source">
      <div><header><h3>1. Source</h3><button id="migration-test-source" class="button" type="button">Test connection</button>
        <button id="migration-inspect-source" class="button primary" type="button">Inspect all schemas</button></header>
        <dl id="migration-status" class="pairs"></dl></div>
      <div id="migration-source-result" role="status"><p class="empty">Inspect the source to load its companies and outlets. Nothing is changed there.</p></div>
    </section>
    <section class="migration-scope">
      <div><header><h3>2. Companies</h3><span id="migration-company-count" class="quiet"></span></header>
        <label class="field">${raw(icon(Search))}<input id="migration-enterprise-search" type="search" placeholder="Company name, code or ID" aria-label="Find a company"></label>
        <div id="migration-enterprises" class="scroll"><p class="empty">Inspect the source first.</p></div></div>
      <div><header><h3>Outlets</h3><span id="migration-outlet-count" class="quiet"></span></header>
        <div id="migration-shops" class="scroll"><p class="empty">Select a company to see its outlets.</p></div></div>
      <div><header><h3>Kuvo POS destination</h3><span id="migration-target-count" class="quiet"></span></header>
        <div id="migration-mappings" class="scroll"><p class="empty">Select an outlet to choose where it goes.</p></div></div>
    </section>
    <section class="migration-options">
      <header><h3>3. History and plan</h3><span id="migration-range-hint" class="quiet">Start included · end excluded</span></header>
      <label class="field"><input id="migration-lifetime" type="checkbox"><span>All available history</span></label>
      <label class="field"><span>From</span><input id="migration-range-start" type="datetime-local"></label>
      <label class="field"><span>Until</span><input id="migration-range-end" type="datetime-local"></label>
      <label class="field"><span>Time zone</span><input id="migration-timezone" value="Asia/Jakarta"></label>
      <label class="field"><input id="migration-live-staging" type="checkbox" checked><span>Old outlets stay in use meanwhile</span></label>
      <span id="migration-scope-summary" class="quiet push"></span>
      <button id="migration-build-plan" class="button primary" type="button" disabled>Build read-only plan</button>
    </section></details>`;
}

/**
 * Step 4 stands outside the folding form because it also shows a run opened from the list, when
 * nobody has filled in steps 1 to 3.
 */
function planPanel(): Markup {
  // Start migration and both scans begin disabled, as each needs a plan first. The badge for the
  // plan starts at "No plan", while the one for the commit state is empty until a script writes
  // it.
  return html`<section id="migration-plan-panel" class="card">
    <header class="plan-head"><h2>4. Review and start</h2><span id="migration-plan-status" class="badge">No plan</span>
      <span id="migration-commit-state" class="badge push"></span>
      <button id="migration-commit" class="button primary" type="button" disabled>Start migration</button></header>
    <div id="migration-plan-result"><p class="empty">Build a plan, or open a run from the list above.</p></div>
    <section class="migration-evidence"><header><h3>Evidence</h3>
      <button id="migration-evidence-sample" class="button push" type="button" disabled>Scan a sample</button>
      <button id="migration-evidence-full" class="button" type="button" disabled>Scan all blocker rows</button></header>
      <div id="migration-evidence-result"><p class="empty">Build a frozen plan first.</p></div></section>
  </section>`;
}

/**
 * An empty side sheet, whose ids all come from the one name: migration-accounts gives
 * migration-accounts-dialog, migration-accounts-title and migration-accounts-details, but
 * close-migration-accounts with the word in front.
 */
function sheet(name: string, title: string): Markup {
  // A dialog without the open attribute isn't shown, so the sheet stays out of sight until a
  // script opens it. aria-labelledby points to the heading's id, and the two must change together.
  return html`<dialog id="${name}-dialog" class="side-sheet" aria-labelledby="${name}-title"><div class="sheet">
    <header><h2 id="${name}-title">${title}</h2><button id="close-${name}" class="button plain icon-only" type="button" aria-label="Close">${raw(icon(X))}</button></header>
    <div id="${name}-details" class="sheet-body"></div></div></dialog>`;
}
