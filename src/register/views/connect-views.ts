import { connectNews } from '../data/news';
import { repaintCashierFloor } from '../ticket/channel/floor-actions';
import { paintUnderMenu } from '../ticket/panel/ticket-operations';
import { followShownBill } from '../workspace/bill/follow-shown-bill';
import { MESSAGES, SCREENS } from './register-screens';
import { connectScreens } from './screen';

/** Lets the register's views hear of what is new, and be found by those that they draw with. */
export function connectViews(): void {
  connectScreens(SCREENS, MESSAGES);
  connectNews({ ticketPriced: paintUnderMenu, floorCompleted: repaintCashierFloor, floorDrawn: followShownBill });
}
