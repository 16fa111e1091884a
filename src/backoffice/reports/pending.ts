import { notBuilt } from '../../shared/not-built';
import { drawPlaceholder } from '../../shell/navigation/placeholder-screen';
import { storeDateKey } from '../../shell/texts/store-time';

/** The outlet's current day, month or year. */
export function defaultReportAnchor(period: string): string {
  return storeDateKey().slice(0, period === 'daily' ? 10 : period === 'monthly' ? 7 : 4);
}

export const downloadSalesReport = notBuilt<
  [format: string, button: HTMLButtonElement, period?: string, anchor?: string]
>('Reports cannot be exported yet.');

export async function renderDashboard(_force = false): Promise<unknown> {
  return drawPlaceholder('Dashboard');
}

export async function renderFinance(_force = false): Promise<unknown> {
  return drawPlaceholder('Finance statements');
}

export async function renderProfitLoss(_force = false): Promise<unknown> {
  return drawPlaceholder('Profit & Loss');
}

export async function renderReports(_force = false): Promise<unknown> {
  return drawPlaceholder('Sales reports');
}
