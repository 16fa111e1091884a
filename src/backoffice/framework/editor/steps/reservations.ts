/*
 * Replaces the reservation time in the body, a store date-time text, with its epoch.
 */
import { epochFromStoreDateTime } from '../../../../shell/texts/store-time';
import type { RecordSteps } from '../record-steps';

export const reservationSteps: RecordSteps = {
  body(body) {
    body['reservation_time'] = epochFromStoreDateTime(String(body['reservation_time']));
  },
};
