import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { usePage } from '../../../../../tools/testing/page-globals';
import type { Point } from '../../../../shared/map/location-policy';
import type { openMap } from '../../../../shared/map/map-view';
import { fieldIn } from '../../../../shared/screen/fields';
import { $ } from '../../../../shell/dom';
import { bindLocation } from './outlet-location';

describe('where an outlet is', () => {
  usePage(`<form><input type="checkbox" name="attendance_enabled"><input name="attendance_radius_m" value="100">
    <button id="detect-outlet-location" type="button">Use</button><div id="outlet-location-map" hidden></div>
    <input name="attendance_latitude"><input name="attendance_longitude"><p data-outlet-location-status></p></form>`);
  after(() => {
    globalThis.KuvoStreetMap = undefined;
  });

  test('comes from two numbers or a press on the map, and staff can be checked only with it', async () => {
    const moves: string[] = [];
    let options!: Parameters<typeof openMap>[1];
    const open: typeof openMap = (_host, given) => {
      options = given;
      const note = (what: string) => (place: Point) => void moves.push(`${what} ${place.latitude}`);
      return { mark: note('mark'), show: note('show'), remove: () => undefined };
    };
    // Must be in place before bindLocation runs, which starts loading the map at once.
    globalThis.KuvoStreetMap = Object.freeze({ open });
    const form = $<HTMLFormElement>('form')!;
    const field = (name: string) => fieldIn(form, `attendance_${name}`);
    const type = (name: string, value: string) => {
      field(name).value = value;
      field(name).dispatchEvent(new Event('change'));
    };
    const status = () => $('[data-outlet-location-status]')!.textContent;
    bindLocation(form);
    // The map opens in a promise that bindLocation doesn't wait for. One turn of the timer lets it
    // settle, and `options` is unset before that.
    await new Promise(done => setTimeout(done));
    assert.deepEqual([status(), options.point], ['Location not set', null]);

    field('enabled').checked = true;
    field('enabled').dispatchEvent(new Event('change'));
    assert.ok(field('latitude').required && field('longitude').required);
    // Half a position is none: neither the status nor the map may change yet.
    type('latitude', '-5.1477');
    assert.deepEqual([status(), moves], ['Location not set', []]);
    type('longitude', '119.4327');
    assert.equal(status(), '-5.147700, 119.432700 · 100 m attendance radius');
    // A place chosen on the map is marked without a second `show`, so the view stays where the
    // user has it.
    options.chosen!({ latitude: -5.2, longitude: 119.5 });
    assert.deepEqual([field('latitude').value, moves], ['-5.2000000', ['mark -5.1477', 'show -5.1477', 'mark -5.2']]);

    options.missing!();
    assert.match(status(), /Map could not load\. Enter latitude and longitude manually\.$/);
  });
});
