/*
 * Publishes the reservation flow and its building blocks as one frozen global, for scripts that
 * don't import them.
 */
import { optionsMarkup } from './booking-options';
import { calendarMarkup } from './reservation-calendar';
import { open } from './reservation-flow';
import { canSelect, localDate } from './reservation-state';
import { translator } from './reservation-texts';
import { selectionModel } from './selection-model';

const customerReservation = Object.freeze({
  open,
  selectionModel,
  calendarMarkup,
  optionsMarkup,
  canSelect,
  localDate,
  translator,
});
globalThis.NalvoCustomerReservation = customerReservation;

declare global {
  // Undefined until this script has run, so callers must allow for that.
  var NalvoCustomerReservation: typeof customerReservation | undefined;
}
