/*
 * Puts the drawing, mounting and number functions of the phone field on the global object, under
 * one typed name.
 */
import { markup, mount } from './phone-field';
import { countries, format, split, validateStored } from './phone-numbers';

const memberPhone = { countries, format, split, validateStored, markup, mount };
globalThis.NalvoMemberPhone = memberPhone;

declare global {
  var NalvoMemberPhone: typeof memberPhone | undefined;
}
