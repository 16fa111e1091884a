/*
 * Keeps an outlet's two coordinate fields, its map and its status line in step. The fields hold
 * the truth: typed() reads the point from them, and setPoint writes a new one there before it
 * moves the map and renews the status. Typing, the device's position and a press on the map all
 * end in setPoint. The map loads later than the rest, so everything here also works while `map` is
 * undefined.
 */
import { loadMap } from '../../../../shared/map/load-map';
import type { Point } from '../../../../shared/map/location-policy';
import type { MapView } from '../../../../shared/map/map-view';
import { amountIn, fieldIn } from '../../../../shared/screen/fields';
import { toast } from '../../../../shell/dialogs/notices';
import { tr } from '../../../../shell/texts/language';
import { withDevicePosition } from './device-position';

/** Staff sign in and out of their shifts only near this point. */
export function bindLocation(form: HTMLFormElement): void {
  const north = fieldIn(form, 'attendance_latitude');
  const east = fieldIn(form, 'attendance_longitude');
  const attendance = fieldIn(form, 'attendance_enabled');
  const radius = fieldIn(form, 'attendance_radius_m');
  const status = form.querySelector('[data-outlet-location-status]')!;
  let map: MapView | undefined;
  let isMapMissing = false;

  const typed = (): Point | null => {
    // An empty box has to become NaN and not zero, or an outlet without a position would lie at 0,
    // 0. With latitude -5.1477 and no longitude the result is null.
    const [latitude, longitude] = [north, east].map(field => Number(amountIn(field) || Number.NaN));
    return Number.isFinite(latitude) && Number.isFinite(longitude)
      ? { latitude: latitude!, longitude: longitude! }
      : null;
  };
  const showStatus = (more = '') => {
    const point = typed();
    // Whoever turns attendance on must give a position; turning it off lets both boxes be empty
    // again.
    for (const coordinate of [north, east]) coordinate.required = attendance.checked;
    const place = point
      ? `${point.latitude.toFixed(6)}, ${point.longitude.toFixed(6)} · ${radius.value} ${tr('m attendance radius')}${more}`
      : tr('Location not set');
    status.textContent = isMapMissing
      ? `${place}. ${tr('Map could not load. Enter latitude and longitude manually.')}`
      : place;
  };
  // The event sent is `input` and not `change`: the coordinates' own `change` listener calls
  // setPoint, so a `change` from here would go round without end.
  const setPoint = (point: Point, { centre = true, more = '' } = {}) => {
    north.value = point.latitude.toFixed(7);
    east.value = point.longitude.toFixed(7);
    // The form notices that they have changed.
    for (const coordinate of [north, east]) coordinate.dispatchEvent(new Event('input', { bubbles: true }));
    map?.mark(point);
    if (centre) map?.show(point);
    showStatus(more);
  };

  for (const field of [attendance, radius]) field.addEventListener('change', () => showStatus());
  for (const coordinate of [north, east])
    coordinate.addEventListener('change', () => {
      // Waits for `change`, since setPoint rewrites both boxes with seven decimals and would
      // disturb somebody who is still typing.
      const point = typed();
      if (point) setPoint(point);
      else showStatus();
    });
  const locate = form.querySelector<HTMLButtonElement>('#detect-outlet-location')!;
  // Up to 15 seconds for a fresh, exact reading; a maximumAge of 0 refuses a remembered position.
  const exactly = { enableHighAccuracy: true, timeout: 15_000, maximumAge: 0 };
  locate.addEventListener(
    'click',
    () =>
      void withDevicePosition(locate, 'Requesting GPS…', exactly, ({ latitude, longitude, accuracy }) => {
        setPoint({ latitude, longitude }, { more: ` · ${tr('accuracy')} ±${Math.round(accuracy)} m` });
        toast(tr('Outlet location detected. Drag the marker if adjustment is needed.'));
      }),
  );
  showStatus();

  const host = form.querySelector<HTMLElement>('#outlet-location-map')!;
  // Reached when the map can't be loaded and also when an opened map reports trouble itself.
  const missing = () => {
    isMapMissing = true;
    host.hidden = true;
    showStatus();
  };
  void loadMap().then(streetMap => {
    // The dialog may have been closed while the map was loading.
    if (!host.isConnected) return;
    if (!streetMap) return missing();
    host.hidden = false;
    // Read now and not at the start, as a position may have been typed or detected while there was
    // no map to mark.
    const point = typed();
    map = streetMap.open(host, {
      point,
      missing,
      ignoresWheel: true,
      chosen: place => setPoint(place, { centre: false }),
    });
    if (point) map.mark(point);
  });
}
