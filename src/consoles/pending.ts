import { drawPlaceholder } from '../shell/placeholder-screen';

export async function renderUsageAnalytics(): Promise<unknown> {
  return drawPlaceholder('Usage heatmap');
}
