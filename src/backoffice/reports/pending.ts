import { drawPlaceholder } from '../../shell/navigation/placeholder-screen';

export async function renderDashboard(_force = false): Promise<unknown> {
  return drawPlaceholder('Dashboard');
}

/** Payments and top-ups, for when their own reports are missing. */
export async function renderPaymentReport(_force = false): Promise<unknown> {
  return drawPlaceholder('Payment report');
}
