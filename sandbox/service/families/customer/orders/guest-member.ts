import type { Context } from 'hono';
import { guestOf } from '../../../guest-browser';
import type { MemberRow } from '../../../member-book';
import type { Service } from '../../../service';

const SIGNED_IN = 'guest-member';

/** The member who has signed in on a guest's browser. */
export function memberOfGuest({ records, values }: Service, c: Context): MemberRow | undefined {
  return records.get<MemberRow>('members', values.get<number>(SIGNED_IN, guestOf(c)) ?? 0);
}
