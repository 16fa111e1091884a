/*
 * Checks how far a delivery may go and how a guest's pin is found, moved, confirmed and forgotten.
 * The real form parts are drawn and mounted in a test page, while the position, the map and the
 * service's answer are fakes that each test can change. What mount reports through its callbacks
 * lands in ready and draft, which the tests compare with the status text and the buttons.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import type { Point } from '../../shared/map/location-policy';
import { draw, html, raw } from '../../shared/page/html';
import type { DeliveryPin } from '../../shared/records';
import { reachOf } from './delivery-destination';
import { collect, type LocationOptions, mount } from './delivery-location';
import { markup } from './location-markup';

const outlet = { latitude: 0, longitude: 0 };
/** So many metres north of the outlet. */
const north = (metres: number): Point => ({ latitude: metres / 111_195.0797, longitude: 0 });

test('a delivery goes as far as its circle, and its distance is never less than it is', () => {
  // Distances are rounded up to whole metres and are at least 0.001 km: 0 m gives 0.001 and 234.2
  // m gives 0.235. Whether a pin is inside depends on the exact distance, and without an area
  // nothing is inside.
  const cases: [metres: number, area: number | undefined, km: number, isInside: boolean][] = [
    [0, 5, 0.001, true],
    [234.2, 5, 0.235, true],
    [5200, 5, 5.2, false],
    [100, undefined, 0.1, false],
  ];
  for (const [metres, area, km, isInside] of cases) {
    const reach = reachOf(north(metres), outlet, area);
    // The margin of just over a metre allows for floating-point error, which rounding up can turn
    // into a whole extra metre, as from 5.2 to 5.201.
    assert.deepEqual([Math.abs(reach.km! - km) < 0.0011, reach.isInside], [true, isInside], String(metres));
  }
  assert.deepEqual(reachOf(outlet, null, 5), { km: null, isInside: false });
});

describe('the place of a delivery', () => {
  usePage();
  const part = (name: string) => document.querySelector<HTMLButtonElement>(`[data-location="${name}"]`)!;
  const status = () => part('status').textContent!;
  let located: Point;
  // Taken from the options given to the fake map; calling it stands for the guest moving the pin.
  let chosen: (place: Point) => void;
  let ready: boolean;
  let draft: DeliveryPin | null;
  let locate: (done: PositionCallback, fail: PositionErrorCallback) => void;
  const open = (options: Partial<LocationOptions> = {}) => {
    draw(document.body, html`<form>${raw(markup())}</form>`);
    mount({
      form: document.querySelector('form')!,
      url: '/delivery-location',
      outletLocation: outlet,
      areaKm: 5,
      // Answers with the place that located holds at the time of the call, and a proof that lasts
      // 60 seconds.
      request: async <Reply>() =>
        ({ data: { ...located, location_proof: 'p', expires_at: Date.now() + 60_000 } }) as Reply,
      onChange: pin => (draft = pin),
      onReady: isReady => (ready = isReady),
      ...options,
    });
  };
  beforeEach(() => {
    // The guest begins 5.2 km away, just outside the 5 km area, so a test has to move the pin
    // before it can confirm.
    [located, ready, draft] = [north(5200), false, null];
    locate = done => done({ coords: { ...located, accuracy: 10 } } as GeolocationPosition);
    // The wrapper looks up locate at each call, so a test can swap it after the browser object has
    // been replaced.
    const getCurrentPosition: typeof locate = (done, fail) => locate(done, fail);
    Object.defineProperty(navigator, 'geolocation', { value: { getCurrentPosition }, configurable: true });
    Object.assign(globalThis, {
      isSecureContext: true,
      KuvoStreetMap: {
        open(_host: unknown, options: { chosen: typeof chosen }) {
          chosen = options.chosen;
          return { mark() {}, show() {}, remove() {} };
        },
      },
    });
  });
  afterEach(() => {
    draw(document.body, html``);
    // These globals would otherwise stay behind for whatever runs next in the same process.
    for (const name of ['isSecureContext', 'KuvoStreetMap']) Reflect.deleteProperty(globalThis, name);
  });

  test('counts once its pin was moved inside and confirmed', async () => {
    open();
    part('locate').click();
    // The answer arrives asynchronously, so the status is polled and not read straight after the
    // click.
    await until(() => status().startsWith('This address is outside the 5 KM'));
    assert.equal(part('confirm').disabled, true);
    chosen(north(1234.5));
    // Moving the pin inside only unlocks the button; the delivery counts after the confirmation.
    assert.deepEqual([part('confirm').disabled, ready], [false, false]);
    part('confirm').click();
    assert.deepEqual([ready, status()], [true, 'Pin confirmed']);
    const form = document.querySelector('form')!;
    document.querySelector<HTMLInputElement>('[name="address"]')!.value = ' Jl. Melati 12 ';
    const { location_proof, address, distance_km } = collect(form);
    // The address is trimmed, and 1234.5 m is rounded up to 1.235 km.
    assert.deepEqual([location_proof, address, distance_km], ['p', 'Jl. Melati 12', 1.235]);
    // Moving a confirmed pin by even one step takes the confirmation back, and collect then
    // throws.
    document.querySelector<HTMLElement>('[aria-label="Move north"]')!.click();
    assert.equal(ready, false);
    assert.throws(() => collect(form), /adjust the pin and confirm it/);
  });

  test('is still there when the form is drawn again, until the service forgets it', async () => {
    const pin = { ...north(100), location_proof: 'p', pin_adjusted: true, pin_confirmed: true };
    open({ draft: { ...pin, expires_at: Date.now() + 60_000 } });
    // A kept pin doesn't count at once; it is restored a moment after mounting.
    assert.equal(ready, false);
    await until(() => ready);
    assert.equal(status(), 'Pin confirmed');
    open({ draft: { ...pin, expires_at: Date.now() - 1 } });
    // A short wait gives a mistaken restore the time to show itself before its absence is checked.
    await new Promise(done => setTimeout(done, 10));
    assert.deepEqual([ready, draft], [false, null]);
  });

  test('has to be found anew once the service has forgotten it, and says so', async t => {
    // Date moves together with the interval, so a tick both runs the expiry check and makes the
    // proof older. setTimeout stays real.
    t.mock.timers.enable({ apis: ['setInterval', 'Date'], now: Date.now() });
    open();
    part('locate').click();
    await until(() => !part('area').hidden);
    chosen(north(100));
    part('confirm').click();
    // The proof lasts 60 seconds: at 59 the pin still counts, and at 61 it is gone, the map area
    // is hidden and the first hint is back.
    t.mock.timers.tick(59_000);
    assert.deepEqual([ready, status()], [true, 'Pin confirmed']);
    t.mock.timers.tick(2000);
    assert.deepEqual([ready, draft, part('area').hidden], [false, null, true]);
    assert.match(status(), /^Allow location/);
    located = north(200);
    part('locate').click();
    await until(() => !part('area').hidden);
    // After a new search the button asks for confirmation again; nothing of the earlier one is
    // left.
    assert.equal(part('confirm').textContent, 'Confirm delivery pin');
  });

  test('counts on a phone that is hours ahead, for the ten minutes that an order takes', async t => {
    t.mock.timers.enable({ apis: ['setInterval', 'Date'], now: Date.now() });
    // By the phone's clock this proof ran out 90 minutes ago. The pin must still count for 600
    // seconds after it arrived: it is ready at 599 and forgotten at 601.
    const data = { ...north(100), location_proof: 'p', expires_at: Date.now() - 5_400_000 };
    open({ request: async <Reply>() => ({ data }) as Reply });
    part('locate').click();
    await until(() => !part('area').hidden);
    chosen(north(100));
    part('confirm').click();
    t.mock.timers.tick(599_000);
    assert.ok(ready);
    t.mock.timers.tick(2000);
    assert.equal(draft, null);
  });

  test('needs permission, a map and an outlet that is on it', async () => {
    // Code 1 is the browser's answer when permission is denied. The button has to work again
    // afterwards so that the guest can retry.
    locate = (_done, fail) => fail({ code: 1, message: 'denied' } as GeolocationPositionError);
    open();
    part('locate').click();
    await until(() => status().startsWith('Location permission is required'));
    assert.equal(part('locate').disabled, false);

    locate = done => done({ coords: { ...outlet, accuracy: 10 } } as GeolocationPosition);
    open({ outletLocation: null });
    part('locate').click();
    await until(() => status().startsWith('This outlet must set its map location'));
    // Browsers give a position only in a secure context, and here the refusal must be readable
    // right after the click, without waiting.
    Object.assign(globalThis, { isSecureContext: false });
    part('locate').click();
    assert.match(status(), /^Use HTTPS/);
  });
});
