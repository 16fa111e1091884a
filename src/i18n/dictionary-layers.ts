import { type Translated, textsIn } from '../shared/text-table';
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

type Texts = Readonly<Record<string, string>> | undefined;

/**
 * All texts of one language by their English ones. The lists lie over one another: a later one wins, but `fillGaps`
 * only adds what is missing.
 */
export function buildDictionary(language: Translated): Map<string, string> {
  const dictionary = new Map(Object.entries(publishedTexts(language) ?? {}));
  const summaryLabels = globalThis.NalvoReportSummaryLabels;
  const workspaceLabels = globalThis.NalvoWorkspaceReportLabels;
  const [inIndonesian, inChinese] = [language === 'id', language === 'zh-CN'];

  function overwrite(...lists: string[]): void {
    for (const list of lists) for (const [english, text] of textsIn(list, language)) dictionary.set(english, text);
  }
  function fillGaps(...lists: string[]): void {
    for (const list of lists)
      for (const [english, text] of textsIn(list, language))
        if (!dictionary.has(english)) dictionary.set(english, text);
  }
  function addLabels(texts: Texts | false): void {
    for (const [english, text] of Object.entries(texts || {})) dictionary.set(english, text);
  }

  addLabels(inIndonesian && summaryLabels?.id);
  overwrite(chineseCore, chineseTopics);
  overwrite(membership, qrSetup, services, registerCore, devices, existingBill, tablet);
  fillGaps(checkout, kitchenReprint, customerCredit);
  fillGaps(orders, ticket, selling, printing, savedWork, floor, payments, answers, notBuiltYet);
  overwrite(cashDrawer);
  addLabels(inChinese && summaryLabels?.['zh-CN']);
  addLabels(inIndonesian && workspaceLabels?.id);
  addLabels(inChinese && workspaceLabels?.['zh-CN']);
  overwrite(cancelledOrders, menusAndCards, promotionsAndStock, fiveLanguages, registerRefresh);
  return dictionary;
}

function publishedTexts(language: Translated): Texts {
  if (language === 'id') return globalThis.ZavPOSIndonesian;
  if (language === 'ko') return globalThis.ZavPOSKorean;
  return language === 'ja' ? globalThis.ZavPOSJapanese : undefined;
}
