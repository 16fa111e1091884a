/** Where members' phones come from, and how long a national number may be there. */
export interface PhoneCountry {
  readonly id: string;
  readonly name: string;
  /** The calling code. */
  readonly code: string;
  /** At home a number begins with a 0 that is dropped abroad. */
  readonly trunk: boolean;
  readonly min: number;
  readonly max: number;
  readonly example: string;
}

const country = (
  ...[id, name, code, trunk, min, max, example]: [string, string, string, boolean, number, number, string]
): PhoneCountry => Object.freeze({ id, name, code, trunk, min, max, example });

export const countries: readonly PhoneCountry[] = Object.freeze([
  country('ID', 'Indonesia', '62', true, 7, 13, '81234567890'),
  country('CN', 'China', '86', true, 7, 12, '13800138000'),
  country('SG', 'Singapore', '65', false, 8, 8, '81234567'),
  country('MY', 'Malaysia', '60', true, 7, 10, '123456789'),
  country('AU', 'Australia', '61', true, 9, 9, '412345678'),
]);

/** People may type the 0 too. */
export function longestInput({ max, trunk }: PhoneCountry): number {
  return max + (trunk ? 1 : 0);
}

const MOST_DIGITS = 15;
const LONGEST_TEXT = 40;

const COMPLAINTS = {
  digits: 'Enter digits only.',
  invalid: 'Enter a valid phone number for the selected country.',
  unsupported: 'Choose Indonesia, China, Singapore, Malaysia, or Australia.',
} as const;

export type PhoneComplaint = keyof typeof COMPLAINTS;

export class PhoneError extends Error {
  readonly code: PhoneComplaint;

  constructor(code: PhoneComplaint) {
    super(COMPLAINTS[code]);
    this.code = code;
  }
}

/** "+", the calling code and the number without its 0: so every phone number is stored. */
export function format(number: string, id = 'ID'): string {
  const home = countries.find(each => each.id === id);
  if (!home) throw new PhoneError('unsupported');
  if (typeof number !== 'string' || !/^[0-9]+$/.test(number)) throw new PhoneError('digits');
  const rest = home.trunk ? number.replace(/^0/, '') : number;
  const isLongEnough = rest.length >= home.min && rest.length <= home.max;
  if (!/^[1-9]/.test(rest) || !isLongEnough || home.code.length + rest.length > MOST_DIGITS)
    throw new PhoneError('invalid');
  return `+${home.code}${rest}`;
}

export interface NationalPhone {
  /** The id of its country. */
  country: string;
  number: string;
}

/** A typed, pasted or stored number as its country and the digits that people use there. */
export function split(value: string): NationalPhone {
  if (!isPhoneText(value)) throw new PhoneError('digits');
  const abroad = internationalDigits(value);
  if (abroad === null) return { country: 'ID', number: digitsOf(value) };
  const home = countries.find(({ code }) => abroad.startsWith(code));
  if (!home) throw new PhoneError('unsupported');
  return { country: home.id, number: abroad.slice(home.code.length) };
}

/** Checks a stored number. One without a calling code may be as short as it is. */
export function validateStored(value: string): string {
  if (!isPhoneText(value) || !digitsOf(value)) throw new PhoneError('digits');
  if (internationalDigits(value) !== null) {
    const { country, number } = split(value);
    format(number, country);
  }
  return value.trim();
}

export function isPhoneText(value: unknown): value is string {
  return typeof value === 'string' && value.length <= LONGEST_TEXT && /^\+?[\d\s().-]*$/.test(value);
}

export function digitsOf(text: string): string {
  return text.replace(/\D/g, '');
}

/** The digits after "+" or "00"; null for a number as it is dialled at home. */
export function internationalDigits(text: string): string | null {
  const digits = digitsOf(text);
  if (text.trim().startsWith('+') && digits) return digits;
  return digits.startsWith('00') ? digits.slice(2) : null;
}
