import type { QueryOf } from '../../../shared/requests/service';
import type { FigureReports } from '../../../shared/requests/service/reports';
import { toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { ticket } from '../../../subsystems';
import { defaultReportAnchor } from '../report-anchor';

interface ReportFile {
  /** The report's address, without the "/export" at which its file lies. */
  path: keyof FigureReports;
  query: { [Name in QueryOf<`GET ${keyof FigureReports}/export`>]?: string };
  /** For a reply that names no file. */
  name: string;
  done: string;
}

/** Fetches a report as a file and hands it on: to the device's app, or to the browser's downloads. */
export async function exportReport(format: string, button: HTMLButtonElement, file: ReportFile): Promise<void> {
  const text = button.textContent;
  button.disabled = true;
  button.textContent = tr('Preparing export…');
  try {
    const query = new URLSearchParams({ store_id: String(state.storeId), ...file.query, format });
    const reply = await fetch(`${file.path}/export?${query}`, {
      credentials: 'same-origin',
      headers: { 'Accept-Language': language() },
    }).catch(() => {
      throw new Error(tr('Check your connection and try again.'));
    });
    if (!reply.ok) throw new Error((await errorIn(reply)) || tr('Export failed.'));
    const [, name] = /filename="([^"]+)"/.exec(reply.headers.get('content-disposition') ?? '') ?? [];
    await globalThis.POSBridge!.saveFile(await reply.blob(), name ?? `${file.name}.${format}`);
    toast(tr(file.done));
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    button.disabled = false;
    button.textContent = text;
  }
}

async function errorIn(reply: Response): Promise<string | undefined> {
  const body = (await reply.json().catch(() => null)) as { error?: { message?: string } } | null;
  return body?.error?.message;
}

/** The sales of a day or month as "pdf" or "xlsx"; of those on show, when the caller names none. */
export async function downloadSalesReport(
  format: string,
  button: HTMLButtonElement,
  period: string = state.reportPeriod || 'daily',
  anchor: string = state.reportAnchor || defaultReportAnchor(period),
): Promise<void> {
  const atRegister = state.route === 'pos';
  if (atRegister && !ticket.cashierViewAllowed('reports')) {
    toast(tr('Sales reports require an admin login.'), 'error');
    return;
  }
  await exportReport(format, button, {
    path: atRegister ? '/api/pos/reports/sales' : '/api/reports/sales',
    query: { period, anchor },
    name: 'kuvo-pos-sales',
    done: 'Report downloaded.',
  });
}
