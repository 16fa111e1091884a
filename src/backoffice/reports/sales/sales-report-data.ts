import type { SalesReport } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { withMethodNames } from '../payment-names';

/** An outlet's sales of a day or a month. The register's own report is kept under the same key. */
export function salesReportData(period: string, anchor: string, force: boolean): Promise<SalesReport> {
  const query = new URLSearchParams({ store_id: String(state.storeId), period, anchor });
  const read = cachedPosRequest(
    `sales-report:${state.storeId}:${period}:${anchor}`,
    force,
    async () => (await api<ReplyTo<'GET /api/reports/sales'>>(`/api/reports/sales?${query}`)).data,
    Number.POSITIVE_INFINITY,
  );
  return withMethodNames(read);
}
