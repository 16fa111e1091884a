/*
 * Draws the three parts of an outlet's form that need more than one input: logo, time zone and
 * location. The functions return markup without behaviour; the ids and data attributes in it are
 * what bindLogo, bindTimeZone and bindLocation search for once the form stands in the page.
 * Renaming one here breaks the matching lookup there.
 */
import { MapPin } from 'lucide';
import { html, type Markup, raw } from '../../../../shared/page/html';
import { icon } from '../../../../shared/page/icon';
import { coordinateField, textField } from '../../../../shared/screen/fields';
import { initials } from '../../../../shared/texts/initials';
import { tr } from '../../../../shell/texts/language';
import { timeZoneChoices } from '../../../../shell/texts/time-zones';
import { PICTURE_TYPES } from '../form-field-cards';
import { type DrawnField, suggestions } from '../form-fields';

/** The logo goes up after the outlet is saved: the form itself sends nothing of it. */
export function outletLogoField({ record }: DrawnField): Markup {
  // A new outlet has no name yet, so the translated word stands in for it, both in the picture's
  // description and in the initials shown without a logo. The file input below carries no `name`,
  // and that is what keeps it out of the form's data.
  const name = record.name || tr('Outlet');
  const url = record['logo_url'] as string | null | undefined;
  return html`<section class="labelled-field">
    <span>${tr('Outlet logo')}</span>
    <label class="picture-choice">
      <span class="thumb" data-outlet-logo-preview>${raw(
        url ? html`<img src="${url}" alt="${name} logo">` : html`<b data-no-translate>${initials(name)}</b>`,
      )}</span>
      <span class="button">${tr(url ? 'Replace logo' : 'Choose logo')}</span>
      <input type="file" accept="${PICTURE_TYPES}" data-outlet-logo-input aria-label="${tr('Outlet logo')}">
    </label>
    <small>${tr("Shown on this outlet's cashier screen, customer-facing second screen, and store receipts.")} ${tr('PNG, JPG, WebP or GIF · maximum 5 MB')}</small>
  </section>`;
}

/** Any zone of the world can be typed. What the clock shows there stands beneath. */
export function timeZoneField(field: DrawnField): Markup {
  // The input's `list` must match the id of the datalist. The preview paragraph starts empty and
  // is filled by bindTimeZone, and both buttons are of type `button` so that a press doesn't
  // submit the form.
  return html`${raw(
    textField({ ...field, more: html`list="time-zone-options" autocomplete="off" spellcheck="false"` }),
  )}<datalist id="time-zone-options">${raw(suggestions(timeZoneChoices()))}</datalist>
  <section class="form-panel outlet-clock">
    <strong>${tr('Store local time')}</strong>
    <p data-zone-preview data-no-translate role="status"></p>
    <div class="outlet-clock-ways">
      <button type="button" class="button" id="use-device-timezone">${tr('Use device time zone')}</button>
      <button type="button" class="button" id="detect-gps-timezone">${tr('Detect with GPS')}</button>
    </div>
    <small>${tr('Manual selection accepts any valid IANA time zone. GPS is requested only when you press the detection button.')}</small>
  </section>`;
}

/** Where the outlet is: by a press on the map, from this device, or as two numbers. */
export function outletLocationField({ record }: DrawnField): Markup {
  // One field of the form covers two values of the record, so they are read from `record` and not
  // from the field's own `value`. The step of seven decimals matches what bindLocation writes with
  // toFixed(7); a coarser step would make the browser reject those numbers.
  const coordinate = (name: string, label: string, limit: number) =>
    coordinateField({
      name,
      label: tr(label),
      value: (record[name] as number | null | undefined) ?? '',
      max: limit,
      more: html`step="0.0000001"`,
    });
  // The map's box starts hidden and is uncovered by bindLocation once the map has loaded, so
  // without a map no empty box is left and the two number fields still work.
  return html`<section class="form-panel outlet-location">
    <div><strong>${tr('Outlet location')}</strong>
      <small>${tr("Detect this browser's GPS position, click the map, or drag the marker to the exact entrance.")}</small></div>
    <button type="button" class="button" id="detect-outlet-location">${raw(icon(MapPin))}<span>${tr('Use current location')}</span></button>
    <div class="street-map" id="outlet-location-map" role="region" aria-label="${tr('Outlet location map')}" hidden></div>
    <div class="field-pair">${raw(coordinate('attendance_latitude', 'Latitude', 90))}${raw(coordinate('attendance_longitude', 'Longitude', 180))}</div>
    <p class="quiet" data-outlet-location-status role="status"></p>
  </section>`;
}
