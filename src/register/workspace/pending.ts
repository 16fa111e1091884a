import type { Markup } from '../../shared/html';
import { notBuilt } from '../../shared/not-built';
import type { Member, PosData } from '../../shared/records';
import { drawRegisterPlaceholder, registerPlaceholder } from '../../shell/navigation/register-placeholder';

// Views that are markup from the register's data; the dispatcher puts them into the frame.
export const reservationPage = (_data: PosData): Markup => registerPlaceholder();

// Views that paint themselves. `current` tells whether they are still wanted.
type Current = () => boolean;

export const renderCashierMembers = (_force: boolean, _current: Current, _prepared: Promise<Member[]> | null) =>
  drawRegisterPlaceholder();

export const openMemberCouponGift = notBuilt<[memberId: number]>('Coupons cannot be given yet.');

export const openMemberPointGift = notBuilt<[memberId: number]>('Points cannot be given yet.');

export const openPosMemberTopup = notBuilt<[memberId: number, cardId: number | null]>(
  'Member cards cannot be topped up yet.',
);

/** Draws the members anew in their place. */
export function paintCashierMembers(_data: object): void {}

export const removePosMemberCard = notBuilt<[memberId: number]>('Member cards cannot be removed yet.');
