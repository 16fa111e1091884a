import { draw, html, raw } from '../../../../shared/page/html';
import { fieldIn } from '../../../../shared/screen/fields';
import { suggestions } from '../form-fields';
import type { RecordSteps } from '../record-steps';

export const supplierSteps: RecordSteps = {
  bind(form) {
    followProvince(form);
  },
};

/** Offers the cities of the province that stands beside them; all of them for any other. */
export function followProvince(form: HTMLFormElement): void {
  const province = fieldIn(form, 'province');
  const offer = () => {
    const regions = globalThis.ZavPOSRegions ?? {};
    const cities = Object.hasOwn(regions, province.value) ? regions[province.value]! : Object.values(regions).flat();
    draw(form.querySelector('#city-options')!, html`${raw(suggestions(cities))}`);
  };
  province.addEventListener('input', offer);
  offer();
}
