import { id } from './indonesian.prepared';
import { ja, ko } from './korean-japanese.prepared';
import { textTable } from './prepared-texts';
import cancelledOrders from './texts/cancelled-orders.tsv';
import cashDrawer from './texts/cash-drawer.tsv';
import chineseCore from './texts/chinese-core.tsv';
import chineseTopics from './texts/chinese-topics.tsv';
import devices from './texts/devices.tsv';
import existingBill from './texts/existing-bill.tsv';
import fiveLanguages from './texts/five-languages.tsv';
import membership from './texts/membership.tsv';
import menusAndCards from './texts/menus-and-cards.tsv';
import pages from './texts/pages/all.tsv';
import promotionsAndStock from './texts/promotions-and-stock.tsv';
import qrSetup from './texts/qr-setup.tsv';
import registerCore from './texts/register-core.tsv';
import registerRefresh from './texts/register-refresh.tsv';
import services from './texts/services.tsv';
import tablet from './texts/tablet.tsv';

/** The general lists. In each layer, a text of a later list wins. */

/** Over the main lists of the languages. */
export const general = textTable([
  ...[chineseCore, chineseTopics],
  ...[membership, qrSetup, services, registerCore, devices, existingBill, tablet],
  ...[cashDrawer],
]);

/** Over everything, the wording of reports too. */
export const latest = textTable([cancelledOrders, menusAndCards, promotionsAndStock, fiveLanguages, registerRefresh]);

/** Under everything: the lists of single pages only add what the others lack. */
export const fillingGaps = textTable(pages.split('\f'), { id, ko, ja });
