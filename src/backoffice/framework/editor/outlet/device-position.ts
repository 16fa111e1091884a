import { toast } from '../../../../shell/dialogs/notices';
import { tr } from '../../../../shell/texts/language';

const DENIED = 'Location permission was denied or timed out.';

/** Has a button ask the device where it is, and tells what goes wrong. One request at a time. */
export async function withDevicePosition(
  button: HTMLButtonElement,
  busy: string,
  options: PositionOptions,
  use: (coords: GeolocationCoordinates) => unknown,
): Promise<void> {
  if (!navigator.geolocation) {
    toast(tr('GPS location is not available on this device.'), 'error');
    return;
  }
  const label = button.querySelector('span') ?? button;
  const text = label.textContent;
  button.disabled = true;
  label.textContent = tr(busy);
  try {
    const { coords } = await new Promise<GeolocationPosition>((found, failed) =>
      navigator.geolocation.getCurrentPosition(found, failed, options),
    );
    // The dialog may have been closed meanwhile.
    if (button.isConnected) await use(coords);
  } catch (failure) {
    const { code, message } = failure as { code?: unknown; message?: string };
    toast(tr(typeof code === 'number' || !message ? DENIED : message), 'error');
  } finally {
    button.disabled = false;
    label.textContent = text;
  }
}
