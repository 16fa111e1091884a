/*
 * Turns an order's data and the build options into one printable document. buildDocument wraps
 * both in a PrintCopy, refuses unpaid receipts and finance copies, and fills a base document with
 * the shared fields. It then spreads one composer's result over that base, so the composer's
 * values win. QR requests, kitchen tickets and checkers have their own composer; other types go to
 * composeGeneral and gain a closing text as footer.
 */
import { normalizeFontScale } from '../../shared/printing/font-scale';
import { isPaidOrder } from '../../shared/printing/paid-order';
import { paperFooterMm } from '../../shared/printing/paper-footer';
import { CodedError } from '../../shared/requests/coded-error';
import { composeChecker } from './compose-checker';
import { composeGeneral } from './compose-general';
import { composeKitchen, revisionOf } from './compose-kitchen';
import { composeQrRequest } from './compose-qr-request';
import { alignmentOf, logoFor, outletFor, printedLogo } from './outlet-block';
import { type BuildOptions, PrintCopy } from './print-copy';
import { languageList, sideBySide } from './print-language';
import { PAPER_WIDTH_DOTS, type PrintDocument } from './print-model';
import { type BaseLanguage, TEXT } from './print-texts';
import type { ReceiptData } from './receipt-data';

/** Composes one document of an order in one language. It never changes the data. */
export function buildDocument(data: ReceiptData, options: BuildOptions = {}): PrintDocument {
  const copy = new PrintCopy(data, options);
  const { type, layout } = copy;
  // Bills and tickets still print for an unpaid order, since the check covers just these two
  // types. It comes before any composing, so a refusal leaves no partial document.
  if ((type === 'receipt' || type === 'finance') && !isPaidOrder(data.order))
    throw new CodedError('PAYMENT_REQUIRED', 'Complete payment before printing this copy.');

  const outlet = outletFor(copy);
  const logo = logoFor(copy);
  // A missing, empty or zero width becomes '80'. The string is the key into PAPER_WIDTH_DOTS; an
  // unlisted width keeps its own paperWidth but gets 576 dots.
  const paperWidth = String(layout.paper_width || '80');
  const document: PrintDocument = {
    version: 1,
    type,
    paperWidth,
    width: PAPER_WIDTH_DOTS[paperWidth] ?? 576,
    fontSize: layout.font_size ?? 'normal',
    fontScale: normalizeFontScale(copy.flags.font_scale),
    footerMarginMm: paperFooterMm(data.profile?.print_rules),
    language: copy.language,
    logo: printedLogo(copy, logo, `${outlet.name} logo`),
    headerAlignment: alignmentOf(layout.header_alignment),
    header: [],
    title: documentTitle(copy),
    sections: [],
    outlet,
    createdAt: copy.printTime,
  };

  if (type === 'qr-request') return { ...document, ...composeQrRequest(copy, outlet) };
  // The title set above stands unless composeKitchen returns one, which it does for a
  // cancellation.
  if (type === 'kitchen') return { ...document, ...composeKitchen(copy, outlet, !!logo) };
  // The logo comes after both spreads, so it replaces the one in the base document.
  if (type === 'checker') return { ...document, ...composeChecker(copy), logo: checkerLogo(copy) };
  return { ...document, ...composeGeneral(copy, outlet), footer: closingText(copy, document.title) };
}

/**
 * These short names serve twice: as keys of the configured titles and as endings of the
 * footer_text_ settings, so 'zh-CN' reads footer_text_zh.
 */
const TITLE_FIELDS: Record<BaseLanguage, 'id' | 'en' | 'zh' | 'ko' | 'ja'> = {
  id: 'id',
  en: 'en',
  'zh-CN': 'zh',
  ko: 'ko',
  ja: 'ja',
};
/**
 * Guards the cast in documentTitle: a type outside this list, such as 'checker', is not looked up
 * in TEXT.
 */
const BUILT_IN_TITLES = ['receipt', 'bill', 'finance', 'kitchen', 'delivery', 'pickup', 'void'];

function documentTitle(copy: PrintCopy): string {
  const { type, data, language } = copy;
  if (revisionOf(copy)?.type === 'change') return copy.term('change').toUpperCase();
  const { document } = data;
  const titles = languageList(language).map(single => {
    const builtIn = BUILT_IN_TITLES.includes(type) ? TEXT[single][type as keyof (typeof TEXT)['en']] : '';
    // The configured title wins, then the built-in one, then the configured English one. A checker
    // with none of these prints CHECKER.
    return document[TITLE_FIELDS[single]] || builtIn || document.en || type.toUpperCase();
  });
  return sideBySide(titles);
}

/** A checker ticket whose template wants a logo takes whichever the business has. */
function checkerLogo(copy: PrintCopy): PrintDocument['logo'] {
  if (!copy.flags.logo) return null;
  const { logos } = copy.data;
  return printedLogo(copy, logoFor(copy) ?? logos?.store ?? logos?.company, 'Logo');
}

/** Guests get the outlet's thanks; other documents close with what they are. */
function closingText({ flags, type, isFinancial, layout, language }: PrintCopy, title: string): string {
  // The footer is dropped on an explicit false; an unset flag keeps it.
  if (flags.footer === false || type === 'bill') return '';
  if (!isFinancial) return title;
  const texts = languageList(language).map(
    single => layout[`footer_text_${TITLE_FIELDS[single]}`] || layout.footer_text,
  );
  return sideBySide(texts);
}
