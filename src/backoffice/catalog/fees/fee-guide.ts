/*
 * Builds the foldable explanation of how global fees, item fees and taxes combine. `feeGuide`
 * picks one language from the table, pairs each term with its paragraph and puts the note on
 * further influences below them. It reads no fee records or settings, so the text is the same
 * whatever fees exist. The rules it states are carried out elsewhere, and the wording has to
 * follow when they change.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/**
 * Five languages by position: English, Indonesian, Chinese, Korean, Japanese. That is two more
 * than the fee form has, so Korean readers get this guide in their language while the form falls
 * back to English. Apart from the title and the note, entries come in pairs, a heading and the
 * same key with `Text` added, as `item` and `itemText`. The statement that a fee chosen both
 * globally and on the item is charged both ways matches the preview: 10% of 20,000 gives 2,000,
 * and 4,000 once it is also selected.
 */
const GUIDE = {
  title: [
    'How fees & tax work',
    'Cara kerja biaya & pajak',
    '费用与税费如何计算',
    '요금과 세금 계산 방식',
    '料金と税金の仕組み',
  ],
  global: ['Global fees', 'Biaya otomatis', '全局费用', '전체 요금', '全体料金'],
  globalText: [
    'Charged automatically on the bill basis that you choose. Turning the global charge off stops only this automatic part.',
    'Dikenakan otomatis menurut dasar tagihan yang dipilih. Menonaktifkan biaya otomatis hanya menghentikan bagian ini.',
    '按所选的账单基础自动收取。关闭全局收费只会停止这一自动部分。',
    '선택한 계산서 기준에 따라 자동으로 부과됩니다. 전체 부과를 끄면 이 자동 부분만 중지됩니다.',
    '選んだ会計の基準に応じて自動で加算されます。全体への加算をオフにしても、止まるのはこの自動分だけです。',
  ],
  item: ['Item & combo fees', 'Biaya produk & paket', '商品与套餐费用', '상품 및 세트 요금', '商品・セットの料金'],
  itemText: [
    'Chosen in the extra-fee settings of an item or combo, and charged even when the global charge is off. A fee chosen globally and on the item is charged both ways.',
    'Dipilih pada pengaturan biaya tambahan produk atau paket, dan tetap dikenakan walau biaya otomatis nonaktif. Biaya yang berlaku otomatis dan juga dipilih pada produk dikenakan dua kali.',
    '在商品或套餐的附加费设置中选择，即使全局收费关闭也会收取。同一费用若全局与商品都选择，两项都会收取。',
    '상품이나 세트의 추가 요금 설정에서 선택하며, 전체 부과가 꺼져 있어도 부과됩니다. 전체와 상품에 모두 선택된 요금은 양쪽 모두 부과됩니다.',
    '商品やセットの追加料金設定で選び、全体への加算がオフでも加算されます。全体と商品の両方で選んだ料金は、両方とも加算されます。',
  ],
  tax: ['Tax', 'Pajak', '税费', '세금', '税金'],
  taxText: [
    'An enabled global tax applies to taxed items; the Taxed switch of an item takes it out. An item-specific tax must be assigned to its items. Disabling a tax stops it everywhere.',
    'Pajak global yang aktif berlaku untuk item kena pajak; sakelar Dikenakan pajak pada item mengecualikannya. Pajak khusus item harus dipilih pada itemnya. Menonaktifkan pajak menghentikannya di semua tempat.',
    '已启用的全局税适用于应税商品；商品的“计税”开关可将其排除。商品专用税必须分配给相应商品。停用某项税后，所有地方都不再收取。',
    '사용 중인 전체 세금은 과세 상품에 적용되며, 상품의 과세 스위치로 제외할 수 있습니다. 상품별 세금은 해당 상품에 지정해야 합니다. 세금을 끄면 모든 곳에서 중지됩니다.',
    '有効な全体税は課税商品にかかり、商品の「課税」スイッチで除外できます。商品別の税は各商品に割り当てる必要があります。税を無効にすると、すべての場所で止まります。',
  ],
  amounts: ['Amounts', 'Nominal', '金额', '금액', '金額'],
  amountsText: [
    'A percentage works on the eligible selling amount. A fixed global fee counts once per bill, a fixed item or combo fee once per sold unit.',
    'Persentase dihitung dari jumlah penjualan yang dikenakan biaya. Biaya tetap global dihitung sekali per tagihan, biaya tetap produk atau paket per unit terjual.',
    '百分比按适用的销售金额计算。固定全局费用每张账单计一次，固定商品或套餐费用按售出单位计算。',
    '비율은 해당 판매 금액을 기준으로 계산됩니다. 정액 전체 요금은 계산서당 한 번, 정액 상품·세트 요금은 판매 단위마다 부과됩니다.',
    '割合は対象の販売金額にかかります。定額の全体料金は会計ごとに1回、定額の商品・セット料金は販売単位ごとに加算されます。',
  ],
  note: [
    'These settings are for this outlet. Sales settings, rules of sales types and tables, and fees waived at checkout also change the final bill.',
    'Pengaturan ini berlaku untuk outlet ini. Pengaturan penjualan, aturan jenis penjualan dan meja, serta biaya yang dihapus saat pembayaran juga mengubah tagihan akhir.',
    '这些设置仅适用于本门店。销售设置、销售类型和餐桌规则，以及结账时的费用减免，也会影响最终账单。',
    '이 설정은 이 매장에만 적용됩니다. 판매 설정, 판매 유형과 테이블 규칙, 결제 시 면제된 요금도 최종 계산서에 영향을 줍니다.',
    'この設定はこの店舗のものです。販売設定、販売タイプやテーブルのルール、会計時の免除も最終的な会計額に影響します。',
  ],
} satisfies OwnWords<string>;

/** Explains above the list of fees how they add up. */
export function feeGuide(language: string): Markup {
  const words = wordsIn(GUIDE, language);
  // The order of this list is the order on the page. `as const` keeps the names exact, so
  // `amounts` leads to `amountsText` under the type check. A new section needs both entries in the
  // table and its name here, or it won't appear.
  const terms = (['global', 'item', 'tax', 'amounts'] as const).map(
    term => html`<div><dt>${words[term]}</dt><dd>${words[`${term}Text`]}</dd></div>`,
  );
  // Starts unfolded; the title remains as the line to click when the reader folds it away.
  return html`<details class="card fee-guide" data-no-translate open>
    <summary>${words.title}</summary>
    <dl>${raw(terms)}</dl>
    <p class="quiet">${words.note}</p>
  </details>`;
}
