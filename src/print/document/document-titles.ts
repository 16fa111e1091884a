/**
 * Holds the title of each document type in five languages. The document checks read the keys of
 * this table as the types they accept, so a new entry also opens that type for printing, subject
 * to the checks on the order's state.
 */
interface DocumentTitle {
  en: string;
  id: string;
  zh: string;
  ko: string;
  ja: string;
}

/**
 * The texts go in by position; swapped languages would still compile, as all are strings.
 */
const title = (en: string, id: string, zh: string, ko: string, ja: string): DocumentTitle => ({ en, id, zh, ko, ja });

/** Titles of the documents that the register can make by itself, by type. */
export const offlinePrintTitles: Readonly<Record<string, DocumentTitle>> = {
  checker: title('CHECKER', 'CHECKER', '核单', '체크리스트', '確認票'),
  void: title('VOID TICKET', 'TIKET PEMBATALAN', '取消单', '취소 전표', '取消伝票'),
  label: title('ITEM LABEL', 'LABEL PRODUK', '商品标签', '상품 라벨', '商品ラベル'),
  bill: title('PRE-PAYMENT BILL', 'TAGIHAN SEBELUM PEMBAYARAN', '预结账单', '결제 전 청구서', '会計前伝票'),
  receipt: title('PAID RECEIPT', 'STRUK LUNAS', '付款收据', '결제 영수증', '支払済みレシート'),
  finance: title('FINANCE COPY', 'SALINAN KEUANGAN', '财务联', '재무 사본', '会計控え'),
  kitchen: title('KITCHEN TICKET', 'TIKET DAPUR', '厨房单', '주방 전표', 'キッチン伝票'),
  delivery: title('DELIVERY TICKET', 'TIKET PENGANTARAN', '配送单', '배달 전표', '配達伝票'),
  pickup: title('PICKUP TICKET', 'TIKET PENGAMBILAN', '取餐单', '포장 전표', '受取伝票'),
};
