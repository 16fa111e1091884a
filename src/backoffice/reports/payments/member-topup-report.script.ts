/*
 * Freezes the four drawing functions into one object and sets it on globalThis, where the payment
 * report reads it.
 */
import { body, finance, kpis, searchForm } from './member-topup-report';

const memberTopupReport = Object.freeze({ kpis, body, searchForm, finance });
globalThis.NalvoMemberTopupReport = memberTopupReport;

declare global {
  /* What members put on their cards. */
  var NalvoMemberTopupReport: typeof memberTopupReport | undefined;
}
