import { html } from '../../../src/shared/html';

/** What is uploaded, and below it what a run is packed into. */
export const migrationTransfer = html`<section id="migration-transfer" class="card" aria-labelledby="transfer-title" hidden>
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
