/*
 * Ties the panel's controls and three document events to the upload, verification and export
 * modules, which share the state in `panel`. On a page without the section, binding stops before
 * it adds a listener. Loading goes in a fixed order: the config comes first because
 * `updateControls` needs `configured`, then a kept upload and an export are picked up. If the
 * config can't be read, its error is told and the later steps don't run.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { TransferConfig } from '../../shared/requests/service/migration/transfer';
import { bindExportButtons, resumeExport } from './export';
import { element, gibibytes, panel, request, tell, updateControls } from './panel';
import { readReceipt } from './receipt';
import { uploadPackage } from './upload';
import { pollVerification } from './verification';

/** Merchants' data that travels as a sealed file, from an installation that can't be reached. */
export function bindTransferPanel(): void {
  if (!element('migration-transfer')) return;
  element('transfer-file').addEventListener('change', updateControls);
  element('transfer-upload').addEventListener('click', uploadPackage);
  element('transfer-stop').addEventListener('click', () => {
    // Nothing here takes the flag back; the next `uploadPackage` sets it to false when it starts.
    panel.paused = true;
    tell('Stopping after this piece…');
    updateControls();
  });
  document.addEventListener('nalvo-transfer-session', event => {
    panel.allowed = (event as CustomEvent<{ allowed: boolean }>).detail.allowed;
    element('migration-transfer').hidden = !panel.allowed;
  });
  // Each such event reads the config again and restarts the polling. `loadPanel` checks `allowed`
  // itself, since the event may come while the panel isn't allowed.
  document.addEventListener('nalvo-transfer-load', loadPanel);
  document.addEventListener('nalvo-transfer-runs', bindExportButtons);
  panel.allowed = document.body.dataset['migrationTransferAllowed'] === 'true';
  if (panel.allowed) loadPanel();
}

async function loadPanel(): Promise<void> {
  if (!panel.allowed) return;
  element('migration-transfer').hidden = false;
  try {
    showConfig(await request<DataOf<'GET /api/zorim/migrations/transfers/config'>>('/config'));
  } catch (error) {
    tell((error as Error).message, true);
    return;
  }
  updateControls();
  const receipt = readReceipt();
  // Not awaited, so a slow reading doesn't hold up the export; `pollVerification` reports its own
  // failures.
  if (receipt) pollVerification(receipt.upload_id);
  resumeExport();
}

function showConfig({ configured, max_bytes, database_client, native_mysql_runtime }: TransferConfig): void {
  Object.assign(panel, { configured, maxBytes: max_bytes });
  element('transfer-key-status').textContent = configured ? 'Transfer key configured' : 'Transfer key required';
  // Parts that don't apply are falsy and drop out before the join, so a `max_bytes` of null leaves
  // no gap in the sentence.
  element('transfer-database-status').textContent = [
    `Application database: ${database_client || 'sqlite'}.`,
    native_mysql_runtime && 'Native MySQL connection.',
    max_bytes && `Package limit: ${gibibytes(max_bytes)} GiB; resumable 4 MiB chunks. Server limits are configurable.`,
  ]
    .filter(Boolean)
    .join(' ');
  if (!configured)
    tell(
      'Set the same private NALVO_MIGRATION_TRANSFER_SECRET in the environment of the PC and of production, then restart the service. The key is never uploaded through this page.',
      true,
    );
}
