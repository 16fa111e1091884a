import type { CustomerDisplayContent } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { isCustomerDisplay, sendEvent } from '../connected-pages';

export const displayContent = deviceRecord<CustomerDisplayContent | null>('customer-display', null);

async function show(content: CustomerDisplayContent): Promise<object> {
  await displayContent.change(() => content);
  return {};
}

export const customerDisplay = {
  showCustomerDisplay: show,
  updateCustomerDisplay: show,
  async closeCustomerDisplay() {
    const closed = (await displayContent.read()) !== null;
    await displayContent.change(() => null);
    return { closed };
  },
};

/** The page on the second screen hears of each new content. */
export function followCustomerDisplay(): void {
  displayContent.follow(
    content => content?.data && sendEvent('customer-display-update', content.data, isCustomerDisplay),
  );
}
