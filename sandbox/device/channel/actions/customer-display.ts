import { deviceRecord } from '../../device-record';
import { sendEvent } from '../messages';

/** What the register sends to the screen that faces the customer. */
export interface DisplayContent {
  path?: string;
  displayId?: number;
  data?: {
    stage?: string;
    store_name?: string;
    lines?: { name?: string; quantity?: number; line_total?: number }[];
    total?: number;
    due?: number;
  };
}

export const displayContent = deviceRecord<DisplayContent | null>('customer-display', null);

async function show(content: DisplayContent): Promise<void> {
  await displayContent.change(() => content);
}

export const customerDisplay = {
  showCustomerDisplay: show,
  updateCustomerDisplay: show,
  async closeCustomerDisplay() {
    await displayContent.change(() => null);
    return { closed: true };
  },
};

/** The page on the second screen hears of each new content. */
export function followCustomerDisplay(): void {
  if (!location.pathname.startsWith('/customer-display/')) return;
  displayContent.follow(content => content?.data && sendEvent('customer-display-update', content.data));
}
