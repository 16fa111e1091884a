/*
 * Holds the fixed wording of printed documents in five languages. Each text is written as a row of
 * five translations, and `byLanguage` turns these rows into a table that is read by language first
 * and by key second. Five of the tables are joined in `TERM_TABLES`, and their keys together make
 * up the type `Term`. The others stay on their own, and some of them reuse a general key with
 * different wording. The tables are built once, when the module loads, and the order of
 * `BASE_LANGUAGES` decides which column becomes which language.
 */
import type { PrintLanguage } from '../../shared/records';

/** The language of one printed copy: one of the five, or several side by side. */
export type CopyLanguage = Exclude<PrintLanguage, 'profile'>;
/**
 * Only these have a column in the tables. "bilingual" and "multilingual" are valid for a copy, but
 * neither is a key of a table, so a copy in one of them has to be resolved to base languages
 * before a text is looked up.
 */
export type BaseLanguage = Exclude<CopyLanguage, 'bilingual' | 'multilingual'>;

/**
 * The position here is the column in each row of translations, so both orders must change
 * together. Swapping two codes would still compile and would print one language's texts under the
 * other. `satisfies` refuses a code outside the union but doesn't notice one that is left out; its
 * texts would then be missing from every table.
 */
export const BASE_LANGUAGES = ['id', 'en', 'zh-CN', 'ko', 'ja'] as const satisfies BaseLanguage[];

/** A text in each of them, in that order. */
type Translations = readonly [id: string, en: string, zh: string, ko: string, ja: string];
/**
 * Language is the outer key, so a caller can pick one language and keep the record of all its
 * texts. With the default `Key`, any string is accepted as a key; a table made by `byLanguage`
 * keeps its exact keys, and a misspelt one fails to compile.
 */
export type TextTable<Key extends string = string> = Readonly<Record<BaseLanguage, Readonly<Record<Key, string>>>>;

/**
 * Turns rows by key into columns by language. The row `tax: ['Pajak', 'Tax', '税费', '세금', '税']`
 * ends up as `id.tax` = 'Pajak', `en.tax` = 'Tax', `'zh-CN'.tax` = '税费' and so on. The tuple type
 * makes the compiler refuse a row with fewer or more than five texts.
 */
function byLanguage<Key extends string>(rows: Record<Key, Translations>): TextTable<Key> {
  // One pass over all rows for each language: "ko" has index 3, so its record takes `texts[3]` of
  // each row under the same key.
  const columns = BASE_LANGUAGES.map((language, column) => [
    language,
    Object.fromEntries(Object.entries<Translations>(rows).map(([key, texts]) => [key, texts[column]])),
  ]);
  // `Object.fromEntries` gives `any` for these plain arrays, so the compiler doesn't compare the
  // result with the return type. Whoever changes the nesting above must check it by hand.
  return Object.fromEntries(columns);
}

/** The general terms. Some are keys of the order itself: its channel, its payment state, its payment methods. */
export const TEXT = byLanguage({
  receipt: ['STRUK LUNAS', 'Paid receipt', '付款收据', '결제 영수증', '支払済みレシート'],
  bill: ['TAGIHAN SEBELUM PEMBAYARAN', 'Pre-payment bill', '预结账单', '결제 전 청구서', '会計前伝票'],
  finance: ['SALINAN KEUANGAN', 'Finance copy', '财务联', '재무 사본', '会計控え'],
  kitchen: ['TIKET DAPUR', 'Kitchen ticket', '厨房单', '주방 전표', 'キッチン伝票'],
  change: ['PERUBAHAN DAPUR', 'Kitchen change', '厨房改单', '주방 변경', 'キッチン変更'],
  delivery: ['TIKET PENGANTARAN', 'Delivery ticket', '配送单', '배달 전표', '配達伝票'],
  pickup: ['TIKET PENGAMBILAN', 'Pickup ticket', '取餐单', '포장 전표', '受取伝票'],
  void: ['TIKET PEMBATALAN', 'Void ticket', '取消单', '취소 전표', '取消伝票'],

  order: ['Pesanan', 'Order', '订单', '주문', '注文'],
  ordered: ['Dipesan', 'Ordered', '下单时间', '주문 시간', '注文日時'],
  printed: ['Dicetak', 'Printed', '打印时间', '인쇄 시간', '印刷日時'],
  language: ['Bahasa', 'Language', '语言', '언어', '言語'],
  channel: ['Jenis pesanan', 'Order type', '订单类型', '주문 유형', '注文タイプ'],
  table: ['Meja', 'Table', '桌台', '테이블', 'テーブル'],
  guests: ['Tamu', 'Guests', '人数', '인원', '人数'],
  cashier: ['Kasir', 'Cashier', '收银员', '계산원', 'レジ担当'],
  customer: ['Pelanggan', 'Customer', '顾客', '고객', 'お客様'],

  subtotal: ['Subtotal', 'Subtotal', '小计', '소계', '小計'],
  discount: ['Diskon', 'Discount', '折扣', '할인', '割引'],
  tax: ['Pajak', 'Tax', '税费', '세금', '税'],
  fees: ['Biaya lain', 'Other fees', '其他费用', '기타 요금', 'その他料金'],
  tip: ['Tip', 'Tip', '小费', '팁', 'チップ'],
  total: ['Total', 'Total', '合计', '합계', '合計'],
  paid: ['Dibayar', 'Paid', '已付款', '결제 완료', '支払済み'],
  due: ['Sisa tagihan', 'Amount due', '待付金额', '미결제 금액', '未払い額'],
  payment: ['Pembayaran', 'Payment', '付款', '결제', '支払い'],
  paymentStatus: ['Status pembayaran', 'Payment status', '付款状态', '결제 상태', '支払い状況'],
  note: ['Instruksi', 'Instructions', '备注', '요청 사항', '備考'],

  unpaid: ['Belum dibayar', 'Unpaid', '未付款', '미결제', '未払い'],
  partially_paid: ['Dibayar sebagian', 'Partially paid', '部分付款', '부분 결제', '一部支払い'],

  dine_in: ['Makan di tempat', 'Dine in', '堂食', '매장 식사', '店内飲食'],
  takeaway: ['Bawa pulang', 'TAKEAWAY', '外带', '포장', '持ち帰り'],
  pickupChannel: ['Ambil sendiri', 'Pickup', '自取', '픽업', '店頭受取'],
  deliveryChannel: ['Pengantaran', 'Delivery', '配送', '배달', '配達'],

  cash: ['Tunai', 'Cash', '现金', '현금', '現金'],
  qris: ['QRIS', 'QRIS', 'QRIS', 'QRIS', 'QRIS'],
  card: ['Kartu', 'Card', '银行卡', '카드', 'カード'],
  member_card: ['Saldo kartu member', 'Member card wallet', '会员卡余额', '회원 카드 잔액', '会員カード残高'],
  transfer: ['Transfer', 'Transfer', '转账', '계좌 이체', '振込'],
  points: ['Poin', 'Points', '积分', '포인트', 'ポイント'],
  other: ['Lainnya', 'Other', '其他', '기타', 'その他'],

  noInstructions: [
    'Tidak ada instruksi khusus.',
    'No special instructions recorded.',
    '无特殊要求。',
    '특별 요청 사항이 없습니다.',
    '特別な指示はありません。',
  ],
  add: ['TAMBAH', 'ADD', '增加', '추가', '追加'],
  remove: ['HAPUS', 'REMOVE', '减少', '빼기', '削除'],
  newQuantity: ['Jumlah baru', 'New quantity', '新数量', '변경 수량', '変更後の数量'],
});

/**
 * Not exported: other modules reach these through `TERM_TABLES`. `cashChange` labels money handed
 * back, `cashChangeTip` the change that the guest left as a tip.
 */
const CASH_TEXT = byLanguage({
  cashReceived: ['Uang tunai diterima', 'Cash received', '收到现金', '받은 현금', 'お預かり現金'],
  cashChange: ['Kembalian', 'Cash change', '找零', '거스름돈', 'お釣り'],
  cashChangeTip: [
    'Kembalian sebagai tip',
    'Change kept as tip',
    '找零作为小费',
    '팁으로 남긴 거스름돈',
    'お釣りをチップに充当',
  ],
});

/**
 * Whole sentences that tell a copy apart from a closing receipt. They are exported and also part
 * of `TERMS`, so they can be read directly or as a `Term`.
 */
export const COPY_TEXT = byLanguage({
  notCloseBill: [
    'Ini bukan struk pelunasan',
    'This is not a close bill print',
    '此单非结账收据',
    '이 전표는 결제 완료 영수증이 아닙니다',
    'これは会計完了後のレシートではありません',
  ],
  financeAfterPayment: [
    'Ini adalah salinan keuangan setelah pembayaran',
    'This is Finance Copy after payment',
    '这是付款后的财务联',
    '결제 후 재무 사본입니다',
    'これは支払い後の会計控えです',
  ],
});

/**
 * Labels only; the values come from elsewhere. A key added here becomes a `Term` without further
 * work, since the table is listed in `TERMS`.
 */
const MEMBER_TEXT = byLanguage({
  memberName: ['Nama anggota', 'Member name', '会员姓名', '회원 이름', '会員名'],
  memberNumber: ['Nomor anggota', 'Member number', '会员编号', '회원 번호', '会員番号'],
});

/**
 * `paidAt` and the general `paid` both read 'Paid' in English, but the other languages tell them
 * apart: Chinese has '付款时间' for the time and '已付款' for the amount. Using one for the other would
 * look right only in English.
 */
const EXTRA_TEXT = byLanguage({
  rounding: ['Pembulatan', 'Rounding', '取整', '반올림', '端数処理'],
  writeOff: ['Digratiskan', 'Write off', '免单', '탕감', '免除'],
  cancellationReason: ['Alasan pembatalan', 'Cancellation reason', '取消原因', '취소 사유', '取消理由'],
  paidAt: ['Dibayar pada', 'Paid', '付款时间', '결제 시간', '支払日時'],
  copies: ['Jumlah salinan', 'Print copies', '打印份数', '인쇄 매수', '印刷部数'],
  orderStatus: ['Status pesanan', 'Order status', '订单状态', '주문 상태', '注文状況'],
  category: ['Kategori', 'Category', '分类', '카테고리', 'カテゴリ'],
  subcategory: ['Subkategori', 'Subcategory', '子分类', '하위 카테고리', 'サブカテゴリー'],
  connect: [
    'Pindai untuk terhubung dengan kami',
    'Scan to connect with us',
    '扫码与我们联系',
    '스캔하여 연결하기',
    'スキャンしてつながる',
  ],
});

/** What an order's status means; in English it is printed as it is stored. */
export const STATUS_TEXT = byLanguage({
  open: ['Terbuka', 'open', '未结', '진행 중', '未会計'],
  confirmed: ['Dikonfirmasi', 'confirmed', '已确认', '확인됨', '確認済み'],
  preparing: ['Disiapkan', 'preparing', '制作中', '준비 중', '調理中'],
  ready: ['Siap', 'ready', '已就绪', '준비 완료', '準備完了'],
  partially_paid: ['Dibayar sebagian', 'partially_paid', '部分付款', '부분 결제', '一部支払い'],
  paid: ['Lunas', 'paid', '已付款', '결제 완료', '支払済み'],
  completed: ['Selesai', 'completed', '已完成', '완료', '完了'],
  cancelled: ['Dibatalkan', 'cancelled', '已取消', '취소됨', '取消済み'],
});

/** The payment methods that every outlet starts with, by their names. */
export const METHOD_TEXT = byLanguage({
  Cash: ['Tunai', 'Cash', '现金', '현금', '現金'],
  'Debit Card': ['Kartu Debit', 'Debit Card', '借记卡', '직불 카드', 'デビットカード'],
  'Credit Card': ['Kartu Kredit', 'Credit Card', '信用卡', '신용 카드', 'クレジットカード'],
  'Member Card': ['Kartu Anggota', 'Member Card', '会员卡', '회원 카드', '会員カード'],
  Points: ['Poin', 'Points', '积分', '포인트', 'ポイント'],
  'Bank Transfer': ['Transfer Bank', 'Bank Transfer', '银行转账', '계좌 이체', '銀行振込'],
  'On Account': ['Piutang', 'On Account', '挂账', '외상', '掛け売り'],
  Complimentary: ['Gratis', 'Complimentary', '免单', '무료 제공', '無料提供'],
});

/** What the program itself puts on a bill; other charges are called what the merchant calls them. */
export const CHARGE_TEXT = byLanguage({
  'Manual tip': ['Tip', 'Manual tip', '小费', '팁', 'チップ'],
  'Cash change tip': ['Tip dari kembalian', 'Cash change tip', '找零小费', '거스름돈 팁', 'お釣りのチップ'],
  'Manual additional fee': ['Biaya tambahan', 'Manual additional fee', '附加费', '추가 요금', '追加料金'],
  'Delivery fee': ['Ongkos kirim', 'Delivery fee', '配送费', '배달비', '配達料'],
  'Table surcharge': ['Biaya tambahan meja', 'Table surcharge', '餐桌附加费', '테이블 추가 요금', 'テーブル追加料金'],
});

/**
 * No key occurs in two of these five tables, so the order doesn't change a result now; a key added
 * twice would be found in the earlier table. `STATUS_TEXT` must stay out: its `paid` is 'Lunas' in
 * Indonesian where `TEXT` has 'Dibayar'. The list is kept apart from `TERM_TABLES` because that
 * one's type widens the keys to any string, which would make `Term` a plain `string`.
 */
const TERMS = [TEXT, CASH_TEXT, COPY_TEXT, MEMBER_TEXT, EXTRA_TEXT] as const;

/** Where a term is looked up, in this order. */
export const TERM_TABLES: readonly TextTable[] = TERMS;

/**
 * Applied to a union of tables, this conditional type works on each table in turn and joins the
 * results, so `Term` covers the keys of all five.
 */
type KeyOf<Table> = Table extends TextTable<infer Key> ? Key : never;
/** A general term that documents print by its key. */
export type Term = KeyOf<(typeof TERMS)[number]>;

/**
 * Read directly, not as a `Term`. The short keys `title` and `reason` only make sense within this
 * table, and `title` is also a key of `CHECKER_TEXT` with another text.
 */
export const CANCELLATION_TEXT = byLanguage({
  title: ['PESANAN DIBATALKAN', 'ORDER CANCELLED', '订单已取消', '주문 취소', '注文取消'],
  item: ['DIBATALKAN', 'CANCELLED', '已取消', '취소됨', '取消済み'],
  reason: ['Alasan pembatalan', 'Cancellation reason', '取消原因', '취소 사유', '取消理由'],
  stop: ['JANGAN DIPROSES', 'DO NOT PREPARE', '请勿制作', '조리하지 마세요', '調理しないでください'],
});

/**
 * `order`, `table` and `guests` are keys of `TEXT` too, but here they have shorter forms such as
 * 'Ord#' and 'TBL' in Indonesian and English. Merging this table into `TERMS` would make one
 * wording hide the other.
 */
export const CHECKER_TEXT = byLanguage({
  title: ['CHECKER BILL', 'CHECKER BILL', '核单', '체크리스트', '確認票'],
  order: ['Ord#', 'Ord#', '单号', '주문 번호', '注文番号'],
  table: ['TBL', 'TBL', '桌台', '테이블', 'テーブル'],
  guests: ['Pax', 'Pax', '人数', '인원', '人数'],
  pickup: ['Bawa pulang', 'Takeout', '外带', '포장', 'テイクアウト'],
});

/**
 * Marks on a single item. `takeaway` is 'BUNGKUS' here and 'Bawa pulang' as the order's channel,
 * and `note` is 'Catatan' where the order's own is 'Instruksi', so the table a caller picks
 * changes what is printed.
 */
export const LINE_TEXT = byLanguage({
  takeaway: ['BUNGKUS', 'TAKEAWAY', '外带', '포장', '持ち帰り'],
  gift: ['GRATIS', 'FREE', '免费', '무료', '無料'],
  hold: ['Memo dari kasir: Tahan', 'Cashier memo: Hold', '收银员备注：暂缓', '계산원 메모: 보류', 'レジ担当メモ：保留'],
  note: ['Catatan', 'Note', '备注', '메모', 'メモ'],
});

/**
 * Each state has a title and a notice that belong together: the pending pair says that nothing may
 * be prepared yet, the approved pair that the copy is no receipt. `total` calls the sum an
 * estimate, unlike the plain 'Total' of the general terms.
 */
export const QR_REQUEST_TEXT = byLanguage({
  pendingTitle: ['MENUNGGU PERSETUJUAN', 'AWAITING APPROVAL', '等待批准', '승인 대기', '承認待ち'],
  pendingNotice: [
    'Belum menjadi pesanan. Jangan diproses sebelum disetujui.',
    'Not a placed order. Do not prepare before approval.',
    '尚未下单，批准前请勿制作。',
    '아직 접수되지 않은 주문입니다. 승인 전에 조리하지 마세요.',
    '未確定の注文です。承認前に調理しないでください。',
  ],
  approvedTitle: ['PESANAN QR DISETUJUI', 'APPROVED QR ORDER', '扫码订单已批准', '승인된 QR 주문', '承認済みQR注文'],
  approvedNotice: [
    'Salinan untuk kasir. Bukan struk pembayaran.',
    'Cashier request copy. Not a payment receipt.',
    '收银请求副本，并非付款收据。',
    '계산원용 주문 사본입니다. 결제 영수증이 아닙니다.',
    'レジ用注文控えです。支払済みレシートではありません。',
  ],
  total: ['Perkiraan total', 'Estimated total', '预估总额', '예상 합계', '見積合計'],
});

/**
 * Outside `TERMS`, so `includedTax` and `waiter` are no `Term` and have to be read from this
 * table.
 */
export const OTHER_TEXT = byLanguage({
  includedTax: [
    'Pajak sudah termasuk',
    'Tax included in prices',
    '价格已含税',
    '가격에 포함된 세금',
    '価格に含まれる税',
  ],
  waiter: ['Pramusaji', 'Waiter', '服务员', '담당 직원', '接客担当'],
});

/** What a kitchen ticket says about the language it is in. */
export const LANGUAGE_NAMES: Readonly<Record<CopyLanguage, string>> = {
  id: 'Indonesia',
  en: 'English',
  'zh-CN': '中文',
  ko: '한국어',
  ja: '日本語',
  bilingual: 'English / 中文',
  multilingual: 'Indonesia / English / 中文 / 한국어 / 日本語',
};
