import { notBuilt } from '../shared/not-built';
import { drawPlaceholder } from '../shell/navigation/placeholder-screen';

/** Shuts a company down, or opens it again. */
export const openCompanyStatus = notBuilt<[companyId: number]>('Companies cannot be shut down yet.');

export async function renderUsageAnalytics(): Promise<unknown> {
  return drawPlaceholder('Usage heatmap');
}
