/*
 * Holds wording for the time in which a payment's outcome isn't known yet. The records carry one
 * text per language, and the pending-payment dialog passes its title, advice and button label
 * through `languageText` at the moment it shows them.
 */
import type { Texts } from '../../../shell/texts/language';

export const PENDING_TITLE: Texts = {
  en: 'Payment confirmation pending',
  id: 'Konfirmasi pembayaran tertunda',
  'zh-CN': '付款待确认',
};
export const PENDING_ADVICE: Texts = {
  en: 'Check this bill’s payment history before collecting any more money.',
  id: 'Periksa riwayat pembayaran tagihan ini sebelum menerima uang lagi.',
  'zh-CN': '请先检查此账单的付款记录，再收取款项。',
};
export const CHECK_STATUS: Texts = {
  en: 'Check payment status',
  id: 'Periksa status pembayaran',
  'zh-CN': '检查付款状态',
};
export const CHECKING_STATUS: Texts = {
  en: 'Checking payment status…',
  id: 'Memeriksa status pembayaran…',
  'zh-CN': '正在检查付款状态…',
};
/** On a narrow key, the long word breaks where it may. */
export const CONFIRMING: Texts = { en: 'Confirming…', id: 'Mengon\u00adfirmasi…', 'zh-CN': '正在确认…' };
export const CHECKING: Texts = { en: 'Checking…', id: 'Memeriksa…', 'zh-CN': '正在检查…' };
export const PAID_AT_SERVICE: Texts = {
  en: 'The server shows this bill as paid. You can view its receipt in Orders.',
  id: 'Tagihan ini tercatat lunas di server. Lihat struknya di Pesanan.',
  'zh-CN': '服务器显示此账单已付清。您可以在订单中查看收据。',
};

/**
 * A plain English string where the others are records by language, so it doesn't fit where a
 * `Texts` is expected.
 */
export const NOBODY_KNOWS =
  'Nobody can tell yet whether this payment arrived. Take no more money for it: as soon as the connection is back, you hear what became of it.';
