import { drawPlaceholder } from '../../shell/navigation/placeholder-screen';

export async function renderDashboard(_force = false): Promise<unknown> {
  return drawPlaceholder('Dashboard');
}

export async function renderFinance(_force = false): Promise<unknown> {
  return drawPlaceholder('Finance statements');
}

export async function renderProfitLoss(_force = false): Promise<unknown> {
  return drawPlaceholder('Profit & Loss');
}

export async function renderReceivables(_force = false): Promise<unknown> {
  return drawPlaceholder('Credit Sales');
}

/** Payments and top-ups, for when their own reports are missing. */
export async function renderPaymentReport(_force = false): Promise<unknown> {
  return drawPlaceholder('Payment report');
}
