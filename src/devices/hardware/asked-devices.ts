import { cashierHardwareDiagnostics as diagnostics } from './diagnostics-state';
import { renderCashierHardwareDiscovered } from './discovered-list';
import type { DiscoveredDevice } from './found-device';

/**
 * Asks Android about a found device: its buttons stay off until the answer is there, also where a scan draws them anew.
 * What the answer says of the device is noted on the record that the list has by then.
 */
export async function askAbout(
  device: DiscoveredDevice,
  ask: () => Promise<Partial<DiscoveredDevice>>,
): Promise<boolean> {
  const key = device._key ?? '';
  if (diagnostics.asked.has(key)) return false;
  diagnostics.asked.add(key);
  renderCashierHardwareDiscovered();
  try {
    const news = await ask();
    for (const known of [device, ...diagnostics.discovered])
      if (known === device || known._key === key) Object.assign(known, news);
  } finally {
    diagnostics.asked.delete(key);
    renderCashierHardwareDiscovered();
  }
  return true;
}
