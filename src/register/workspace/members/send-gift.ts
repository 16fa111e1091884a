import { save } from '../../../shell/request/save';
import { underName } from '../../../shell/request/unanswered';

/** Gives a member points or coupons. A gift whose reply got lost isn't given twice, even from a dialog that is opened anew. */
export async function sendGift(
  memberId: number,
  gift: { store_id: unknown; type: string },
  done: string,
): Promise<void> {
  const url = `/api/members/${memberId}/gifts`;
  const send = (request_id: string) => save(url, { method: 'POST', fields: { ...gift, request_id }, done });
  await underName(`${url}#request_id`, JSON.stringify(gift), send, { settles: true });
}
