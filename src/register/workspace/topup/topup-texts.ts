/*
 * Turns an English wording of the top-up dialogs into the page's language. The English text itself
 * is the key, so a caller must pass it letter for letter; a text without an entry here, or a page
 * in a third language, falls through to the general translator. textOf in topup.ts binds that
 * translator and hands the result to the dialogs as say, so headings, buttons and error toasts
 * take this path.
 */
import type { Translate } from '../../../shared/screen/services';

/** This dialog's own wording, in Indonesian and Chinese: "Change" is money here. */
const TEXTS: Readonly<Record<string, readonly [indonesian: string, chinese: string]>> = {
  'Top up': ['Isi saldo', '充值'],
  'Top-up amount': ['Nominal isi saldo', '充值金额'],
  'Custom amount': ['Nominal bebas', '自定义金额'],
  'Top-up plan': ['Paket isi saldo', '充值套餐'],
  'Continue to checkout': ['Lanjut ke pembayaran', '继续结账'],
  'Top-up checkout': ['Pembayaran isi saldo', '充值结账'],
  'Current balance': ['Saldo saat ini', '当前余额'],
  'Wallet credit': ['Saldo ditambahkan', '充值到账'],
  'Balance after top-up': ['Saldo setelah isi ulang', '充值后余额'],
  'Amount due': ['Jumlah tagihan', '应付金额'],
  'Amount received': ['Uang diterima', '实收金额'],
  Change: ['Kembalian', '找零'],
  'Payment method': ['Metode pembayaran', '付款方式'],
  Reference: ['Referensi', '参考号'],
  Back: ['Kembali', '返回'],
  Cancel: ['Batal', '取消'],
  Pay: ['Bayar', '付款'],
  Close: ['Tutup', '关闭'],
  'Bonus points': ['Poin bonus', '奖励积分'],
  'Payment recorded': ['Pembayaran tercatat', '付款已记录'],
  'Top-up complete': ['Isi saldo berhasil', '充值成功'],
  'This adds stored value, not a sales order. No order tax or surcharge applies.': [
    'Ini menambah saldo, bukan pesanan penjualan. Pajak dan biaya pesanan tidak dikenakan.',
    '此操作为余额充值，不是销售订单，不收取订单税费。',
  ],
  'Only confirm after receiving payment.': ['Konfirmasi hanya setelah pembayaran diterima.', '请收到款项后再确认。'],
  'Enter a valid top-up amount.': ['Masukkan nominal isi saldo yang valid.', '请输入有效充值金额。'],
  'Choose a payment method.': ['Pilih metode pembayaran.', '请选择付款方式。'],
  'The amount received must cover the top-up.': [
    'Uang diterima harus cukup untuk isi saldo.',
    '实收金额必须足以支付充值。',
  ],
  'Non-cash payment must equal the amount due.': [
    'Pembayaran nontunai harus sama dengan tagihan.',
    '非现金付款须等于应付金额。',
  ],
  'No money payment methods are enabled. Configure payment methods in Back office.': [
    'Belum ada metode pembayaran uang yang aktif. Atur metode pembayaran di Back office.',
    '未启用资金付款方式，请在后台设置。',
  ],
  'Stored value is disabled for this card. Enable prepaid balance in Back office → Member → Member cards.': [
    'Saldo prabayar kartu ini tidak aktif. Aktifkan di Back office → Member → Kartu member.',
    '此卡未启用储值，请在后台 → 会员 → 会员卡中启用储值。',
  ],
  'This card is frozen, inactive, or unavailable at this outlet.': [
    'Kartu ini dibekukan, tidak aktif, atau tidak berlaku di outlet ini.',
    '此卡已冻结、停用或不适用于本门店。',
  ],
};

/** Says a text in the page's language. */
export function topupText(text: string, tr: Translate): string {
  // Read at each call, so a changed page language counts from the next text on; an empty attribute
  // means English, which leads to tr.
  const language = document.documentElement.lang || 'en';
  // An unknown text gives an empty list, and both wordings are then undefined.
  const [indonesian, chinese] = TEXTS[text] ?? [];
  // The start of the tag decides, so id-ID counts as id: there Change becomes Kembalian, the money
  // handed back, while on an English page it goes to tr.
  if (indonesian && language.startsWith('id')) return indonesian;
  return chinese && language.startsWith('zh') ? chinese : tr(text);
}
