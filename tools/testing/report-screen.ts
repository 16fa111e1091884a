import { html } from '../../src/shared/page/html';
import type { Store } from '../../src/shared/records';
import type { ReportModuleContext, ReportTable } from '../../src/shared/reports/report-reply';

/** A page of a report with a name and an amount in each row. */
export function reportOf(changes: Partial<ReportTable> = {}): ReportTable {
  return {
    columns: [
      { key: 'name', label: 'Name', type: 'text' },
      { key: 'amount', label: 'Amount', type: 'money' },
    ],
    rows: [{ name: 'Tea', amount: 5 }],
    totals: { amount: 9 },
    numbered: true,
    total_top: true,
    page: 1,
    pages: 3,
    page_size: 20,
    total_rows: 45,
    sort: 'name',
    direction: 'asc',
    warnings: [],
    notes: [],
    ...changes,
  };
}

/** What a report screen is handed, and what it asked the service; `reply` is what the service says next. */
export function reportPage(changes: Partial<ReportModuleContext> = {}) {
  const page = {
    asked: [] as URL[],
    reply: (): ReportTable | Promise<ReportTable> => reportOf(),
    context: {
      store: { id: 7, company_id: 1, name: 'Menteng', timezone: 'Asia/Jakarta' } as Store,
      userId: 3,
      api: (async (path: string) => {
        page.asked.push(new URL(path, 'https://pos.example'));
        return { data: await page.reply() };
      }) as ReportModuleContext['api'],
      esc: String,
      tr: String,
      number: String,
      idr: (value: unknown) => `Rp${value}`,
      can: () => true,
      nav: () => html`<nav></nav>`,
      ...changes,
    } as ReportModuleContext,
    last: (key: string) => page.asked.at(-1)?.searchParams.get(key),
  };
  return page;
}
