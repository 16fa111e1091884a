/*
 * Starts an export of the whole database, follows the job until it ends and hands the finished
 * file to the browser. A button press drops whatever was followed before, posts the new job and
 * passes that request to `follow`, which shows each reply and plans the next GET until the job is
 * ready or failed. `followed` numbers the current job, and each reply compares its own number with
 * it before touching the page. The page must already hold the export buttons, the status line and
 * the download link.
 */
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { DatabaseExportJob } from '../../shared/requests/service/consoles/database';
import { bytes, number } from '../shell/format';
import { $ } from '../shell/markup';
import { api } from '../shell/request';
import { toastFailure } from '../shell/toast';

const URL = '/api/zorim/database/exports';
/**
 * Milliseconds from one reply to the next request. The wait begins when a reply has arrived, so
 * two checks of one job do not overlap, however slow the answers are.
 */
const CHECK = 1500;

const PHASES: Record<string, string> = {
  queued: 'Menunggu pekerja ekspor',
  snapshot: 'Membuat cadangan SQLite yang konsisten',
  verifying: 'Memeriksa cadangan SQLite',
  dumping: 'Menulis dump SQL',
  ready: 'Ekspor siap diunduh',
};

let timer: ReturnType<typeof setTimeout> | undefined;
/** Replies to a job that nobody follows any more download nothing. */
let followed = 0;

function setButtons(disabled: boolean): void {
  for (const id of ['database-export-sqlite', 'database-export-dump'])
    $<HTMLButtonElement>(`#${id}`)!.disabled = disabled;
}

function tell(text: string): void {
  $('#database-export-status')!.textContent = text;
}

/** The page goes, or the session: what was ready is asked for again after the next sign-in. */
export function stopFollowingExport(): void {
  // Clearing the timer stops a check that is still waiting; raising the number silences a request
  // already on its way. Both are needed.
  followed++;
  clearTimeout(timer);
  $('#database-export-download')!.hidden = true;
  tell('');
  setButtons(false);
}

async function exportDatabase(format: 'sqlite' | 'sql'): Promise<void> {
  stopFollowingExport();
  setButtons(true);
  tell('Menyiapkan ekspor database lengkap…');
  // The number is read after `stopFollowingExport` raised it, so this job carries the current one.
  follow(followed, () =>
    api<DataOf<'POST /api/zorim/database/exports'>>(URL, {
      method: 'POST',
      headers: { 'X-Nalvo-SQL-Console': '1' },
      body: JSON.stringify({ format } satisfies SentTo<'POST /api/zorim/database/exports'>),
    }),
  );
}

async function follow(job: number, read: () => Promise<DatabaseExportJob>): Promise<void> {
  try {
    const reply = await read();
    if (job !== followed) return;
    if (exportStatus(reply)) return;
    timer = setTimeout(
      () => follow(job, () => api<DataOf<'GET /api/zorim/database/exports/{id}'>>(`${URL}/${reply.id}`)),
      CHECK,
    );
  } catch (error) {
    // A late failure of a dropped job must not overwrite the status or release the buttons of its
    // successor.
    if (job !== followed) return;
    tell((error as Error).message);
    setButtons(false);
    toastFailure(error);
  }
}

export function phaseText({
  phase = '',
  pages_copied,
  total_pages,
  rows,
  table,
}: DatabaseExportJob['progress'] = {}): string {
  const label = PHASES[phase] ?? 'Menyiapkan ekspor';
  // Without a total, or with a total of 0, the label stands alone instead of showing a count out
  // of nothing.
  if (phase === 'snapshot' && total_pages) return `${label} · ${number(pages_copied)} / ${number(total_pages)} halaman`;
  if (phase === 'dumping') return `${label} · ${number(rows)} baris${table ? ` · ${table}` : ''}`;
  return label;
}

/** Whether the job has ended; a failed one ends as a failure. */
function exportStatus({ status, progress, error, ...job }: DatabaseExportJob): boolean {
  tell(phaseText(progress));
  if (status === 'failed') {
    const message = error?.message || 'Ekspor gagal. Database aktif tetap tersimpan.';
    // This lands in the catch of `follow`, which shows the message, frees the buttons and ends the
    // polling.
    throw new Error(error?.code ? `${error.code}: ${message}` : message);
  }
  if (status !== 'ready') return false;
  tell(`Ekspor siap · ${bytes(job.bytes)}. Unduhan dimulai di browser.`);
  const link = $<HTMLAnchorElement>('#database-export-download')!;
  link.href = job.download_url!;
  link.download = job.filename!;
  link.hidden = false;
  link.click();
  setButtons(false);
  return true;
}

export function bindDatabaseExports(): void {
  $('#database-export-sqlite')!.addEventListener('click', () => exportDatabase('sqlite'));
  $('#database-export-dump')!.addEventListener('click', () => exportDatabase('sql'));
  addEventListener('pagehide', stopFollowingExport);
}
