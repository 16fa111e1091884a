/*
 * Holds the wording of the fee form and of the fee sections on items and combos, and hands it out
 * one language at a time. Position decides the language in each entry: English first, then
 * Indonesian, then Chinese, so a new phrase needs its translations in that order. `feeCopy` passes
 * the table to `wordsIn` and returns an object with the same keys, which the form reads as
 * `copy.name` or `copy.intro`. `satisfies` checks the shape of the entries without widening the
 * table, so the exact keys stay known to `FeeCopy`. Several keys are put together from parts
 * elsewhere, which makes their spelling part of the contract.
 */
import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/** What the editor of extra fees says, and the fee sections of items and combos. */
const COPY = {
  name: ['Fee name', 'Nama biaya', '费用名称'],
  namePlaceholder: ['e.g. Service charge', 'Contoh: Biaya layanan', '例如：服务费'],
  value: ['Fee amount', 'Besaran biaya', '费用金额'],
  active: ['Global charge', 'Biaya otomatis pada tagihan', '全局收费'],
  activeHelp: [
    'On: automatically add this fee using the global calculation basis below. Off: stop only the global charge. Fees selected on items or combos are still charged separately.',
    'Aktif: biaya ini otomatis ditambahkan menurut dasar perhitungan global di bawah. Nonaktif: hanya biaya otomatis yang dihentikan. Biaya yang dipilih pada produk atau paket tetap dikenakan secara terpisah.',
    '开启：按下方的全局计算基础自动加收此费用。关闭：仅停止全局收费。在商品或套餐上选择的费用仍会单独收取。',
  ],
  on: [
    'Global charge on — item charges are additional',
    'Biaya otomatis aktif — biaya khusus produk ditambahkan',
    '全局收费已开启——商品费用另行加收',
  ],
  off: [
    'Global charge off — selected item charges still apply',
    'Biaya otomatis nonaktif — biaya khusus produk tetap berlaku',
    '全局收费已关闭——所选商品费用仍会收取',
  ],
  heading: ['How this fee works', 'Cara kerja biaya', '此费用如何计算'],
  intro: [
    'Configure the automatic global charge. Selecting this fee on an item or combo adds another charge.',
    'Atur biaya yang dihitung otomatis pada tagihan. Jika biaya ini juga dipilih pada produk atau paket, biaya khusus produk ditambahkan secara terpisah.',
    '设置自动收取的全局费用。若在商品或套餐上也选择此费用，会再加收一次。',
  ],
  type: ['What is this fee for?', 'Biaya ini untuk apa?', '此费用的用途是什么？'],
  typeHelp: [
    'Service charges appear as service fees in reports and can be included in the taxable base. Other charges are reported as other fees. This does not change the fee name shown on the receipt.',
    'Biaya layanan tampil sebagai biaya layanan dalam laporan dan dapat termasuk dalam dasar pengenaan pajak. Biaya lain dilaporkan sebagai biaya lainnya. Nama biaya pada struk tidak berubah.',
    '服务费在报表中列为服务费，并可计入应税基数。其他费用列为其他费用。这不会改变小票上显示的费用名称。',
  ],
  service: ['Service charge', 'Biaya layanan', '服务费'],
  other: ['Other extra charge', 'Biaya tambahan lainnya', '其他附加费'],
  tax: ['Existing tax', 'Pajak yang sudah ada', '现有税费'],
  tip: ['Existing tip', 'Tip yang sudah ada', '现有小费'],
  serviceHint: [
    'For service, such as a restaurant service charge.',
    'Untuk layanan, misalnya biaya layanan restoran.',
    '用于服务，例如餐厅服务费。',
  ],
  otherHint: [
    'For other charges, such as packaging.',
    'Untuk biaya lain, misalnya kemasan.',
    '用于其他收费，例如包装费。',
  ],
  taxHint: [
    'This existing charge is classified as tax.',
    'Biaya yang sudah ada ini dikategorikan sebagai pajak.',
    '此现有费用归类为税费。',
  ],
  tipHint: [
    'This existing charge keeps its tip classification.',
    'Biaya yang sudah ada ini tetap dikategorikan sebagai tip.',
    '此现有费用保留小费分类。',
  ],
  calculation: ['How is the amount calculated?', 'Bagaimana biaya dihitung?', '金额如何计算？'],
  calculationHelp: [
    'Percentage: multiply the eligible bill amount by the rate. Fixed amount: charge a set rupiah amount once, or per sold unit when the fee is assigned to specific items.',
    'Persentase: jumlah tagihan yang dikenakan biaya dikalikan tarif. Nominal tetap: jumlah rupiah tertentu dikenakan sekali, atau per unit terjual jika biaya dipilih pada produk tertentu.',
    '百分比：适用的账单金额乘以费率。固定金额：按固定的印尼盾金额收取一次；若分配给特定商品，则按售出单位收取。',
  ],
  percentage: ['Percentage of the bill (%)', 'Persentase dari tagihan (%)', '账单百分比 (%)'],
  fixed: ['Fixed amount (Rp)', 'Nominal tetap (Rp)', '固定金额 (Rp)'],
  percentageHint: [
    'For example, 5% of Rp100,000 is Rp5,000.',
    'Contoh: 5% dari Rp100.000 adalah Rp5.000.',
    '例如：Rp100,000 的 5% 为 Rp5,000。',
  ],
  fixedHint: [
    'For example, Rp5,000 is a set charge, regardless of price.',
    'Contoh: Rp5.000 tetap, berapa pun harga itemnya.',
    '例如：无论价格多少，固定收取 Rp5,000。',
  ],
  scope: ['Which amount does it apply to?', 'Dikenakan pada jumlah yang mana?', '适用于哪部分金额？'],
  scopeHelp: [
    'This changes only the global charge. Whole bill and All items use the item subtotal; Taxed items only excludes tax-exempt items. Item/combo selections add a separate charge on those units, regardless of this global basis. Discounts follow sales settings; delivery fees are separate.',
    'Ini hanya mengubah biaya otomatis. Seluruh tagihan dan Semua item memakai subtotal item; Hanya item kena pajak tidak menghitung item bebas pajak. Biaya yang dipilih pada produk atau paket ditambahkan pada unit tersebut, apa pun dasar global ini. Diskon mengikuti pengaturan penjualan; ongkir dihitung terpisah.',
    '此项仅影响全局收费。“整张账单”和“所有商品”按商品小计计算；“仅应税商品”不含免税商品。在商品或套餐上选择的费用会对这些单位另行加收，与此全局基础无关。折扣按销售设置处理；配送费另计。',
  ],
  order: ['Whole bill', 'Seluruh tagihan', '整张账单'],
  all: ['All items', 'Semua item', '所有商品'],
  taxable: ['Taxed items only', 'Hanya item kena pajak', '仅应税商品'],
  orderHint: [
    'Based on the bill’s items. Delivery fees are separate.',
    'Berdasarkan item pada tagihan. Ongkir dihitung terpisah.',
    '按账单中的商品计算。配送费另计。',
  ],
  allHint: [
    'Global charge on every item; the same basis as Whole bill.',
    'Biaya global untuk semua item; dasarnya sama dengan Seluruh tagihan.',
    '对每件商品全局收费；计算基础与“整张账单”相同。',
  ],
  taxableHint: [
    'Global charge only on items with Taxed turned on. Selected item fees are separate.',
    'Biaya global hanya untuk item kena pajak. Biaya item terpilih dihitung terpisah.',
    '仅对已开启计税的商品全局收费。所选商品费用另计。',
  ],
  example: ['Example', 'Contoh', '示例'],
  sample: [
    'On an eligible item amount of Rp100,000',
    'Untuk jumlah item yang dikenakan biaya Rp100.000',
    '适用商品金额为 Rp100,000 时',
  ],
  fixedBound: [
    'The global fixed fee applies once per bill. Selecting it on an item or combo adds the fixed amount per sold unit.',
    'Biaya tetap global dikenakan sekali per tagihan. Jika dipilih pada item atau paket, biaya tetap ditambahkan per unit terjual.',
    '全局固定费用每张账单收取一次。若在商品或套餐上选择，则按售出单位加收固定金额。',
  ],
  inactiveExample: [
    'Global charging is off. Fees selected on items or combos still apply.',
    'Biaya global nonaktif. Biaya yang dipilih pada item atau paket tetap berlaku.',
    '全局收费已关闭。在商品或套餐上选择的费用仍会收取。',
  ],
  help: ['Help', 'Bantuan', '帮助'],
  saving: [
    'Save changes to apply these settings.',
    'Simpan perubahan untuk menerapkan pengaturan.',
    '保存更改后设置生效。',
  ],
  additional: ['Additional item charge', 'Biaya tambahan khusus produk', '商品附加费'],
  globalOn: ['Global charge also applies', 'Biaya otomatis tagihan juga dikenakan', '同时收取全局费用'],
  globalOff: ['Global charge off', 'Biaya otomatis tagihan nonaktif', '全局收费已关闭'],
  additive: [
    'Selected fees are additional to global fees. Selecting the same fee charges both global + item.',
    'Biaya yang dipilih untuk produk ditambahkan ke biaya otomatis tagihan. Jika memilih biaya yang sama, keduanya dikenakan; bukan saling menggantikan.',
    '所选费用在全局费用之外加收。选择同一费用时，全局与商品两项都会收取。',
  ],
  preview: [
    'One-unit checkout example, before discounts',
    'Contoh pembayaran satu unit, sebelum diskon',
    '单件结账示例（折扣前）',
  ],
  generalPreview: [
    'General price incl. global + selected charges',
    'Harga umum + biaya otomatis + biaya khusus produk',
    '普通价，含全局及所选费用',
  ],
  memberPreview: [
    'Member price incl. global + selected charges',
    'Harga member + biaya otomatis + biaya khusus produk',
    '会员价，含全局及所选费用',
  ],
  none: ['No charges apply', 'Tidak ada biaya yang dikenakan', '无需收费'],
  adds: ['Added charges', 'Biaya ditambahkan', '加收费用'],
  channel: [
    'Sales-type fee — only on its assigned channel',
    'Biaya jenis penjualan — hanya pada saluran yang ditetapkan',
    '销售类型费用——仅用于指定渠道',
  ],
  // The names of a fee in other languages stand in the same form.
  languages: ['Additional languages', 'Bahasa tambahan', '其他语言'],
  languagesHint: [
    'Mandarin, Korean and Japanese names and descriptions',
    'Nama dan deskripsi dalam bahasa Mandarin, Korea, dan Jepang',
    '中文、韩文和日文名称及说明',
  ],
} satisfies OwnWords<string>;

/**
 * Turns the table into plain strings for one language: `feeCopy('id').percentage` is 'Persentase
 * dari tagihan (%)'. There is no Korean or Japanese column, and for 'ko' the form's test expects
 * the English sentence. Some phrases are joined to figures, so their punctuation matters: `sample`
 * is followed by a colon and the sum, as in "On an eligible item amount of Rp100,000: 5% =
 * Rp5,000.", and must not end in a full stop, while `fixedBound` stands as a sentence of its own
 * after "Rp25.000.". The amount in `sample` is written out by hand and has to agree with the
 * constant `SAMPLE` that the form calculates with.
 */
export const feeCopy = (language: string) => wordsIn(COPY, language);
/**
 * Derived from the function, so a phrase added to the table is known here without a second
 * declaration. The form depends on this for the keys it builds. An explained setting needs its own
 * key and one ending in `Help`, as `scope` and `scopeHelp`. A fee type needs its label and one
 * ending in `Hint`, as `service` and `serviceHint`. A scope goes through `SCOPES` first:
 * `taxable_items` becomes `taxable`, then `taxableHint`. If one of a pair is renamed or removed,
 * the form no longer passes the type check, instead of showing an empty hint.
 */
export type FeeCopy = ReturnType<typeof feeCopy>;
