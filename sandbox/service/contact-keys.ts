/*
 * Brings phone numbers and email addresses into one form, so that different spellings of a contact
 * compare as equal.
 */
import { countries, digitsOf, internationalDigits } from '../../src/customer/phone-field/phone-numbers';

const HOME = countries[0]!;

/** 0812…, 62812…, 812… and +62 812-… are one number. */
export function phoneKey(phone: unknown): string {
  const text = String(phone ?? '');
  const abroad = internationalDigits(text);
  if (abroad !== null) return abroad.replace(new RegExp(`^${HOME.code}0`), HOME.code);
  const digits = digitsOf(text);
  if (!digits) return '';
  // The home code counts as such from eleven digits on; a shorter number that starts with the same
  // digits is taken as local and gets the code in front.
  return digits.startsWith(HOME.code) && digits.length > 10 ? digits : HOME.code + digits.replace(/^0/, '');
}

export function emailKey(email: unknown): string {
  return String(email ?? '')
    .trim()
    .toLowerCase();
}
