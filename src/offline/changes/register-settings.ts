/*
 * Lays sent settings over the saved cashier and receipt profiles. Both changes merge through
 * `withParts`; a cashier profile then goes through `useSettings`, which keeps `state` and the
 * register data on one object. A receipt change can alter both profiles in one go.
 */
import type { ReceiptProfile } from '../../print/document/receipt-data';
import type { CashierProfile, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { savedViews } from '../saved-views';
import { type ChangeReply, type Fields, type OfflineChange, recordFields } from './change';

export function changeRegisterSettings({ data, body }: OfflineChange): ChangeReply<CashierProfile> {
  const parts = ['behavior', 'printers', 'print_rules'];
  return { data: useSettings(data, withParts<CashierProfile>(data.cashierProfile, body, parts)) };
}

/** The cashier's template also says whether the register prints a checker copy. */
export function changeReceiptProfile({ data, body }: OfflineChange): ChangeReply<ReceiptProfile> {
  const views = savedViews(data);
  const profile = withParts<ReceiptProfile>(views.receiptProfile, body, ['layout', 'printer']);
  views.receiptProfile = profile;
  const template = (body as ReceiptProfile).layout?.templates?.lobby ?? {};
  // A template without `checker` leaves the mode alone.
  if ('checker' in template && data.cashierProfile)
    useSettings(data, { ...data.cashierProfile, checker_mode: template.checker === true });
  return { data: profile };
}

/** The fields that were sent take the place of the old ones; in these parts, field by field. */
function withParts<Profile extends object>(old: Profile | undefined, body: Readonly<Fields>, parts: string[]): Profile {
  // One level deep: sending `{ printers: { lobby } }` keeps the saved `kitchen`, but a sent
  // `layout.templates` replaces the old one whole. A part missing on both sides becomes `{}`.
  const merged = parts.map(part => [part, { ...(((old ?? {}) as Fields)[part] as object), ...(body[part] as object) }]);
  return { ...old, ...recordFields(body), ...Object.fromEntries(merged), offline_pending: true };
}

function useSettings(data: PosData, profile: CashierProfile): CashierProfile {
  data.cashierProfile = profile;
  state.cashierProfile = profile;
  return profile;
}
