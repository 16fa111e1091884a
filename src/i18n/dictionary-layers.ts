/*
 * Builds a map for each translated language, from English texts to their translations, by laying
 * sources over one another in a fixed order. The maps start with the published globals, or empty,
 * and the steps then write lists and report labels into these same maps. A step either replaces
 * what is there or fills gaps, so moving one changes which wording wins. The globals are read
 * during the call and have to be set before it.
 */
import { readTextTable, TRANSLATED, type Translated, textsIn } from '../shared/text-table';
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
import shifts from './texts/shifts.tsv';
import tablet from './texts/tablet.tsv';
import ticket from './texts/ticket.tsv';

/** Texts by their English ones, for each language. */
export type Dictionaries = Record<Translated, Map<string, string>>;

/** Lays the lists over one another: a later list wins, but `fillGaps` only adds what is missing. */
export function buildDictionaries(): Dictionaries {
  const dictionaries: Dictionaries = {
    id: published(globalThis.ZavPOSIndonesian),
    'zh-CN': new Map(),
    ko: published(globalThis.ZavPOSKorean),
    ja: published(globalThis.ZavPOSJapanese),
  };
  const summaryLabels = globalThis.NalvoReportSummaryLabels;
  const workspaceLabels = globalThis.NalvoWorkspaceReportLabels;
  const overwrite = (...lists: string[]) => addLists(dictionaries, lists, true);
  const fillGaps = (...lists: string[]) => addLists(dictionaries, lists, false);

  // Laid down before the lists, so an Indonesian text in any overwriting list replaces the label
  // for the same English.
  addTexts(dictionaries.id, summaryLabels?.id);
  overwrite(chineseCore, chineseTopics);
  overwrite(membership, qrSetup, services, registerCore, devices, existingBill, tablet);
  // Among lists that fill gaps the first one wins: a text that both `checkout` and `orders` bring,
  // and nothing before them, is taken from `checkout`.
  fillGaps(checkout, kitchenReprint, customerCredit);
  fillGaps(orders, ticket, selling, printing, savedWork, floor, payments, shifts, answers, notBuiltYet);
  overwrite(cashDrawer);
  // The Chinese labels come after the general lists and so win over them, unlike the Indonesian
  // summary labels above.
  addTexts(dictionaries['zh-CN'], summaryLabels?.['zh-CN']);
  addTexts(dictionaries.id, workspaceLabels?.id);
  addTexts(dictionaries['zh-CN'], workspaceLabels?.['zh-CN']);
  // These come last, so their wording also beats the report labels.
  overwrite(cancelledOrders, menusAndCards, promotionsAndStock, fiveLanguages, registerRefresh);
  return dictionaries;
}

type Texts = Readonly<Record<string, string>> | undefined;

/**
 * Copies the texts into a new map, so later steps never write to the published object; a global
 * that isn't set gives an empty map.
 */
function published(texts: Texts): Map<string, string> {
  return new Map(Object.entries(texts ?? {}));
}

function addTexts(dictionary: Map<string, string>, texts: Texts): void {
  for (const [english, text] of Object.entries(texts ?? {})) dictionary.set(english, text);
}

/**
 * With `replace`, the last list that has a text decides; without it, whatever came first stays.
 */
function addLists(dictionaries: Dictionaries, lists: string[], replace: boolean): void {
  for (const table of lists.map(readTextTable)) {
    for (const language of TRANSLATED) {
      const dictionary = dictionaries[language];
      for (const [english, text] of textsIn(table, language))
        if (replace || !dictionary.has(english)) dictionary.set(english, text);
    }
  }
}
