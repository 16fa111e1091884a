import { html, type Markup, raw } from '../../shared/page/html';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import { activity, entries } from './progress/activity';
import { type StatusOptions, status, updateStatus } from './progress/live-status';
import { stages, transfer } from './progress/meters';

/** All that is known of a run's progress. */
function migration(run: MigrationRun, options?: StatusOptions): Markup {
  const parts = [status(run, options), stages(run), activity(entries(run))];
  return html`<div class="migration-progress">${raw(parts)}</div>`;
}

const migrationProgress = { migration, stages, entries, activity, transfer, status, updateStatus };

declare const module: { exports: unknown } | undefined;

declare global {
  var KuvoMigrationProgress: typeof migrationProgress | undefined;
}

// Outside a page, whoever loads the script gets the same operations as its export.
if (typeof module === 'object' && module?.exports) module.exports = migrationProgress;
else globalThis.KuvoMigrationProgress = migrationProgress;
