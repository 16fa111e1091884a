import { drawPlaceholder } from '../../shell/navigation/placeholder-screen';

export async function renderFinance(_force = false): Promise<unknown> {
  return drawPlaceholder('Finance statements');
}

export async function renderProfitLoss(_force = false): Promise<unknown> {
  return drawPlaceholder('Profit & Loss');
}
