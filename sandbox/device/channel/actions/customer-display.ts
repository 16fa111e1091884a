/*
 * Keeps what the second screen shows in a stored record and passes each new content on to the page
 * there. The register's actions write the record, and a follower sends it out, so the two never
 * call each other. Whether a screen is plugged in comes from the same conditions as for the
 * printers.
 */
import type { CustomerDisplayContent } from '../../../../src/bridge/bridge-records';
import { deviceKey } from '../../../printers/pretend-printers';
import { deviceRecord } from '../../device-record';
import { isCustomerDisplay, sendEvent } from '../connected-pages';
import { DeviceFault } from '../device-fault';
import { customerScreen } from './devices-nearby';
import { printerConditions } from './printer-conditions';

export const displayContent = deviceRecord<CustomerDisplayContent | null>('customer-display', null);

async function isPluggedIn(): Promise<boolean> {
  // A screen without a noted condition counts as plugged in.
  return (await printerConditions.read())[deviceKey(customerScreen)] !== 'off';
}

export const customerDisplay = {
  async showCustomerDisplay(content: CustomerDisplayContent): Promise<object> {
    if (!(await isPluggedIn())) throw new DeviceFault('DISPLAY_NOT_FOUND', 'No customer display is connected.');
    await displayContent.change(() => content);
    return { shown: true };
  },
  /** A shop without a second screen sells as well. */
  async updateCustomerDisplay(content: CustomerDisplayContent): Promise<object> {
    if (await isPluggedIn()) await displayContent.change(() => content);
    return {};
  },
  async closeCustomerDisplay() {
    // Read before the clearing, because the answer tells whether there was anything to close.
    const closed = (await displayContent.read()) !== null;
    await displayContent.change(() => null);
    return { closed };
  },
};

/** The page on the second screen hears of each new content. */
export function followCustomerDisplay(): void {
  printerConditions.follow(async () => {
    // Pulling the plug clears the content; an empty record isn't written again with every change
    // to a printer.
    if (!(await isPluggedIn()) && (await displayContent.read())) await displayContent.change(() => null);
  });
  displayContent.follow(
    content => content?.data && sendEvent('customer-display-update', content.data, isCustomerDisplay),
  );
}
