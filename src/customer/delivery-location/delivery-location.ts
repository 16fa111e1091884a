/*
 * Guides a guest from the phone's position to a confirmed delivery pin, and gives the order form
 * its destination once that pin lies in the delivery area. A weak map ties one control to a form,
 * so that the form element is enough to collect from it. Locating sends the position to the
 * service, whose reply becomes the pin; moving and confirming then change that pin, and update
 * carries the result to the fields, the texts and the callbacks. Work that waits for a device, map
 * or reply compares a shared counter afterwards, and gives up if something newer began.
 */
import { loadMap } from '../../shared/map/load-map';
import type { Point } from '../../shared/map/location-policy';
import type { MapView } from '../../shared/map/map-view';
import { every } from '../../shared/page/every';
import type { DeliveryDestination, DeliveryPin } from '../../shared/records';
import type { GuestReply, GuestSent } from '../../shared/requests/service/guests';
import { isFresh, type Reach, reachOf } from './delivery-destination';
import { NOT_READY } from './location-markup';
import { text } from './location-texts';

export interface LocationOptions {
  form: HTMLFormElement;
  request<Reply>(url: string, options?: RequestInit): Promise<Reply>;
  url: string;
  /** Where deliveries start, and how many kilometres they go. */
  outletLocation?: Point | null | undefined;
  areaKm?: number | undefined;
  /** A pin that the same member set before. */
  draft?: DeliveryPin | null;
  /**
   * Gets a copy of the pin with each update, even if the pin has not changed, and null while there
   * is none.
   */
  onChange?(pin: DeliveryPin | null): void;
  onReady?(ready: boolean): void;
}

type Locating = 'POST /delivery-location';

/**
 * A maximumAge of 0 rules out a cached position, and after 20 seconds without one the browser
 * reports a failure.
 */
const POSITION = { enableHighAccuracy: true, timeout: 20_000, maximumAge: 0 };
const REFUSED = 1;
const SECOND_MS = 1000;
/** For how long a place holds that has only just come, and yet is old by the phone's clock: that one is ahead. */
const HOLDS_MS = 600_000;
const MOVE = 'Move the pin to your delivery entrance, then confirm it.';

const controls = new WeakMap<HTMLFormElement, DeliveryLocation>();

/** Makes the section in a form work, until the form leaves the page. */
export function mount(options: LocationOptions): Pick<DeliveryLocation, 'collect' | 'destroy'> | undefined {
  const section = options.form.querySelector<HTMLElement>('[data-delivery-location]');
  if (!section) return undefined;
  controls.get(options.form)?.destroy();
  const control = new DeliveryLocation(section, options);
  controls.set(options.form, control);
  // These stay with this control: after another mount on the form they address the ended one,
  // while the exported collect finds the current one.
  return { collect: () => control.collect(), destroy: () => control.destroy() };
}

/** Where the form's order goes. Fails until the guest has confirmed a pin that the outlet reaches. */
export function collect(form: HTMLFormElement): DeliveryDestination {
  const control = controls.get(form);
  if (!control) throw new Error(text(NOT_READY));
  return control.collect();
}

class DeliveryLocation {
  /**
   * Null until a place is found or resumed. A new place starts unadjusted and unconfirmed, a move
   * marks it adjusted and takes back the confirmation, and only confirm gives that.
   */
  private pin: DeliveryPin | null = null;
  private map: MapView | null = null;
  private isOver = false;
  /** Answers to an older one are dropped. */
  private asked = 0;
  private readonly watch = new MutationObserver(() => {
    if (!this.options.form.isConnected) this.destroy();
  });
  private readonly stopLooking = every(SECOND_MS, null, () => this.dropOldPin());

  constructor(
    private readonly section: HTMLElement,
    private readonly options: LocationOptions,
  ) {
    // Removing the form, or anything around it, changes the children of some ancestor, so the
    // whole body is watched.
    this.watch.observe(document.body, { childList: true, subtree: true });
    section.addEventListener('click', ({ target }) => {
      const { location, pinNorth, pinEast } = (target as Element).closest('button')?.dataset ?? {};
      if (location === 'locate') void this.locate();
      else if (location === 'confirm') this.confirm();
      else if (pinNorth && this.pin) {
        // An arrow's steps are strings: west has "0" for north, which is truthy and so gets here,
        // and its "-0.00009" lowers the longitude alone.
        const { latitude, longitude } = this.pin;
        this.move({ latitude: latitude + Number(pinNorth), longitude: longitude + Number(pinEast) });
      }
    });
    // The copy keeps the caller's draft unchanged when confirm sets its flag in place. The pin is
    // set before resume first waits, so the update below already shows it.
    if (isFresh(options.draft ?? null)) void this.resume({ ...options.draft! });
    this.update();
  }

  collect(): DeliveryDestination {
    const { pin } = this;
    const { km } = this.reach();
    // Checked anew at the time of the order, so a pin that has expired since the last update fails
    // here too.
    if (!pin || km === null || !this.isReady()) throw new Error(text(NOT_READY));
    const { location_proof, latitude, longitude } = pin;
    const typed = (name: string) => this.field(name).value.trim();
    return {
      location_proof,
      latitude,
      longitude,
      pin_adjusted: true,
      pin_confirmed: true,
      postal_code: typed('postal_code'),
      address: typed('address'),
      distance_km: km,
    };
  }

  destroy(): void {
    if (this.isOver) return;
    this.isOver = true;
    // Raising the counter makes a pending locate or resume drop its outcome.
    this.asked++;
    this.watch.disconnect();
    this.stopLooking();
    this.map?.remove();
    if (controls.get(this.options.form) === this) controls.delete(this.options.form);
  }

  private async resume(draft: DeliveryPin): Promise<void> {
    this.pin = draft;
    const asked = this.asked;
    // A failure becomes a value here, so that the next line can drop an outdated one before its
    // message is shown.
    const isShown = await this.showMap(() => !this.isOver && asked === this.asked).catch((failure: Error) => failure);
    // The pin can be gone as well: the timer drops a draft that expires while the map loads.
    if (this.isOver || asked !== this.asked || !this.pin) return;
    if (isShown instanceof Error) {
      this.pin.pin_confirmed = false;
      this.tell(isShown.message);
    } else if (this.pin.pin_confirmed) {
      this.showConfirmed();
    }
    this.update();
  }

  private async locate(): Promise<void> {
    const asked = ++this.asked;
    const isWanted = () => !this.isOver && asked === this.asked;
    const button = this.part<HTMLButtonElement>('locate');
    // The former place goes at once, so no order can leave with it during the search.
    this.pin = null;
    this.update();
    // Comes before the check for geolocation, so that a plain HTTP page is told about HTTPS and
    // not about GPS.
    if (!isSecureContext) {
      this.tell('Use HTTPS to allow browser location access. Delivery cannot continue on this HTTP address.');
      return;
    }
    if (!navigator.geolocation) {
      this.tell('Your location could not be found. Check GPS and try again.');
      return;
    }
    button.disabled = true;
    this.tell('Requesting location…');
    try {
      // Both are asked for together, and the position is sent only when both have come.
      const [{ coords }] = await Promise.all([devicePosition(), neededMap()]);
      if (!isWanted()) return;
      const { latitude, longitude, accuracy } = coords;
      const body = JSON.stringify({ latitude, longitude, accuracy } satisfies GuestSent<Locating>);
      const { data } = await this.options.request<GuestReply<Locating>>(this.options.url, { method: 'POST', body });
      if (!isWanted()) return;
      // With a reply that already counts as old, the pin gets ten minutes from the phone's own
      // now; otherwise dropOldPin would clear it within about a second.
      const expires_at = isFresh(data) ? data.expires_at : Date.now() + HOLDS_MS;
      // The flags follow the spread, so whatever the reply holds, the guest has to move the pin
      // before confirming it.
      this.pin = { ...data, expires_at, pin_adjusted: false, pin_confirmed: false };
      await this.showMap(isWanted);
      this.tell(MOVE);
    } catch (failure) {
      if (!isWanted()) return;
      this.pin = null;
      const { code, message } = failure as { code?: unknown; message?: string };
      const refused = 'Location permission is required for delivery. Allow it in browser settings, then try again.';
      this.tell(code === REFUSED ? refused : message || 'Your location could not be found. Check GPS and try again.');
    } finally {
      if (!this.isOver) button.disabled = false;
    }
    // Runs after a failure too, so that fields and callbacks learn that there is no pin.
    if (isWanted()) this.update();
  }

  private async showMap(isWanted: () => boolean): Promise<void> {
    const streets = await neededMap();
    if (!isWanted() || !this.pin) return;
    // Shown before the map opens, because a hidden element has no size to lay a map out in.
    this.part('area').hidden = false;
    this.part('confirm').textContent = text('Confirm delivery pin');
    this.map ??= streets.open(this.part('map'), {
      point: this.pin,
      chosen: place => this.move(place),
      ignoresWheel: true,
    });
    this.map.mark(this.pin);
    this.map.show(this.pin);
  }

  private move({ latitude, longitude }: Point): void {
    if (!this.pin) return;
    // Any move takes back the confirmation, which was given for the former spot.
    this.pin = { ...this.pin, latitude, longitude, pin_adjusted: true, pin_confirmed: false };
    this.map?.mark(this.pin);
    this.part('confirm').textContent = text('Confirm delivery pin');
    this.tell(MOVE);
    this.update();
  }

  private confirm(): void {
    // Repeats what disables the button, as the pin may have changed since that was last drawn.
    if (!this.map || !this.pin?.pin_adjusted || !this.reach().isInside) return;
    this.pin.pin_confirmed = true;
    this.showConfirmed();
    this.update();
  }

  /** The service vouches for a place only for a while: then the guest has to be found anew. */
  private dropOldPin(): void {
    if (!this.pin || isFresh(this.pin)) return;
    this.pin = null;
    // A new place brings its own map.
    this.map?.remove();
    // With null here, showMap opens a new map for the next place; otherwise it would reuse the
    // removed one.
    this.map = null;
    this.part('area').hidden = true;
    this.tell(NOT_READY);
    this.update();
  }

  private showConfirmed(): void {
    this.part('confirm').textContent = text('Pin confirmed');
    this.tell('Pin confirmed');
  }

  private update(): void {
    if (this.isOver) return;
    const { pin } = this;
    const { km, isInside } = this.reach();
    // The field keeps the full figure, while the guest reads three decimals: 1.2346 is shown as
    // 1.235 km.
    this.field('distance_km').value = km === null ? '' : String(km);
    this.part<HTMLButtonElement>('confirm').disabled = !this.map || !pin?.pin_adjusted || !isInside;
    const place = pin && [pin.latitude, pin.longitude].map(degrees => Number(degrees).toFixed(6)).join(', ');
    const away = km !== null && `${text('Straight-line distance from outlet')}: ${km.toFixed(3)} km`;
    this.part('coordinates').textContent = [place, away].filter(Boolean).join(' · ');
    // Comes after the caller's own message and replaces it: a pin beyond the area reads as
    // outside, not as ready to move.
    if (pin && km === null)
      this.tell('This outlet must set its map location before accepting delivery. Please contact the store.');
    else if (pin && !isInside) this.tell(`This address is outside the ${this.options.areaKm} KM delivery area.`);
    this.options.onChange?.(pin && { ...pin });
    this.options.onReady?.(this.isReady());
  }

  private reach(): Reach {
    return reachOf(this.pin, this.options.outletLocation, this.options.areaKm);
  }

  private isReady(): boolean {
    const { map, pin } = this;
    return !!map && isFresh(pin) && !!pin.pin_adjusted && !!pin.pin_confirmed && this.reach().isInside;
  }

  /**
   * Takes the English wording; the translation happens here.
   */
  private tell(message: string): void {
    this.part('status').textContent = text(message);
  }

  /**
   * The names are those of the section's markup. An unknown one yields null despite the type, and
   * fails at its first use.
   */
  private part<Part extends HTMLElement = HTMLElement>(name: string): Part {
    return this.section.querySelector<Part>(`[data-location="${name}"]`)!;
  }

  private field(name: string): HTMLInputElement {
    return this.section.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  }
}

function devicePosition(): Promise<GeolocationPosition> {
  // Rejects with the browser's own error, whose code tells locate whether permission was refused.
  return new Promise((done, fail) => navigator.geolocation.getCurrentPosition(done, fail, POSITION));
}

async function neededMap(): Promise<NonNullable<typeof globalThis.KuvoStreetMap>> {
  const streets = await loadMap();
  if (!streets) throw new Error('Map could not load. Reload the page before placing delivery.');
  return streets;
}
