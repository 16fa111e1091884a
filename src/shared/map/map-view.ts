import { divIcon, type LatLng, type Marker, map, marker, tileLayer } from 'leaflet';
import { MapPin } from 'lucide';
import { icon } from '../page/icon';
import type { Point } from './location-policy';

export interface MapView {
  /** Puts the marker there, and makes one when there is none. */
  mark(place: Point): void;
  /** Brings a place into the middle, near enough to see streets. */
  show(place: Point): void;
  remove(): void;
}

interface MapOptions {
  /** In the middle at first; all of Indonesia without it. */
  point: Point | null;
  /** Whoever may change the place drags the marker or presses the map. */
  chosen?: (place: Point) => void;
  /** Runs when there are no streets to be had: the fields must do without it. */
  missing?: () => void;
  /** The wheel scrolls what lies around the map. */
  ignoresWheel?: boolean;
}

const STREETS = 17;
const INDONESIA = { place: [-2.5489, 118.0149] as [number, number], zoom: 5 };
const TILES = '/ArcGIS/rest/services/World_Street_Map/MapServer/tile/{z}/{y}/{x}';

/** A street map with one marker. It ends with its host. */
export function openMap(host: HTMLElement, { point, chosen, missing, ignoresWheel }: MapOptions): MapView {
  const origin = document.documentElement.dataset['mapTiles'] ?? '';
  const view = map(host, { attributionControl: true, scrollWheelZoom: !ignoresWheel }).setView(
    point ? [point.latitude, point.longitude] : INDONESIA.place,
    point ? STREETS : INDONESIA.zoom,
  );
  const tiles = tileLayer(`${origin}${TILES}`, { maxZoom: 20, attribution: 'Tiles &copy; Esri' }).addTo(view);
  if (missing) {
    tiles.once('tileerror', missing);
    tiles.once('tileload', () => tiles.off('tileerror', missing));
  }
  view.attributionControl.setPrefix(false);
  const choose = ({ lat, lng }: LatLng) => chosen?.({ latitude: lat, longitude: lng });
  let pin: Marker | undefined;
  if (chosen) view.on('click', ({ latlng }) => choose(latlng));
  // A dialog has its size only after it has come up.
  const measure = new ResizeObserver(() => void view.invalidateSize({ pan: false }));
  measure.observe(host);
  const watch = new MutationObserver(() => {
    if (!host.isConnected) remove();
  });
  const remove = () => {
    watch.disconnect();
    measure.disconnect();
    view.remove();
  };
  watch.observe(document.body, { childList: true, subtree: true });
  return {
    mark({ latitude, longitude }) {
      if (pin) {
        pin.setLatLng([latitude, longitude]);
        return;
      }
      const look = divIcon({ className: 'map-pin', html: icon(MapPin), iconSize: [36, 36], iconAnchor: [18, 34] });
      pin = marker([latitude, longitude], { draggable: !!chosen, icon: look, keyboard: false }).addTo(view);
      pin.on('dragend', () => choose(pin!.getLatLng()));
    },
    show: ({ latitude, longitude }) => void view.setView([latitude, longitude], STREETS),
    remove,
  };
}
