/**
 * Holds the words of the card that explains the profit and loss figures, in five languages.
 * English comes first because its shape is the type that the other four are checked against, and
 * `copies` offers them by language code. No amount of a report stands in them. The words follow
 * the course of the sum, from sales through HPP to the result, and the details end in rules, each
 * a pair of heading and explanation. Tests look for some of the English words, such as `How net`
 * and `floor adjustment`, so a new wording may need a change there too.
 */
const en = {
  title: 'How net profit, HPP & P&L are calculated',
  intro: 'The figures are live from this report. This explanation does not change the calculations.',
  scope: 'Current scope',
  company: 'Permitted outlets in this company',
  period: 'Period',
  timezone: 'Time zone',
  sales: '1. POS operating revenue',
  gross: 'Gross item sales',
  discount: 'Sales discounts',
  tax: 'Tax already included in item prices',
  adjustment: 'Per-order rounding / floor adjustment',
  netSales: 'Net item sales',
  fees: 'Service, delivery & other fees',
  revenue: 'POS operating revenue',
  hpp: '2. HPP / COGS',
  hppFormula: 'HPP = sum of saved unit cost × sold quantity',
  hppBasis:
    'Unit cost comes from the selected recipe (ingredient quantity × ingredient unit cost) or from the saved cost of the option, variant or item. A combo adds up its selected components.',
  hppNote:
    'The report adds up the COGS saved with each order line. It does not cost old sales again at today’s ingredient prices.',
  profit: '3. Net profit in this P&L',
  profitFormula: 'Net result = operating revenue − HPP + other income − operating expenditure',
  cost: 'Saved HPP / COGS',
  contribution: 'POS operating contribution',
  income: 'Bookkeeping income',
  expense: 'Bookkeeping expenditure',
  result: 'Net operating result',
  profitNote:
    'Net profit here means the recorded net operating result. It is not profit after every possible business cost.',
  details: 'Variables, costing rules & exclusions',
  netRule:
    'Net item sales is made per order: subtotal − discounts − included tax. It stops at zero, except where saved discount rules come after tax and fees: those can leave a negative result. If this leaves a difference, it is the adjustment line above.',
  rules: [
    [
      'Selling price & quantity',
      'Gross item sales is the recorded selling price × the billed quantity, with the selected variants, member prices and priced extras. What members save is already in the selling price, and is not taken off again.',
    ],
    [
      'Discounts, tax & fees',
      'Recorded discounts reduce sales, and tax that is included in item prices is taken out. Tax charged separately and tips are not operating revenue. Recorded service, delivery and other fees are added; waived fees count zero.',
    ],
    [
      'Recipe HPP',
      'With a recipe, unit HPP is the sum of ingredient quantity × ingredient unit cost when the line is priced. The recipe of an option comes first. Otherwise the recipes of the selected variants replace the base recipe, and without either the item’s base recipe is used.',
    ],
    [
      'Manual costs, combos & zero costs',
      'Without a recipe, the cost is that of the option, then of the first selected variant that has one, then of the item. A combo adds up its selected components with their quantities. The cost of a topping belongs in the recipe or the manual cost: a surcharge on the price makes no cost. A missing cost counts zero. A gift can bring no revenue and still have HPP.',
    ],
    [
      'Bookkeeping variables',
      'Other income and operating expenditure are the amounts recorded in bookkeeping. Rent, salaries, utilities, platform charges and other business costs count only when they are recorded there. Do not record a register sale again as other income.',
    ],
    [
      'Period, outlet & order status',
      'Only paid or completed orders of the selected outlets count, on the date of their closing time, or of their last change or creation when there is none. Bookkeeping entries count on their transaction date. Both go by the time zone shown above. Open, cancelled and deleted orders are left out.',
    ],
    [
      'Refunds & historical changes',
      'Each order counts with its status, amounts and costs as they are saved now, so a later refund or cancellation can change an earlier period. The refund itself is not another expense on its own date. Refund reports can therefore differ.',
    ],
    [
      'What this result does not automatically include',
      'Cash collections, member top-ups, debt repayments, inventory value, stock purchases and stock adjustments are not added. Unrecorded expenses, depreciation, financing costs and income tax are not deducted. This is a management statement, not a statutory general ledger.',
    ],
  ],
};

/**
 * Taken from the English object, so a key added there has to be added to the other languages
 * before the types agree. The values widen to string and the rules to string[][]: a missing key is
 * noticed, but not a missing rule, a pair with one half or rules in another order. The five lists
 * each hold eight rules in the same order, from the selling price to what the result leaves out,
 * and only care by hand keeps them so.
 */
type PnlCopy = typeof en;

/**
 * Here `id` is the language code of Indonesian. Like the Chinese text, it calls the outcome a
 * recorded operating result and says in profitNote that this is not the final net profit, where
 * English says net profit and then limits what that means. The heading `profit` and the line
 * `result` share their words, so they should change together. netRule in numbers: a subtotal of
 * 100,000 less discounts of 10,000 and included tax of 5,000 gives 85,000, while 1,000 less 2,000
 * stops at zero and leaves 1,000 for the adjustment line.
 */
const id: PnlCopy = {
  title: 'Cara menghitung laba rugi dan harga pokok penjualan (HPP)',
  intro: 'Angka di sini langsung dari laporan ini. Penjelasan ini tidak mengubah perhitungan.',
  scope: 'Cakupan saat ini',
  company: 'Outlet perusahaan yang dapat diakses',
  period: 'Periode',
  timezone: 'Zona waktu',
  sales: '1. Pendapatan operasional POS',
  gross: 'Penjualan kotor item',
  discount: 'Diskon penjualan',
  tax: 'Pajak yang sudah termasuk harga item',
  adjustment: 'Penyesuaian pembulatan / batas per pesanan',
  netSales: 'Penjualan bersih item',
  fees: 'Biaya layanan, pengiriman & lainnya',
  revenue: 'Pendapatan operasional POS',
  hpp: '2. Harga pokok penjualan (HPP)',
  hppFormula: 'HPP = jumlah biaya satuan tersimpan × kuantitas terjual',
  hppBasis:
    'Biaya satuan berasal dari resep yang dipilih (jumlah bahan × biaya satuan bahan) atau dari biaya opsi, varian, atau item yang tersimpan. Biaya paket adalah jumlah biaya komponen yang dipilih.',
  hppNote:
    'Laporan menjumlahkan HPP yang tersimpan di setiap baris pesanan. Penjualan lama tidak dihitung ulang dengan harga bahan hari ini.',
  profit: '3. Laba/rugi operasional tercatat',
  profitFormula: 'Laba/rugi operasional = pendapatan operasional − HPP + pendapatan lain − pengeluaran operasional',
  cost: 'HPP tercatat',
  contribution: 'Laba kotor POS',
  income: 'Pendapatan pembukuan',
  expense: 'Pengeluaran pembukuan',
  result: 'Laba/rugi operasional tercatat',
  profitNote:
    'Angka ini hanya mencakup penjualan dan biaya yang tercatat di kasir dan pembukuan. Biaya yang belum dicatat, penyusutan, biaya pendanaan, dan pajak penghasilan tidak dikurangkan otomatis. Ini bukan laba bersih akhir usaha.',
  details: 'Variabel, aturan biaya & pengecualian',
  netRule:
    'Penjualan bersih item dihitung per pesanan: subtotal − diskon − pajak yang sudah termasuk. Hasilnya paling rendah nol, kecuali bila aturan diskon tersimpan berlaku setelah pajak dan biaya: hasilnya bisa negatif. Bila ada selisih, selisih itu tampil di baris penyesuaian di atas.',
  rules: [
    [
      'Harga jual & kuantitas',
      'Penjualan kotor item adalah harga jual tercatat × kuantitas yang ditagih, termasuk varian yang dipilih, harga member, dan tambahan berbayar. Hemat member sudah ada di harga jual dan tidak dikurangkan lagi.',
    ],
    [
      'Diskon, pajak & biaya',
      'Diskon tercatat mengurangi penjualan, dan pajak yang sudah termasuk harga item dikeluarkan. Pajak yang ditagih terpisah dan tip bukan pendapatan operasional. Biaya layanan, pengiriman, dan lainnya yang tercatat ditambahkan; biaya yang dibebaskan dihitung nol.',
    ],
    [
      'HPP resep',
      'Dengan resep, HPP satuan adalah jumlah bahan × biaya satuan bahan saat baris pesanan dihargai. Resep opsi didahulukan. Bila tidak ada, resep varian yang dipilih menggantikan resep dasar; tanpa keduanya dipakai resep dasar item.',
    ],
    [
      'Biaya manual, combo & biaya nol',
      'Tanpa resep, dipakai biaya opsi, lalu biaya varian pertama yang punya biaya, lalu biaya item. HPP paket menjumlahkan komponen yang dipilih menurut kuantitasnya. Biaya topping harus masuk resep atau biaya manual: tambahan harga jual tidak menimbulkan biaya. Biaya yang kosong dihitung nol. Item gratis bisa tanpa pendapatan tetapi tetap punya HPP.',
    ],
    [
      'Variabel pembukuan',
      'Pendapatan lain dan pengeluaran operasional adalah jumlah yang tercatat di pembukuan. Sewa, gaji, listrik dan air, biaya platform, dan biaya usaha lain hanya dihitung bila dicatat di sana. Jangan mencatat penjualan kasir lagi sebagai pendapatan lain.',
    ],
    [
      'Periode, outlet & status pesanan',
      'Hanya pesanan lunas atau selesai di outlet terpilih yang dihitung, menurut waktu penutupannya, atau waktu perubahan atau pembuatannya bila tidak ada. Catatan pembukuan dihitung menurut tanggal transaksinya. Keduanya memakai zona waktu di atas. Pesanan terbuka, batal, dan terhapus tidak dihitung.',
    ],
    [
      'Refund & perubahan riwayat',
      'Setiap pesanan dihitung dengan status, jumlah, dan biaya yang tersimpan sekarang, sehingga refund atau pembatalan kemudian dapat mengubah periode sebelumnya. Refund itu sendiri bukan pengeluaran lain pada tanggalnya. Karena itu laporan refund bisa berbeda.',
    ],
    [
      'Yang tidak otomatis masuk hasil ini',
      'Penerimaan kas, top up member, pelunasan utang, nilai persediaan, pembelian stok, dan penyesuaian stok tidak ditambahkan. Biaya yang belum dicatat, penyusutan, biaya pendanaan, dan pajak penghasilan tidak dikurangkan. Ini laporan manajemen, bukan buku besar resmi.',
    ],
  ],
};

/**
 * Offered as `zh-CN` and not as `zh`, for which the test expects the English title. In each
 * language netRule points to the adjustment line above, and the rule on periods to the time zone
 * above, so the details have to be drawn below both. The recipe rule in numbers: 2 × 500 and 1 ×
 * 300 make a unit cost of 1,300. Without a recipe the first cost found counts, in the order
 * option, variant, item: with none for the option, 3,000 for a variant and 2,000 for the item, it
 * is 3,000.
 */
const zh: PnlCopy = {
  title: '经营损益与销售成本的计算说明',
  intro: '数字实时取自本报表。此说明不会改变计算结果。',
  scope: '当前范围',
  company: '有权访问的本公司门店',
  period: '期间',
  timezone: '时区',
  sales: '1. POS 营业收入',
  gross: '商品销售总额',
  discount: '销售折扣',
  tax: '商品价格中已包含的税',
  adjustment: '逐单舍入／最低限额调整',
  netSales: '商品净销售额',
  fees: '服务、配送及其他费用',
  revenue: 'POS 营业收入',
  hpp: '2. 销售成本',
  hppFormula: '销售成本 = 已保存单位成本 × 销售数量的合计',
  hppBasis:
    '单位成本取自所选配方（食材用量 × 食材单位成本），或取自已保存的选项、规格或商品成本。套餐成本为所选组成商品的合计。',
  hppNote: '报表汇总各订单行保存的销售成本，不会用今天的食材价格重新计算过去的销售。',
  profit: '3. 已记录经营损益',
  profitFormula: '经营损益＝营业收入－销售成本＋其他收入－经营支出',
  cost: '已记录销售成本',
  contribution: 'POS经营毛利',
  income: '记账收入',
  expense: '记账支出',
  result: '已记录经营损益',
  profitNote:
    '此数字只包含收银台和记账中已记录的销售与成本。未记录的费用、折旧、融资成本和所得税不会自动扣除，因此它不是企业的最终净利润。',
  details: '变量、成本规则与不计入项目',
  netRule:
    '商品净销售额按每张订单计算：小计 − 折扣 − 已含税。结果最低为零；但已保存的折扣规则在税费之后计算时，结果可能为负。如有差额，即为上方的调整行。',
  rules: [
    [
      '售价与数量',
      '商品销售总额为已记录售价 × 计费数量，包含所选规格、会员价和收费加料。会员优惠已体现在售价中，不会再次扣除。',
    ],
    [
      '折扣、税与费用',
      '已记录的折扣减少销售额，商品价格中包含的税会扣除。单独收取的税和小费不计入营业收入。已记录的服务费、配送费和其他费用会加入；免收的费用按零计算。',
    ],
    [
      '配方成本',
      '有配方时，单位成本为订单行定价时食材用量 × 食材单位成本的合计。优先使用选项的配方；没有时，所选规格的配方替代基础配方；两者都没有时，使用商品的基础配方。',
    ],
    [
      '手动成本、套餐与零成本',
      '没有配方时，依次使用选项成本、首个有成本的所选规格的成本、商品成本。套餐成本按数量汇总所选组成商品。加料成本应写入配方或手动成本：售价加价本身不产生成本。成本为零或缺失时按零计算。赠品可以没有收入，但仍有成本。',
    ],
    [
      '记账变量',
      '其他收入和经营支出为记账中记录的金额。房租、工资、水电、平台费用和其他经营成本，只有记入账中才会计算。收银台的销售不要再次记为其他收入。',
    ],
    [
      '期间、门店与订单状态',
      '只计入所选门店中已付款或已完成的订单，按结账时间归入日期；没有结账时间时，按保存的更新或创建时间。记账记录按交易日期计算。两者均使用上方显示的时区。未结、已取消和已删除的订单不计入。',
    ],
    [
      '退款与历史变化',
      '每张订单按目前保存的状态、金额和成本计算，因此之后的退款或取消可能改变较早的期间。退款当天不会另外产生一笔支出，所以退款交易报表可能与此不同。',
    ],
    [
      '不会自动计入的项目',
      '收款、会员充值、还款、库存价值、进货和库存调整不会加入。未记录的费用、折旧、融资成本和所得税不会扣除。此结果是管理报表，不是法定总账。',
    ],
  ],
};

/**
 * The test knows this text by 순이익 in its title, so that word has to stay there. profitFormula in
 * numbers: revenue of 1,000, less a cost of 400, plus other income of 50, less expenditure of 300,
 * gives 350. Nothing ties these sentences to the sums they describe, so a change in the
 * calculation has to be written into all five languages. By the rule on periods, an order created
 * on 31 March and closed on 1 April counts in April; only without a closing time does its last
 * change or its creation decide.
 */
const ko: PnlCopy = {
  title: '순이익, 매출원가와 손익 계산 방법',
  intro: '숫자는 이 보고서에서 실시간으로 가져옵니다. 이 설명은 계산을 바꾸지 않습니다.',
  scope: '현재 범위',
  company: '접근 가능한 회사 매장',
  period: '기간',
  timezone: '시간대',
  sales: '1. POS 영업수익',
  gross: '상품 총매출',
  discount: '판매 할인',
  tax: '상품 가격에 포함된 세금',
  adjustment: '주문별 반올림 / 최저값 조정',
  netSales: '순상품매출',
  fees: '서비스·배달 및 기타 요금',
  revenue: 'POS 영업수익',
  hpp: '2. 매출원가 HPP / COGS',
  hppFormula: '매출원가 = 저장된 단위원가 × 판매수량의 합계',
  hppBasis:
    '단위원가는 선택한 레시피(재료 수량 × 재료 단위원가) 또는 저장된 옵션·변형·상품 원가에서 가져옵니다. 세트의 원가는 선택한 구성품의 합계입니다.',
  hppNote:
    '보고서는 각 주문 항목에 저장된 매출원가를 더합니다. 지난 판매를 오늘의 재료 가격으로 다시 계산하지 않습니다.',
  profit: '3. 이 손익 보고서의 순이익',
  profitFormula: '순결과 = 영업수익 − 매출원가 + 기타 수입 − 영업 지출',
  cost: '저장된 매출원가',
  contribution: 'POS 영업기여이익',
  income: '장부 수입',
  expense: '장부 지출',
  result: '순영업결과',
  profitNote: '여기서 순이익은 기록된 순영업결과를 뜻합니다. 모든 사업 비용을 뺀 이익은 아닙니다.',
  details: '변수, 원가 규칙 및 제외 항목',
  netRule:
    '순상품매출은 주문마다 소계 − 할인 − 포함된 세금으로 계산합니다. 0보다 작아지지 않지만, 저장된 할인 규칙이 세금과 요금 뒤에 적용되면 음수가 될 수 있습니다. 차이가 있으면 위의 조정 줄에 표시됩니다.',
  rules: [
    [
      '판매가와 수량',
      '상품 총매출은 기록된 판매가 × 청구 수량이며, 선택한 변형, 회원가, 유료 추가 항목을 포함합니다. 회원 할인은 이미 판매가에 반영되어 있어 다시 빼지 않습니다.',
    ],
    [
      '할인, 세금과 요금',
      '기록된 할인은 매출을 줄이고, 상품 가격에 포함된 세금은 뺍니다. 따로 청구한 세금과 팁은 영업수익이 아닙니다. 기록된 서비스·배달 및 기타 요금은 더하며, 면제된 요금은 0으로 계산합니다.',
    ],
    [
      '레시피 원가',
      '레시피가 있으면 단위원가는 주문 항목의 가격을 정할 때의 재료 수량 × 재료 단위원가의 합계입니다. 옵션의 레시피가 먼저입니다. 없으면 선택한 변형의 레시피가 기본 레시피를 대신하고, 둘 다 없으면 상품의 기본 레시피를 씁니다.',
    ],
    [
      '수동 원가, 콤보와 0원 원가',
      '레시피가 없으면 옵션 원가, 원가가 있는 첫 번째 선택 변형의 원가, 상품 원가 순으로 씁니다. 세트의 원가는 선택한 구성품을 수량대로 더합니다. 토핑 원가는 레시피나 수동 원가에 넣어야 합니다. 판매가에 붙는 추가 금액은 원가를 만들지 않습니다. 원가가 없으면 0으로 계산합니다. 증정품은 수익이 없어도 원가가 있을 수 있습니다.',
    ],
    [
      '장부 변수',
      '기타 수입과 영업 지출은 장부에 기록된 금액입니다. 임대료, 급여, 공과금, 플랫폼 수수료와 그 밖의 사업 비용은 장부에 기록해야 계산됩니다. 계산대 매출을 기타 수입으로 다시 기록하지 마세요.',
    ],
    [
      '기간, 매장과 주문 상태',
      '선택한 매장의 결제 또는 완료된 주문만 계산하며, 날짜는 마감 시각을 따릅니다. 마감 시각이 없으면 저장된 수정 또는 생성 시각을 씁니다. 장부 기록은 거래일을 따릅니다. 둘 다 위에 표시된 시간대를 씁니다. 미결제·취소·삭제된 주문은 제외합니다.',
    ],
    [
      '환불과 과거 변경',
      '각 주문은 지금 저장된 상태, 금액, 원가로 계산하므로 나중의 환불이나 취소가 이전 기간을 바꿀 수 있습니다. 환불 자체는 그날의 별도 지출이 아닙니다. 그래서 환불 거래 보고서와 다를 수 있습니다.',
    ],
    [
      '자동 반영되지 않는 항목',
      '현금 수납, 회원 충전, 외상 상환, 재고 금액, 재고 매입과 재고 조정은 더하지 않습니다. 기록되지 않은 비용, 감가상각, 금융 비용과 소득세는 빼지 않습니다. 이 결과는 관리용 보고서이며 법정 총계정원장이 아닙니다.',
    ],
  ],
};

/**
 * The test knows this text by 純利益 in its title. The rule on combos in numbers: two components at
 * 3,000 and one at 1,500 make a cost of 7,500. A topping's surcharge of 5,000 raises the price but
 * adds no cost, unless the recipe or the manual cost includes the topping. The five constants have
 * to stand before `copies`, which reads them as soon as the module loads. Whoever looks up a
 * language there must ask for the object's own keys and have English ready for the rest, as the
 * test with `toString` demands.
 */
const ja: PnlCopy = {
  title: '純利益・売上原価・損益の計算方法',
  intro: '数字はこのレポートからそのまま取得しています。この説明は計算を変えません。',
  scope: '現在の範囲',
  company: 'アクセス可能な会社の店舗',
  period: '期間',
  timezone: 'タイムゾーン',
  sales: '1. POS営業収益',
  gross: '商品総売上',
  discount: '販売割引',
  tax: '商品価格に含まれる税',
  adjustment: '注文ごとの端数／最低値調整',
  netSales: '商品純売上',
  fees: 'サービス・配送・その他料金',
  revenue: 'POS営業収益',
  hpp: '2. 売上原価 HPP / COGS',
  hppFormula: '売上原価 = 保存済み単位原価 × 販売数量の合計',
  hppBasis:
    '単位原価は、選択したレシピ（食材の量 × 食材の単位原価）、または保存済みのオプション・バリエーション・商品の原価です。セットの原価は、選択した構成品の合計です。',
  hppNote:
    'レポートは各注文明細に保存された売上原価を合計します。過去の販売を今日の食材価格で計算し直すことはありません。',
  profit: '3. この損益レポートの純利益',
  profitFormula: '純結果 = 営業収益 − 売上原価 + その他収入 − 営業支出',
  cost: '保存済み売上原価',
  contribution: 'POS営業貢献利益',
  income: '記帳収入',
  expense: '記帳支出',
  result: '営業純結果',
  profitNote: 'ここでの純利益は、記録された営業純結果です。すべての事業費用を差し引いた利益ではありません。',
  details: '変数・原価規則・除外項目',
  netRule:
    '商品純売上は、注文ごとに「小計 − 割引 − 内税」で計算します。ゼロ未満にはなりませんが、保存済みの割引規則が税と料金の後に適用される場合は、マイナスになることがあります。差額があれば、上の調整の行に表示されます。',
  rules: [
    [
      '販売価格と数量',
      '商品総売上は、記録された販売価格 × 請求数量です。選択したバリエーション、会員価格、有料の追加を含みます。会員の割引は販売価格に反映済みで、もう一度差し引くことはありません。',
    ],
    [
      '割引・税・料金',
      '記録された割引は売上を減らし、商品価格に含まれる税は除きます。別に請求する税とチップは営業収益に含みません。記録されたサービス料、配送料、その他の料金は加えます。免除した料金はゼロです。',
    ],
    [
      'レシピ原価',
      'レシピがある場合、単位原価は、明細の価格が決まった時点の「食材の量 × 食材の単位原価」の合計です。オプションのレシピを優先します。なければ選択したバリエーションのレシピが基本レシピに代わり、どちらもなければ商品の基本レシピを使います。',
    ],
    [
      '手動原価・コンボ・0原価',
      'レシピがない場合は、オプションの原価、原価のある最初の選択バリエーションの原価、商品の原価の順に使います。セットの原価は、選択した構成品を数量に応じて合計します。トッピングの原価は、レシピか手動原価に含めてください。販売価格への加算だけでは原価は生じません。原価がない場合はゼロです。無料提供は、収益がなくても原価があります。',
    ],
    [
      '記帳変数',
      'その他収入と営業支出は、帳簿に記録された金額です。家賃、給与、光熱費、プラットフォーム手数料などの事業費用は、帳簿に記録したものだけを計上します。レジの売上を、その他収入として二重に記録しないでください。',
    ],
    [
      '期間・店舗・注文状態',
      '選択した店舗の、支払済みまたは完了した注文だけを計上します。日付は会計を閉じた時刻、なければ保存された更新または作成の時刻です。帳簿の記録は取引日で計上します。どちらも上に表示したタイムゾーンに従います。未会計、取消済み、削除済みの注文は除きます。',
    ],
    [
      '返金と過去の変更',
      '各注文は、現在保存されている状態、金額、原価で計算します。そのため、後の返金や取消が過去の期間を変えることがあります。返金そのものは、その日の別の費用にはなりません。返金の取引レポートとは異なる場合があります。',
    ],
    [
      '自動計上しない項目',
      '現金の受け取り、会員のチャージ、売掛金の返済、在庫金額、仕入れ、在庫調整は加えません。未記録の費用、減価償却、金融費用、所得税は差し引きません。この結果は管理用のレポートで、法定の総勘定元帳ではありません。',
    ],
  ],
};

/** What the card says, by language code. */
export const copies: Readonly<Record<string, PnlCopy>> = { en, id, 'zh-CN': zh, ko, ja };
