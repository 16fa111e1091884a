/*
 * Keeps a typed phone number to digits and writes its stored form into a second input. Unwanted
 * characters are stopped before they land where possible and removed on input where not, while a
 * pasted number is split into country and national part. Accepted changes end in synchronise,
 * which brings the stored value, the message and the validity into line.
 */
import { plainFigures } from '../../shared/page/plain-text';
import {
  countries,
  digitsOf,
  format,
  internationalDigits,
  isPhoneText,
  longestInput,
  PhoneError,
  split,
} from './phone-numbers';
import { phoneTexts } from './phone-texts';

/** Lets only digits in, and keeps the stored form of the number beside them. */
export function mountPhoneField(field: HTMLElement): void {
  const [country] = field.getElementsByTagName('select') as unknown as [HTMLSelectElement];
  const number = field.querySelector<HTMLInputElement>('[name="_phone_number"]')!;
  const phone = field.querySelector<HTMLInputElement>('[name="phone"]')!;
  const help = field.querySelector<HTMLElement>('small')!;

  const say = (message: string) => {
    help.textContent = message;
    // A non-empty message also blocks the form from being submitted, and an empty one unblocks it.
    number.setCustomValidity(message);
  };
  /** Runs what may find fault with the number, and tells what it found. */
  const attempt = (work: () => void) => {
    try {
      work();
      return true;
    } catch (failure) {
      const code = failure instanceof PhoneError ? failure.code : 'invalid';
      help.removeAttribute('data-phone-legacy');
      say(phoneTexts()[code]);
      return false;
    }
  };
  const synchronise = () => {
    const home = countries.find(({ id }) => id === country.value) ?? countries[0]!;
    number.maxLength = longestInput(home);
    number.placeholder = home.example;
    if (!number.value) {
      phone.value = '';
      number.setCustomValidity('');
      // Help text that carries the legacy mark outlasts the first run at mounting, and goes once
      // there is a number.
      if (!help.hasAttribute('data-phone-legacy')) help.textContent = '';
      return;
    }
    help.removeAttribute('data-phone-legacy');
    // Emptied first because format may throw: an unfinished number then stores nothing, not the
    // last good value.
    phone.value = '';
    attempt(() => {
      phone.value = format(withoutCode(number.value, home.id), home.id);
      say('');
    });
  };
  const paste = (text: string) => {
    if (!isPhoneText(text) || !digitsOf(text)) throw new PhoneError('digits');
    if (internationalDigits(text) === null) {
      insertDigits(number, digitsOf(text));
      return;
    }
    const national = split(text);
    // Called only for its throw, so a number that doesn't fit its country leaves both controls
    // untouched.
    format(national.number, national.country);
    country.value = national.country;
    number.value = national.number;
  };
  const take = (text: string) => {
    // After a refusal, synchronise would replace the message with one about the old content.
    if (!attempt(() => paste(plainFigures(text)))) return;
    synchronise();
    // A value set by script fires no change event of its own.
    number.dispatchEvent(new Event('change', { bubbles: true }));
  };

  number.addEventListener('keydown', event => {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    // Named keys such as "Backspace" are longer than one character and pass.
    if (!isShortcut && /^\P{Nd}$/u.test(event.key)) event.preventDefault();
  });
  number.addEventListener('beforeinput', event => {
    const { data, inputType } = event as InputEvent;
    if (!data || inputType === 'insertFromPaste' || !/\P{Nd}/u.test(data)) return;
    event.preventDefault();
    // The keyboard of a phone types a copied number, or one that it knows, in one go.
    if (/\d/.test(data)) take(data);
  });
  number.addEventListener('input', () => {
    keepDigits(number);
    synchronise();
  });
  number.addEventListener('paste', event => {
    const text = event.clipboardData?.getData('text');
    if (!text) return;
    event.preventDefault();
    take(text);
  });
  number.addEventListener('blur', () => {
    // Done on leaving the field, so that digits don't vanish during typing.
    number.value = withoutCode(number.value, country.value);
    synchronise();
  });
  country.addEventListener('change', synchronise);
  synchronise();
}

/** Many Indonesians write their mobile number with its calling code, though that is chosen beside it. */
function withoutCode(number: string, country: string): string {
  // Takes eleven digits or more: 6281234567890 becomes 81234567890, while 628123 stays.
  return country === 'ID' && /^628\d{8}/.test(number) ? number.slice(2) : number;
}

/** The caret stays behind the digits that it was behind. */
function keepDigits(number: HTMLInputElement): void {
  const { value, selectionStart } = number;
  // Others are still being composed.
  const digitsIn = (text: string) => text.replace(/\P{Nd}/gu, '');
  const digits = digitsIn(value);
  if (digits === value) return;
  // With "12a3" and the caret after the "a", two digits lie before it, so it lands at 2.
  const caret = digitsIn(value.slice(0, selectionStart ?? value.length)).length;
  number.value = digits;
  number.setSelectionRange(caret, caret);
}

function insertDigits(number: HTMLInputElement, digits: string): void {
  const { value, selectionStart, selectionEnd, maxLength } = number;
  const start = selectionStart ?? value.length;
  const text = value.slice(0, start) + digits + value.slice(selectionEnd ?? start);
  // The browser applies maxLength to typing, not to values set by script.
  if (text.length > maxLength) throw new PhoneError('invalid');
  number.value = text;
  number.setSelectionRange(start + digits.length, start + digits.length);
}
