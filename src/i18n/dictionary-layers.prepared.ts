import { preparedTexts } from './prepared-texts';
import answers from './texts/answers.tsv';
import cancelledOrders from './texts/cancelled-orders.tsv';
import cashDrawer from './texts/cash-drawer.tsv';
import checkout from './texts/checkout.tsv';
import chineseCore from './texts/chinese-core.tsv';
import chineseTopics from './texts/chinese-topics.tsv';
import customerCredit from './texts/customer-credit.tsv';
import devices from './texts/devices.tsv';
import existingBill from './texts/existing-bill.tsv';
import fiveLanguages from './texts/five-languages.tsv';
import floor from './texts/floor.tsv';
import kitchenReprint from './texts/kitchen-reprint.tsv';
import liveOrders from './texts/live-orders.tsv';
import membership from './texts/membership.tsv';
import menusAndCards from './texts/menus-and-cards.tsv';
import notBuiltYet from './texts/not-built-yet.tsv';
import orders from './texts/orders.tsv';
import payments from './texts/payments.tsv';
import printing from './texts/printing.tsv';
import promotionsAndStock from './texts/promotions-and-stock.tsv';
import qrSetup from './texts/qr-setup.tsv';
import registerCore from './texts/register-core.tsv';
import registerRefresh from './texts/register-refresh.tsv';
import savedWork from './texts/saved-work.tsv';
import selling from './texts/selling.tsv';
import services from './texts/services.tsv';
import tablet from './texts/tablet.tsv';
import ticket from './texts/ticket.tsv';

/** The general lists. In each layer, a text of a later list wins. */

/** Over the main lists of the languages. */
export const general = preparedTexts(
  ...[chineseCore, chineseTopics],
  ...[membership, qrSetup, services, registerCore, devices, existingBill, tablet],
  ...[cashDrawer],
);

/** Over everything, the wording of reports too. */
export const latest = preparedTexts(cancelledOrders, menusAndCards, promotionsAndStock, fiveLanguages, registerRefresh);

/** Under everything: these lists only add what the others lack. */
export const fillingGaps = preparedTexts(
  ...[notBuiltYet, answers, payments, floor, savedWork, printing, selling, ticket, orders],
  ...[customerCredit, kitchenReprint, checkout, liveOrders],
);
