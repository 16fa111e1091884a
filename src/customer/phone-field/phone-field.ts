/*
 * Draws the phone field from a stored number and makes drawn fields work. The stored text is first
 * split into a country and national digits, which fill the visible controls, while the hidden
 * control carries the full form. Text that cannot be read leaves the number empty and is quoted
 * for correction. Mounting is a separate step that has to follow once the markup is in the
 * document.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { countries, format, longestInput, type NationalPhone, PhoneError, split } from './phone-numbers';
import { phoneTexts } from './phone-texts';
import { mountPhoneField } from './phone-typing';

interface PhoneFieldOptions {
  /** As it is stored. */
  value?: string | null;
  /** Of the field that takes the number. */
  id?: string;
  label?: string;
  required?: boolean;
}

/** A country and a national number; the hidden field "phone" beside them holds the number as it is stored. */
export function markup({ value, id = 'member-phone', label, required = true }: PhoneFieldOptions = {}): Markup {
  const texts = phoneTexts();
  const stored = String(value ?? '');
  const { country, number, phone } = readStored(stored);
  // Found in every case, because `readStored` yields the id of a listed country or "ID".
  const home = countries.find(each => each.id === country)!;
  // True for text that is stored but gives no valid number, and false when nothing is stored.
  const needsCorrection = !!stored && !phone;
  const choices = countries.map(
    (each, place) =>
      html`<option value="${each.id}"${each === home && ' selected'}>+${each.code} · ${texts.names[place]}</option>`,
  );
  return html`<div class="labelled-field phone-field" data-member-phone data-no-translate>
    <span${raw(required && html` class="required"`)}><label for="${id}">${label ?? texts.phone}</label></span>
    <span class="field">
      <select name="_phone_country" aria-label="${texts.country}">${raw(choices)}</select>
      <input id="${id}" type="tel" name="_phone_number" value="${number}" inputmode="numeric" pattern="[0-9]+" autocomplete="tel-national" maxlength="${longestInput(home)}" placeholder="${home.example}" aria-label="${texts.phone}" aria-describedby="${id}-help" data-digits-only="true"${required && ' required'}>
      <input type="hidden" name="phone" value="${phone}">
    </span>
    <small id="${id}-help" aria-live="polite"${needsCorrection && ' data-phone-legacy'}>${needsCorrection && `${texts.legacy} (${stored})`}</small>
  </div>`;
}

/**
 * "+6281234567890" gives ID, "81234567890" and the same stored form again; "ext. 12" gives ID and
 * two empty strings.
 */
function readStored(stored: string): NationalPhone & { phone: string } {
  try {
    const national = split(stored);
    // `format` rejects an empty number, so that is passed on as an empty phone instead.
    return { ...national, phone: national.number && format(national.number, national.country) };
  } catch (failure) {
    // Only complaints about the number mean unreadable text; other errors go on to the caller.
    if (!(failure instanceof PhoneError)) throw failure;
    return { country: 'ID', number: '', phone: '' };
  }
}

/** Makes the drawn fields work, each once. */
export function mount(scope: ParentNode | null | undefined = globalThis.document): void {
  // The default covers undefined alone, so null and anything that cannot be searched end here.
  if (typeof scope?.querySelectorAll !== 'function') return;
  for (const field of scope.querySelectorAll<HTMLElement>('[data-member-phone]:not([data-mounted])')) {
    // Marks the field so that a later call over the same scope passes it by and does not set it up
    // twice.
    field.dataset['mounted'] = '';
    mountPhoneField(field);
  }
}
