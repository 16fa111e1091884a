/*
 * Draws the section that the delivery control brings to life: the locate button, the status line,
 * a map with arrows, and the address fields. The control finds its elements by data-location,
 * data-pin-north and name, so these have to change in both places together.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { textArea, textField } from '../../shared/screen/fields';
import { text } from './location-texts';

/** A press moves the pin about ten metres. */
export const STEP = 0.00009;

/**
 * Each row ends with the degrees north and east that a press adds: west has 0 and -0.00009, so
 * only the longitude falls. Sideways steps get shorter in metres away from the equator.
 */
const ARROWS = [
  ['↑', 'Move north', STEP, 0],
  ['←', 'Move west', 0, -STEP],
  ['↓', 'Move south', -STEP, 0],
  ['→', 'Move east', 0, STEP],
] as const;

export const NOT_READY = 'Allow location, adjust the pin and confirm it before placing delivery.';

/** The part of the order's form that tells where a delivery goes. */
export function markup(): Markup {
  const arrows = ARROWS.map(
    ([sign, label, north, east]) =>
      html`<button type="button" class="button icon-only" data-pin-north="${north}" data-pin-east="${east}" aria-label="${text(label)}">${sign}</button>`,
  );
  const address = { name: 'address', label: text('Delivery address'), required: true };
  const placeholder = text('Street, building, floor, unit and landmark');
  const postcode = { name: 'postal_code', label: text('Postcode'), required: true, placeholder: '12345' };
  // Exactly five digits pass: 12345 does, 1234 and 12a45 do not.
  const digits = html`pattern="[0-9]{5}" minlength="5" maxlength="5" inputmode="numeric" autocomplete="postal-code"`;
  // The map area starts hidden and the confirm button disabled, since there is no pin until the
  // control has one.
  return html`<section class="delivery-location" data-delivery-location aria-label="${text('Delivery location')}">
    <h3>${text('Delivery location')}</h3>
    <p>${text('Location is used to set this delivery destination.')}</p>
    <button type="button" class="button" data-location="locate">${text('Allow location access')}</button>
    <p class="note" data-location="status" aria-live="polite">${text(NOT_READY)}</p>
    <div class="pin-map" data-location="area" hidden>
      <p>${text('Move the pin to your delivery entrance, then confirm it.')}</p>
      <div class="street-map" data-location="map" tabindex="0" aria-label="${text('Delivery location')}"></div>
      <div class="pin-arrows">${raw(arrows)}</div>
      <button type="button" class="button" data-location="confirm" disabled>${text('Confirm delivery pin')}</button>
    </div>
    <small data-location="coordinates" data-no-translate></small>
    <input type="hidden" name="distance_km" value="">
    ${raw(textArea({ ...address, placeholder, more: html`minlength="5" maxlength="500" autocomplete="street-address"` }))}
    ${raw(textField({ ...postcode, more: digits }))}
  </section>`;
}
