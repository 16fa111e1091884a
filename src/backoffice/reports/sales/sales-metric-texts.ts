/**
 * Holds the wording of the sales figures in three languages, as data without logic. Each figure is
 * a tuple whose order matters: the help code unpacks it by position into title, meaning, formula,
 * example and note, so swapping two strings would compile and show them under the wrong headings.
 * The short labels sit beside the tuples in the same object and are told apart by being strings.
 * Figures worked out from a report are not stored here; the help code builds them from the labels
 * and the report's amounts.
 */
type Metric = readonly [title: string, meaning: string, calculation: string, example: string, note: string];

/**
 * The figures that have an explanation. A key added here makes the compiler ask for its texts in
 * each language, and it becomes a permitted field of the summary as well. To show its formula with
 * the report's own numbers, it also needs an entry among the worked formulas of the help code;
 * without one, that section is left out.
 */
export type MetricKey =
  | 'ordered_total'
  | 'collected_total'
  | 'outstanding_total'
  | 'average_order'
  | 'net_sales'
  | 'cogs_total'
  | 'gross_profit'
  | 'refund_amount';

/**
 * Words shared by all figures of a language. They live in one object with the figures, so a label
 * must not take the name of a figure, and must stay a plain string: the help code treats an array
 * found under a key as an explanation.
 */
export interface MetricLabels {
  /**
   * Read out before the title as the button's name, as in "Explain: Collected".
   */
  explain: string;
  calculation: string;
  /**
   * Heading over the formula filled with the report's figures; it does not appear for a figure
   * that has none.
   */
  report: string;
  example: string;
  note: string;
  /**
   * Opens the line under gross profit and is followed by a colon: "Gross margin: Rp30.000 ÷
   * Rp40.000 × 100 = 75%".
   */
  margin: string;
  /**
   * Follows the order count after a space, as in "2 orders = Rp50.000", so it has to read well
   * behind a number.
   */
  orders: string;
  /**
   * Takes the place of the division when the order count is missing or not above zero, followed by
   * an arrow and the average.
   */
  noOrders: string;
  /**
   * A whole sentence, shown instead of the margin line when net sales are missing, zero or
   * negative.
   */
  zeroMargin: string;
}

/**
 * Labels and figures joined at one level, so that one lookup by key reaches both. Since each
 * figure is required, a language cannot leave one out, but the compiler does not notice a text
 * that was left untranslated.
 */
export type MetricTexts = MetricLabels & Readonly<Record<MetricKey, Metric>>;

/**
 * Also the fallback for a language that is not in the table. The examples must agree with the
 * formulas above them: 100,000 − 70,000 − 10,000 leaves 20,000 outstanding, 100,000 − 10,000 −
 * 5,000 gives 85,000 net, and 3 × 6,000 gives 18,000 of cost. Points are treated differently by
 * two figures: they reduce what is outstanding but add nothing to what is collected. A change to
 * one of these rules has to be made in the formula, the example and the note, and in the other
 * languages too.
 */
const en: MetricTexts = {
  explain: 'Explain',
  calculation: 'Calculation',
  report: 'Your report',
  example: 'Example',
  note: 'Good to know',
  margin: 'Gross margin',
  orders: 'orders',
  noOrders: 'No sales orders',
  zeroMargin: 'When net item sales is zero or below, the reported margin is 0%.',
  ordered_total: [
    'Ordered total',
    'The final bill value of all sales orders in the selected period, including unpaid and partly paid ones. Cancelled orders are left out.',
    'The sum of the final totals of these bills. They are after discounts and include tax, extra fees, delivery charges and tips.',
    '',
    'One bill counts as one order, even with split payments. The period goes by the business date saved on the order, or by the day it was created when none is saved.',
  ],
  collected_total: [
    'Collected',
    'The payments recorded for the orders in this report, including partial payments and payments from a member balance.',
    'Paid payment amounts of these orders + receivable repayments made in the period − reversed repayments.',
    'A Rp100,000 bill with Rp40,000 paid adds Rp40,000. Redeeming Rp10,000 of points adds Rp0.',
    'Points and new credit-account charges are left out. Payments on these orders count even when they are made later; receivable repayments count on the day of the repayment. The “fully paid” count beside this figure counts bills, not payments.',
  ],
  outstanding_total: [
    'Outstanding',
    'What is still needed to settle the orders in this report that are not cancelled.',
    'For each bill, the final total − all settled payments, including points and credit-account charges. A negative balance counts as zero.',
    'A Rp100,000 bill settled with a Rp70,000 payment and Rp10,000 of points leaves Rp20,000.',
    'A bill charged in full to a credit account shows Rp0 here. The customer’s debt is followed in Receivables.',
  ],
  average_order: [
    'Average order',
    'The average final bill value of all included sales orders, unpaid and partly paid ones too.',
    'Ordered total ÷ number of sales orders.',
    '',
    'A bill counts once, whatever its items, guests or split payments. Tax, fees, delivery charges and tips are inside because they are part of the ordered total.',
  ],
  net_sales: [
    'Net item sales',
    'Item sales of paid or completed orders, after discounts and without the tax already included in item prices.',
    'For paid or completed orders: item subtotal − recorded discounts − tax included in item prices.',
    'Rp100,000 of items − Rp10,000 discount − Rp5,000 included tax = Rp85,000.',
    'Unpaid orders do not count. Tax added to the bill, extra fees, delivery charges and tips are left out.',
  ],
  cogs_total: [
    'COGS · Cost of Goods Sold',
    'The recorded product cost of the items sold in paid or completed orders.',
    'The sum of saved unit cost × quantity sold over all order lines. A recipe gives the cost from its ingredients; otherwise the saved item, option or variant cost is used. A combo adds up the costs of its items.',
    '3 drinks with a recorded cost of Rp6,000 each give Rp18,000.',
    'Costs are those saved at the sale, not today’s purchase prices. Rent, salaries and utilities are not included. Missing or zero costs make gross profit look too high.',
  ],
  gross_profit: [
    'Gross profit',
    'What remains of paid item sales after their recorded product cost.',
    'Net item sales − COGS.',
    '',
    'Rent, salaries, utilities and other operating costs are not yet deducted. It is neither the final net profit nor money collected. The gross margin is the share of net item sales that remains.',
  ],
  refund_amount: [
    'Refunded Amount',
    'The payment amounts recorded as refunded or reversed in the selected period, by payment method. Value returned to member wallets is included.',
    'The sum of the refund events recorded in the period. The refunded payments stay on their own payment dates.',
    'Reversing a Rp100,000 cash payment in the period adds Rp100,000.',
    'This is not cash change, and returned points are left out. It records a reversal in the system and does not prove that the customer received money: bank, card and QRIS refunds must also be processed with the payment provider.',
  ],
};

/**
 * Amounts are written with dots, as the default formatter writes them, so text and worked figures
 * look alike. Formulas name other figures by their titles: "Total pesanan" is divided for the
 * average, and "Penjualan bersih item − HPP" leans on the title that introduces HPP. Renaming a
 * title therefore means changing the formulas that mention it. The note on collected money quotes
 * the word “lunas” from beside the figure, which ties it to the wording there.
 */
const id: MetricTexts = {
  explain: 'Jelaskan',
  calculation: 'Perhitungan',
  report: 'Laporan Anda',
  example: 'Contoh',
  note: 'Perlu diketahui',
  margin: 'Margin laba kotor',
  orders: 'pesanan',
  noOrders: 'Tidak ada pesanan penjualan',
  zeroMargin: 'Jika penjualan bersih item nol atau negatif, margin yang ditampilkan adalah 0%.',
  ordered_total: [
    'Total pesanan',
    'Nilai akhir tagihan semua pesanan penjualan dalam periode yang dipilih, termasuk yang belum dibayar dan dibayar sebagian. Pesanan yang dibatalkan tidak dihitung.',
    'Jumlah total akhir tagihan tersebut, setelah diskon dan termasuk pajak, biaya tambahan, ongkos kirim, dan tip.',
    '',
    'Satu tagihan dihitung sebagai satu pesanan, meskipun pembayarannya dibagi. Periode mengikuti tanggal bisnis yang tersimpan pada pesanan, atau tanggal pembuatannya jika tidak ada.',
  ],
  collected_total: [
    'Diterima',
    'Nilai pembayaran yang tercatat untuk pesanan dalam laporan ini, termasuk pembayaran sebagian dan pembayaran dari saldo member.',
    'Pembayaran yang sudah diterima untuk pesanan ini + pelunasan piutang dalam periode − pelunasan yang dibatalkan.',
    'Tagihan Rp100.000 yang dibayar Rp40.000 menambah Rp40.000. Penukaran poin senilai Rp10.000 menambah Rp0.',
    'Poin dan tagihan baru ke akun kredit tidak dihitung. Pembayaran pesanan ini dihitung meskipun dilakukan kemudian; pelunasan piutang dihitung pada tanggal pelunasannya. Jumlah “lunas” di samping angka ini menghitung tagihan, bukan pembayaran.',
  ],
  outstanding_total: [
    'Belum diterima',
    'Nilai yang masih diperlukan untuk melunasi pesanan yang tidak dibatalkan dalam laporan ini.',
    'Per tagihan: total akhir − semua pembayaran, termasuk poin dan tagihan ke akun kredit. Saldo negatif dihitung nol.',
    'Tagihan Rp100.000 yang dibayar Rp70.000 dan poin senilai Rp10.000 menyisakan Rp20.000.',
    'Tagihan yang seluruhnya masuk ke akun kredit tampil Rp0 di sini. Utang pelanggan dipantau di Piutang.',
  ],
  average_order: [
    'Rata-rata pesanan',
    'Rata-rata nilai akhir tagihan semua pesanan penjualan, termasuk yang belum dibayar dan dibayar sebagian.',
    'Total pesanan ÷ jumlah pesanan penjualan.',
    '',
    'Satu tagihan dihitung sekali, berapa pun item, tamu, atau pembagian pembayarannya. Pajak, biaya, ongkos kirim, dan tip termasuk karena merupakan bagian dari total pesanan.',
  ],
  net_sales: [
    'Penjualan bersih item',
    'Penjualan item dari pesanan yang dibayar atau selesai, setelah diskon dan tanpa pajak yang sudah termasuk dalam harga item.',
    'Untuk pesanan yang dibayar atau selesai: subtotal item − diskon tercatat − pajak dalam harga item.',
    'Item Rp100.000 − diskon Rp10.000 − pajak termasuk Rp5.000 = Rp85.000.',
    'Pesanan yang belum dibayar tidak dihitung. Pajak yang ditambahkan ke tagihan, biaya tambahan, ongkos kirim, dan tip tidak termasuk.',
  ],
  cogs_total: [
    'HPP · Harga Pokok Penjualan',
    'Biaya produk tercatat dari item yang terjual dalam pesanan yang dibayar atau selesai.',
    'Jumlah biaya satuan tersimpan × jumlah terjual dari semua baris pesanan. Resep memberi biaya dari bahannya; jika tidak ada, dipakai biaya item, opsi, atau varian yang tersimpan. Paket menjumlahkan biaya item di dalamnya.',
    '3 minuman dengan biaya tercatat masing-masing Rp6.000 menghasilkan Rp18.000.',
    'Biaya adalah yang tersimpan saat penjualan, bukan harga beli hari ini. Sewa, gaji, dan utilitas tidak termasuk. Biaya yang kosong atau nol membuat laba kotor tampak terlalu tinggi.',
  ],
  gross_profit: [
    'Laba kotor',
    'Sisa penjualan item yang dibayar setelah dikurangi biaya produk tercatat.',
    'Penjualan bersih item − HPP.',
    '',
    'Sewa, gaji, utilitas, dan biaya operasional lain belum dikurangi. Ini bukan laba bersih akhir dan bukan uang yang diterima. Margin laba kotor adalah bagian penjualan bersih item yang tersisa.',
  ],
  refund_amount: [
    'Nominal Dikembalikan',
    'Nilai pembayaran yang tercatat dikembalikan atau dibatalkan dalam periode yang dipilih, per metode pembayaran. Nilai yang kembali ke dompet member termasuk.',
    'Jumlah pengembalian yang tercatat dalam periode. Pembayaran yang dikembalikan tetap pada tanggal pembayarannya.',
    'Membatalkan pembayaran tunai Rp100.000 dalam periode menambah Rp100.000.',
    'Ini bukan uang kembalian, dan poin yang kembali tidak dihitung. Angka ini mencatat pembatalan di sistem, bukan bukti bahwa pelanggan menerima uang: pengembalian bank, kartu, dan QRIS juga harus diproses di penyedia pembayaran.',
  ],
};

/**
 * The same figures in the same order, with the same example amounts as the other languages. The
 * cost keeps the short name COGS in its title because the gross profit formula refers to it by
 * that name. The label for orders begins with a measure word, which fits because the help code
 * puts the count before it: "2 笔订单". The full stops and commas of the sentences are full-width,
 * while the amounts keep ordinary commas.
 */
const zh: MetricTexts = {
  explain: '解释',
  calculation: '计算方式',
  report: '当前报表',
  example: '示例',
  note: '请注意',
  margin: '毛利率',
  orders: '笔订单',
  noOrders: '没有销售订单',
  zeroMargin: '商品净销售额为零或负数时，报表显示的毛利率为 0%。',
  ordered_total: [
    '订单总额',
    '所选期间内所有销售订单的最终账单金额，包括未付款和部分付款的订单，不含已取消的订单。',
    '这些账单最终总额之和。总额已扣除折扣，并包含税费、附加费、配送费和小费。',
    '',
    '一张账单计为一笔订单，分开付款也一样。期间按订单保存的营业日期计算；没有保存时按创建日期计算。',
  ],
  collected_total: [
    '已收款',
    '报表内订单所记录的付款金额，包括部分付款和会员余额付款。',
    '这些订单的已付款金额 + 期间内收回的挂账还款 − 已撤销的还款。',
    'Rp100,000 的账单已付 Rp40,000，计入 Rp40,000；抵扣 Rp10,000 的积分计入 Rp0。',
    '不含积分和新的挂账金额。这些订单之后的付款也会计入；挂账还款按还款日期计入。旁边的“已付清”数量统计的是账单，而不是付款次数。',
  ],
  outstanding_total: [
    '未收款',
    '报表内未取消的订单还需要结清的金额。',
    '每张账单：最终总额 − 所有已结算的付款，包括积分和挂账。余额为负时按零计算。',
    'Rp100,000 的账单已付 Rp70,000，并抵扣 Rp10,000 的积分，剩余 Rp20,000。',
    '全部挂账的账单在此显示 Rp0。客户的欠款请在应收账款中查看。',
  ],
  average_order: [
    '平均订单金额',
    '所有计入的销售订单的平均最终账单金额，包括未付款和部分付款的订单。',
    '订单总额 ÷ 销售订单数。',
    '',
    '无论有多少商品、客人或分开付款，一张账单只计一次。税费、附加费、配送费和小费属于订单总额，因此包含在内。',
  ],
  net_sales: [
    '商品净销售额',
    '已付款或已完成订单的商品销售额，已扣除折扣和商品价格中包含的税。',
    '已付款或已完成的订单：商品小计 − 已记录的折扣 − 商品价格中包含的税。',
    '商品 Rp100,000 − 折扣 Rp10,000 − 内含税 Rp5,000 = Rp85,000。',
    '不含未付款的订单，也不含账单上另加的税、附加费、配送费和小费。',
  ],
  cogs_total: [
    'COGS · 销售成本',
    '已付款或已完成订单中所售商品的已记录产品成本。',
    '所有订单行的保存单位成本 × 销售数量之和。有配方时按原料计算成本，否则使用保存的商品、选项或规格成本。套餐为其中商品成本之和。',
    '3 杯饮料，每杯记录成本 Rp6,000，合计 Rp18,000。',
    '成本为销售时保存的成本，而不是今天的进货价。不含租金、工资和水电费。成本缺失或为零会使毛利偏高。',
  ],
  gross_profit: [
    '毛利',
    '已付款的商品销售额扣除已记录产品成本后的余额。',
    '商品净销售额 − COGS。',
    '',
    '尚未扣除租金、工资、水电费和其他经营费用。它既不是最终净利润，也不是已收到的款项。毛利率是商品净销售额中剩余的比例。',
  ],
  refund_amount: [
    '退款金额',
    '所选期间内按付款方式记录的退款或撤销金额，包括退回会员钱包的金额。',
    '期间内记录的退款之和。被退款的付款仍保留在其付款日期。',
    '期间内撤销一笔 Rp100,000 的现金付款，计入 Rp100,000。',
    '这不是找零，也不含退回的积分。它只表示系统中的撤销记录，并不证明客户已收到款项：银行、银行卡和 QRIS 退款还需在支付服务商处办理。',
  ],
};

/**
 * The keys are the language codes a caller passes, compared exactly: "zh-CN" finds the Chinese
 * texts, "zh" does not and gets English. The help code tests for an own key before reading, so a
 * name such as "toString" falls back as well. A direct lookup has no such fallback. The English
 * entry must stay, as everything unknown ends there.
 */
export const copy: Readonly<Record<string, MetricTexts>> = { en, id, 'zh-CN': zh };
