/*
 * Adds a section with a map and two coordinate fields to a form, and hands back a collect function
 * that reads the chosen point. The two fields hold the truth: a click on the map writes into them,
 * a typed change moves the marker, and collect reads nothing else. The map arrives later or not at
 * all, and the fields work without it. The form must already contain the field named active, since
 * mount looks it up.
 */
import { loadMap } from '../../../shared/map/load-map';
import type { Point } from '../../../shared/map/location-policy';
import type { MapView } from '../../../shared/map/map-view';
import { html, nodesOf, raw } from '../../../shared/page/html';
import { amountIn, coordinateField, fieldIn } from '../../../shared/screen/fields';

interface OriginOptions {
  point: Point | null;
  editable: boolean;
  /** The point is only proposed: nobody has saved it yet. */
  isProposed?: boolean;
  tr?: (text: string) => string;
}

const UNSAVED = 'Save delivery settings to apply this pickup point.';

/** Adds to a form where deliveries start: on a map, and as two numbers that do without it. */
export function mount(
  form: HTMLFormElement,
  { point, editable, isProposed, tr = text => text }: OriginOptions,
): { collect(): { pickup_location: Point | null } } {
  const field = (name: string, label: string, value: number | undefined, limit: number) =>
    coordinateField({ name, label: tr(label), value: value ?? '', disabled: !editable, max: limit });
  // A proposed point is announced as unsaved just to those who may save it.
  const chosen = isProposed && editable ? UNSAVED : 'Drag the marker or click the map to adjust.';
  const section = nodesOf(html`<section class="settings-part delivery-origin">
    <div><h2>${tr('Delivery pickup location')}</h2><p class="quiet">${tr('Set the exact outlet entrance. Customer delivery distances and service-area checks use this point. This does not change employee attendance settings.')}</p></div>
    <div class="street-map" role="region" aria-label="${tr('Delivery pickup location')}" hidden></div>
    <div class="field-pair">${raw(field('pickup_latitude', 'Latitude', point?.latitude, 90))}${raw(field('pickup_longitude', 'Longitude', point?.longitude, 180))}</div>
    <p class="quiet" role="status">${tr(point ? chosen : 'No pickup point set. Customer delivery is blocked until you set and save this location.')}</p>
  </section>`).firstElementChild as HTMLElement;
  // The section goes above the form's footer; with no footer, null makes insertBefore append it at
  // the end.
  const footer = [...form.children].find(({ tagName }) => tagName === 'FOOTER');
  form.insertBefore(section, footer ?? null);

  const [latitude, longitude] = ['pickup_latitude', 'pickup_longitude'].map(name => fieldIn(form, name));
  const typed = () => globalThis.NalvoDeliveryLocationPolicy!.point(amountIn(latitude!), amountIn(longitude!));
  const status = section.querySelector('[role="status"]')!;
  let map: MapView | undefined;
  const setPoint = (place: Point) => {
    // Seven decimals are written, so -6.2 becomes -6.2000000. Setting a value from code fires no
    // change event, so this doesn't set off the listeners below.
    latitude!.value = place.latitude.toFixed(7);
    longitude!.value = place.longitude.toFixed(7);
    map?.mark(place);
    status.textContent = tr(UNSAVED);
  };

  const active = fieldIn(form, 'active');
  // Coordinates are required just while delivery is switched on, so a form with delivery off can
  // do without a point.
  const follow = () => {
    for (const coordinate of [latitude!, longitude!]) coordinate.required = active.checked;
  };
  active.addEventListener('change', follow);
  follow();
  for (const coordinate of [latitude!, longitude!])
    coordinate.addEventListener('change', () => {
      const place = typed();
      // With half a point or no map there is nothing to mark; the typed numbers stay in their
      // fields for collect.
      if (!place || !map) return;
      setPoint(place);
      map.show(place);
    });
  // Not awaited, so mount returns at once. By the time the map code is there the form may have
  // left the page, which isConnected tells.
  void loadMap().then(streetMap => {
    const host = section.querySelector<HTMLElement>('.street-map')!;
    if (!streetMap || !host.isConnected) return;
    host.hidden = false;
    map = streetMap.open(host, { point, ...(editable && { chosen: setPoint }) });
    if (point) map.mark(point);
  });
  return { collect: () => ({ pickup_location: typed() }) };
}
