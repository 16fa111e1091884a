import type { Order } from '../shared/records';
import { isRefusal } from '../shared/requests/refusal';
import { UNREACHABLE } from '../shell/request/request-transport';
import { lookUpBill } from '../shell/request/send-change';

/**
 * For decisions that the service takes once only. When an answer got lost, `find` tells from the record whether the decision
 * was made, and the dialog goes on as after a success; as long as that can't be told either, nothing is sent again.
 */
export function decideOnce<Result>(
  find: () => Promise<Result | undefined>,
): (send: () => Promise<Result>) => Promise<Result> {
  let inDoubt = false;
  const findMade = async () => {
    const made = await find();
    inDoubt = false;
    return made;
  };
  return async send => {
    const before = inDoubt && (await findMade());
    if (before) return before;
    try {
      return await send();
    } catch (failure) {
      inDoubt = !isRefusal(failure);
      const made = inDoubt && (await findMade().catch(() => undefined));
      if (made) return made;
      throw failure;
    }
  };
}

/** The order as the service has it now; fails when that can't be told. */
export async function readAgain(id: number): Promise<Order> {
  const order = await lookUpBill(id);
  if (!order) throw new TypeError(UNREACHABLE);
  return order;
}
