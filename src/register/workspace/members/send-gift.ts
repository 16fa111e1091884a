import type { SentTo } from '../../../shared/requests/service';
import type { Gift } from '../../../shared/requests/service/loyalty';
import { save } from '../../../shell/request/save';
import { pressAgainText } from '../../../shell/request/send-change';
import { underRequestId } from '../../../shell/request/unheard-requests';

/** Gives a member points or coupons. A gift whose reply got lost isn't given twice, even from a dialog that is opened anew. */
export async function sendGift(memberId: number, gift: Gift, done: string): Promise<void> {
  const url = `/api/members/${memberId}/gifts`;
  const send = (request_id: string) => {
    const fields = { ...gift, request_id } satisfies SentTo<'POST /api/members/{id}/gifts'>;
    return save(url, { method: 'POST', fields, done, lookFirst: pressAgainText() });
  };
  await underRequestId(url, JSON.stringify(gift), send);
}
