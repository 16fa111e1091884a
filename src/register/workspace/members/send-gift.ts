import { save } from '../../../shell/request/save';
import { additionId, forgetAddition } from '../../../shell/request/send-change';

/** Gives a member points or coupons. A gift whose reply got lost isn't given twice, even from a dialog that is opened anew. */
export async function sendGift(
  memberId: number,
  gift: { store_id: unknown; type: string },
  done: string,
): Promise<void> {
  const url = `/api/members/${memberId}/gifts`;
  const text = url + JSON.stringify(gift);
  await save(url, { method: 'POST', fields: { ...gift, request_id: additionId(text) }, done });
  forgetAddition(text);
}
