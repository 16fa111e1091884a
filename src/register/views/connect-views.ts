/*
 * Joins the register's views to the modules that reach them indirectly: one call to `connectViews`
 * hands over the screens with their messages, a finisher for each of five kinds of unheard deed,
 * and three listeners for news. It draws nothing itself.
 */
import { finishUnheardPayment } from '../checkout/payment/unheard-payments';
import { connectNews } from '../data/news';
import { connectDeeds } from '../deeds/sent-deeds';
import { repaintCashierFloor } from '../ticket/channel/floor-actions';
import { paintUnderMenu } from '../ticket/panel/ticket-operations';
import { finishUnheardRelease } from '../workspace/bill/fire-bill';
import { followShownBill } from '../workspace/bill/follow-shown-bill';
import { finishUnheardRevision } from '../workspace/bill/line-revision';
import { finishUnheardCancellation } from '../workspace/cancellation/send-cancellation';
import { finishUnheardApproval } from '../workspace/messages/approved-lines';
import { MESSAGES, SCREENS } from './register-screens';
import { connectScreens } from './screen';

/** Lets the register's views hear of what is new, and be found by those that they draw with; and sees to unheard deeds. */
export function connectViews(): void {
  connectScreens(SCREENS, MESSAGES);
  connectDeeds({
    payment: finishUnheardPayment,
    release: finishUnheardRelease,
    revision: finishUnheardRevision,
    cancellation: finishUnheardCancellation,
    approval: finishUnheardApproval,
  });
  // `bindFloor` in the floor view calls `floorDrawn` through `news`, so `followShownBill` runs
  // there without that view importing the bill's code.
  connectNews({ ticketPriced: paintUnderMenu, floorCompleted: repaintCashierFloor, floorDrawn: followShownBill });
}
