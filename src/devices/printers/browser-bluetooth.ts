import { tr } from '../../shell/texts/language';
import type { ChosenPrinter } from './bluetooth-printer-chooser';

interface BrowserBluetooth {
  requestDevice(options: { acceptAllDevices: boolean }): Promise<{ id: string; name?: string }>;
}

/** A page without the app has the browser's own list. It learns an id there that only this browser knows. */
export async function chooseBrowserPrinter(): Promise<ChosenPrinter> {
  const { bluetooth } = navigator as { bluetooth?: BrowserBluetooth };
  if (!bluetooth)
    throw new Error(
      tr(
        'Bluetooth discovery is not available in this browser. Pair the printer in device settings, then use system printing.',
      ),
    );
  const { id, name = '' } = await bluetooth.requestDevice({ acceptAllDevices: true });
  return { name, device_id: id };
}

/** Somebody closed the browser's list without a choice. */
export function isChoiceClosed(failure: unknown): boolean {
  return (failure as Error).name === 'NotFoundError';
}
