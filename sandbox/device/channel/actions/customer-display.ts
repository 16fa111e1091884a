import type { CustomerDisplayContent } from '../../../../src/bridge/records';
import { deviceRecord } from '../../device-record';
import { sendEvent } from '../messages';

export const displayContent = deviceRecord<CustomerDisplayContent | null>('customer-display', null);

async function show(content: CustomerDisplayContent): Promise<void> {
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
