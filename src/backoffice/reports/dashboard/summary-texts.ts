/*
 * Holds the words of the dashboard summary in English, Indonesian and Chinese, and picks a
 * language's table. `keys` sets the order of the figures, and each table's `labels` and
 * `definitions` follow it by position, while the short definitions and examples are looked up by
 * key. Callers go through `copyFor`, as the period form and the ring chart do. The texts name each
 * other's figures, so a label can't be reworded alone.
 */
import { ownTable } from '../../../shared/texts/own-words';

/** The figures of the summary, in the order in which they are shown. */
export const keys = [
  'sales',
  'order_count',
  'cancelled_count',
  'receipts',
  'excluded_receipts',
  'new_members',
  'cost_of_sales',
  'profit_loss_cost',
] as const;

/**
 * Derived from `keys`, so a figure added there is at once a valid key for the short definitions
 * and examples. The lists that go by position have to be extended by hand.
 */
export type MetricKey = (typeof keys)[number];

/**
 * One text for each of the `keys`, matched by index: `excluded_receipts` is `keys[4]`, so its name
 * is `labels[4]` and its explanation `definitions[4]`. The type makes the compiler refuse seven or
 * nine texts, but it can't see two that are swapped. Whoever moves a key must move both texts in
 * every language.
 */
type Eight = readonly [string, string, string, string, string, string, string, string];

/**
 * All that one language needs. Every field is required, so a new field doesn't compile until each
 * language has it. Only the two `Partial` records may leave figures out, and whoever reads them
 * must expect undefined.
 */
export interface SummaryCopy {
  /**
   * With `to`, the label of an input in the period form.
   */
  from: string;
  to: string;
  apply: string;
  today: string;
  outlet: string;
  /**
   * Stands before the name of the time zone in the period form, since the times there are on the
   * outlet's clock.
   */
  zone: string;
  business: string;
  types: string;
  /**
   * The ring chart uses it twice: as the only line of an empty legend and as what is read out for
   * the empty ring.
   */
  none: string;
  definition: string;
  /**
   * Names the debt that the definition of `excluded_receipts` sets apart from that figure: it
   * covers every period, not only the one on show.
   */
  debt: string;
  /** By the figures' order. */
  labels: Eight;
  /** What the service counts. */
  definitions: Eight;
  /** Shown below the figure itself. */
  shortDefinitions: Partial<Record<MetricKey, string>>;
  /**
   * Worked sums for the figures that are easily confused. The one for `excluded_receipts` goes on
   * from the one for `receipts`, so their amounts must change together.
   */
  examples: Partial<Record<MetricKey, string>>;
  /**
   * Tells the two amounts apart in brief: a bill settled with points counts in Sales but not in
   * Receipts.
   */
  salesNote: string;
  /**
   * Quotes the label of `excluded_receipts`, so it has to follow when that label changes.
   */
  debtNote: string;
}

/**
 * Also the table for languages that have none, so its texts may reach readers of any language. `as
 * const` keeps the length of each spread list, which lets the compiler add four and four up to the
 * eight that `labels` must have; as plain string arrays they would have no known length.
 */
const en: SummaryCopy = {
  from: 'From',
  to: 'To',
  apply: 'Apply',
  today: 'Today',
  outlet: 'Outlet',
  zone: 'Outlet time zone',
  business: 'Business',
  types: 'Sales Type Report',
  none: 'No activity in this period',
  definition: 'Definition',
  debt: 'Outstanding debt now',
  labels: [
    ...(['Sales', 'Orders', 'Cancelled Orders', 'Receipts'] as const),
    ...(['Excluded Receipts', 'New Members', 'Cost of Sales', 'Profit/Loss Cost'] as const),
  ],
  definitions: [
    'The final value of the bills completed in this period, after discounts and with tax, fees and tips, less the refunds and payment reversals recorded in it. A refund of an older bill counts on the day of the refund, so Sales can fall below zero. This is not profit.',
    'Paid or completed bills that were closed in this period. A bill counts once, whatever its items or split payments. Open bills do not count.',
    'Bills cancelled in this period. They are left out of Sales; their refunds show in Receipts.',
    'Payments of bills received in this period, less refunds. Payments from a member’s wallet count unless their method is excluded, and so do repayments of credit accounts. Points, charges to a credit account and methods marked as excluded from receipts are left out. Top-ups and bookkeeping income are listed elsewhere. This is an amount of money, not a number of printed receipts.',
    'The part of the bills that was settled without counting as a receipt: redeemed points, charges to a credit account and excluded methods, less their reversals. Not all of it is debt. The outstanding debt beside it is what members and other customers still owe after all repayments, from every period.',
    'Members created in this period whose registered outlet is this one. Returning members do not count.',
    'The item and recipe cost recorded for the paid or completed bills closed in this period, as it was saved at the sale. Without tax, fees and operating expenses.',
    'The recorded cost of stock waste, adjustments and stocktakes in this period. Above zero stock was lost, below zero it was gained. Normal use by sales, purchases and transfers are left out, and movements without a recorded cost count as zero. This is neither gross profit nor the profit and loss report.',
  ],
  shortDefinitions: {
    sales: 'Completed bills with tax, fees and tips, less refunds; also those paid with points or on account.',
    receipts:
      'Payments received less refunds, with debt repayments; without points, charges on account and excluded methods.',
  },
  examples: {
    sales: 'A sale of Rp100,000 less a refund of Rp20,000 gives Rp80,000 of Sales.',
    receipts: 'Rp80,000 in cash and Rp20,000 in points give Rp80,000 of Receipts.',
    excluded_receipts: 'In that example the Rp20,000 of points are excluded, and yet the customer owes nothing.',
  },
  salesNote: 'Sales include tax and fees less refunds. Receipts are payments received less refunds.',
  debtNote: 'It is owed across all periods and is not added to Excluded Receipts again.',
};

/**
 * The labels are spread from lists of four, two and two, which again make eight in the order of
 * `keys`. Amounts in the examples have a dot between thousands, as Indonesian writes them:
 * Rp100.000 is the Rp100,000 of the English text.
 */
const id: SummaryCopy = {
  from: 'Dari',
  to: 'Sampai',
  apply: 'Terapkan',
  today: 'Hari ini',
  outlet: 'Outlet',
  zone: 'Zona waktu outlet',
  business: 'Bisnis',
  types: 'Jenis Penjualan',
  none: 'Tidak ada aktivitas pada periode ini',
  definition: 'Definisi',
  debt: 'Sisa piutang saat ini',
  labels: [
    ...(['Penjualan', 'Pesanan', 'Pesanan dibatalkan', 'Penerimaan pembayaran'] as const),
    ...(['Pelunasan di luar penerimaan', 'Member baru'] as const),
    ...(['Harga pokok penjualan', 'Selisih dan kehilangan stok'] as const),
  ],
  definitions: [
    'Nilai akhir tagihan yang selesai pada periode ini, setelah diskon dan termasuk pajak, biaya dan tip, dikurangi pengembalian dana dan pembatalan pembayaran yang dicatat pada periode ini. Pengembalian dana untuk tagihan lama dihitung pada tanggal pengembaliannya, sehingga Penjualan bisa di bawah nol. Ini bukan laba.',
    'Tagihan lunas atau selesai yang ditutup pada periode ini. Satu tagihan dihitung sekali, berapa pun item atau pembayaran terpisahnya. Tagihan terbuka tidak dihitung.',
    'Tagihan yang dibatalkan pada periode ini. Tidak masuk Penjualan; pengembalian dananya terlihat di Penerimaan pembayaran.',
    'Pembayaran tagihan yang diterima pada periode ini dikurangi pengembalian dana. Pembayaran dari saldo member ikut dihitung kecuali metodenya dikecualikan, begitu juga pelunasan piutang. Poin, pembebanan ke piutang dan metode yang dikecualikan tidak dihitung. Isi saldo dan pendapatan pembukuan dicatat terpisah. Ini jumlah uang, bukan jumlah struk, dan tidak semuanya uang baru yang masuk ke bank.',
    'Bagian tagihan yang diselesaikan tanpa dihitung sebagai penerimaan: poin yang ditukar, pembebanan ke piutang dan metode yang dikecualikan, dikurangi pembatalannya. Tidak semuanya utang. Sisa piutang di sampingnya adalah yang masih terutang oleh member dan pelanggan lain setelah semua pelunasan, dari semua periode.',
    'Member yang dibuat pada periode ini dan terdaftar di outlet ini. Member lama yang kembali tidak dihitung.',
    'Harga pokok item dan resep yang tercatat untuk tagihan lunas atau selesai yang ditutup pada periode ini, seperti yang disimpan saat penjualan. Tanpa pajak, biaya dan beban operasional.',
    'Biaya tercatat dari stok terbuang, penyesuaian dan stok opname pada periode ini. Di atas nol berarti stok hilang, di bawah nol berarti stok bertambah. Pemakaian normal untuk penjualan, pembelian dan transfer tidak dihitung, dan pergerakan tanpa biaya tercatat dihitung nol. Ini bukan laba kotor dan bukan laporan laba rugi.',
  ],
  shortDefinitions: {
    sales:
      'Tagihan selesai termasuk pajak, biaya dan tip, dikurangi pengembalian dana; juga yang dibayar dengan poin atau piutang.',
    receipts:
      'Pembayaran diterima dikurangi pengembalian dana, termasuk pelunasan piutang; tanpa poin, pembebanan piutang dan metode yang dikecualikan.',
  },
  examples: {
    sales: 'Penjualan Rp100.000 dikurangi pengembalian dana Rp20.000 menjadi Penjualan Rp80.000.',
    receipts: 'Tunai Rp80.000 ditambah poin Rp20.000 menjadi Penerimaan pembayaran Rp80.000.',
    excluded_receipts: 'Pada contoh itu poin Rp20.000 tidak masuk penerimaan, tetapi pelanggan tidak berutang apa pun.',
  },
  salesNote:
    'Penjualan termasuk pajak dan biaya, dikurangi pengembalian dana. Penerimaan adalah pembayaran yang diterima dikurangi pengembalian dana.',
  debtNote: 'Piutang ini dari semua periode dan tidak ditambahkan lagi ke Pelunasan di luar penerimaan.',
};

/**
 * The labels are written as one list, in the same order as the spread ones of the other languages.
 * The amounts in the examples are those of the English table, with a comma between thousands.
 */
const zh: SummaryCopy = {
  from: '开始',
  to: '结束',
  apply: '应用',
  today: '今天',
  outlet: '门店',
  zone: '门店时区',
  business: '营业情况',
  types: '销售类型',
  none: '此期间暂无活动',
  definition: '定义',
  debt: '当前未还欠款',
  labels: [
    '销售额',
    '订单数',
    '已取消订单',
    '收款金额',
    '不计入收款的结算额',
    '新增会员',
    '销售成本',
    '库存损耗与盘盈盘亏',
  ],
  definitions: [
    '本期间完成的账单的最终金额，已扣除折扣，含税费、服务费和小费，并减去本期间记录的退款和付款冲销。较早账单的退款计入退款当天，因此销售额可能为负。这不是利润。',
    '本期间结账的已付款或已完成账单。无论有多少商品或分次付款，每张账单只计一次。未结账单不计入。',
    '本期间取消的账单。它们不计入销售额；其退款体现在收款金额中。',
    '本期间收到的账单付款减去退款。会员储值付款（除非该方式被排除）和挂账还款计入；积分、挂账和标记为不计入收款的付款方式不计入。储值充值和记账收入另行列出。这是金额，不是小票数量，也不全是进入银行的新资金。',
    '账单中未计入收款的结算部分：兑换的积分、挂账和被排除的付款方式，减去其冲销。这并不全是欠款。旁边的未还欠款是会员和其他顾客在所有期间扣除还款后仍欠的金额。',
    '本期间创建且注册门店为本店的会员。回头会员不计入。',
    '本期间结账的已付款或已完成账单所记录的商品和配方成本，以销售时保存的成本为准。不含税费、服务费和经营费用。',
    '本期间库存报损、调整和盘点所记录的成本。正数表示库存损失，负数表示库存增加。正常销售消耗、采购和调拨不计入，没有记录成本的变动按零计算。这既不是毛利，也不是损益报表。',
  ],
  shortDefinitions: {
    sales: '已完成账单，含税费、服务费和小费，减去退款；包括用积分或挂账支付的账单。',
    receipts: '收到的付款减去退款，含欠款还款；不含积分、挂账和被排除的付款方式。',
  },
  examples: {
    sales: '销售 Rp100,000 减去退款 Rp20,000，销售额为 Rp80,000。',
    receipts: '现金 Rp80,000 加积分 Rp20,000，收款金额为 Rp80,000。',
    excluded_receipts: '在该例中，Rp20,000 积分不计入收款，但顾客并不欠款。',
  },
  salesNote: '销售额含税费和服务费，并减去退款。收款金额为收到的付款减去退款。',
  debtNote: '该欠款来自所有期间，不会再次计入不计入收款的结算额。',
};

/**
 * Keyed by short language codes. The ring chart keeps its own names of sales types under the same
 * three codes, so a language added only here would show its sales types in English.
 */
export const copy: Readonly<Record<string, SummaryCopy>> = { en, id, zh };

/** Without a table of its own a language has the English texts, which the page translates where it can. */
export function copyFor(lang = 'en'): SummaryCopy {
  // The default stands in only for undefined, which is what the period form and the ring chart
  // pass when their options name no language.
  return ownTable(copy, lang);
}
