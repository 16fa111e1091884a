import { type OwnWords, wordsIn } from '../../../shared/texts/own-words';

/** What a poster says; names in braces stand for the offer's own figures, {D} and {d} for its headline. */
const WORDS = {
  buy: ['Buy {b} Free {f}', 'Beli {b}, gratis {f}', '买{b}赠{f}'],
  amount: ['Rp {v} OFF', 'Potongan Rp {v}', '减 Rp {v}'],
  percentage: ['{v}% OFF', 'Diskon {v}%', '减免{v}%'],
  // In place of a condition that still lacks its figures.
  incomplete: [
    '',
    'Lengkapi nilai diskon dan syarat belanja untuk melihat pratinjau.',
    '请填写优惠金额及消费条件以查看预览。',
  ],
  member: [
    'Members: buy {q} qualifying item(s) earlier today',
    'Member: sudah melunasi {q} produk syarat promo hari ini',
    '会员须在当天较早时已购买并结清{q}件指定商品',
  ],
  chosenGifts: [
    'Buy qualifying items and receive the selected gift items free',
    'Beli produk yang disyaratkan, dapatkan produk gratis terpilih',
    '购买指定商品，即赠送所选赠品',
  ],
  cheapestGifts: [
    'Free items are the lowest-priced eligible items',
    'Produk gratis dipilih dari produk promo termurah',
    '赠品为符合条件的最低价商品',
  ],
  everyNth: ['Enjoy {D} on every {nth} eligible item', '{D} untuk setiap produk promo ke-{n}', '每第{n}件适用商品{D}'],
  eachFull: ['Each full Rp {m} earns {D}', 'Setiap belanja Rp {m}, {d}', '每满 Rp {m}，{D}'],
  spend: ['Spend Rp {m} to enjoy {D}', 'Belanja minimal Rp {m}, {d}', '消费满 Rp {m}，{D}'],
  enjoy: ['Spend to enjoy {D}', 'Nikmati {d}', '享受{D}'],
  limit: ['Limit {l} application(s)', 'Maksimum {l} kali per pesanan', '每单最多优惠{l}次'],
  maximum: ['Maximum discount Rp {x}', 'Diskon maksimal Rp {x}', '优惠上限 Rp {x}'],
  cashier: ['Cashier only', 'Khusus kasir', '仅收银台可用'],
  delivery: ['Delivery only', 'Khusus pengantaran', '仅限配送'],
  outlet: ['At the outlet', 'Di outlet', '仅限门店'],
  paused: ['Promotion paused', 'Promo dijeda', '促销已暂停'],
  everyDay: ['All Week.', 'Berlaku setiap hari', '每天适用'],
  noDays: ['Choose promotion days', 'Pilih hari berlakunya promo', '请选择适用日期'],
  days: ['Sun Mon Tue Wed Thu Fri Sat', 'Min Sen Sel Rab Kam Jum Sab', '周日 周一 周二 周三 周四 周五 周六'],
  now: ['Now', 'Mulai sekarang', '即日起'],
  noEnd: ['No end date', 'Tanpa tanggal akhir', '不设结束日期'],
  title: ['{name} promotion poster · {outlet}', 'Poster promo: {name} · {outlet}', '促销海报：{name} · {outlet}'],
  promotion: ['Promotion', 'Promo', '促销'],
  place: ['Outlet', 'Outlet', '门店'],
  loading: ['Loading QR…', 'Memuat QR…', '正在加载二维码…'],
} as const satisfies OwnWords<string>;

/**
 * The keys follow WORDS, so a new entry there is at once part of this type, and a misspelt one in
 * the drawing code does not compile.
 */
export type PosterTexts = Readonly<Record<keyof typeof WORDS, string>>;

/**
 * Reduces each entry to the one text of the given language. Callers pass codes such as "en", "id"
 * and "zh-CN", and leaving the language out gives English.
 */
export function posterTexts(language = 'en'): PosterTexts {
  return wordsIn(WORDS, language);
}

/** Without a figure, the blank beside it goes as well. */
export function fillIn(text: string, figures: Record<string, string>): string {
  // "Rp {v} OFF" with an empty v becomes "Rp  OFF", and then "Rp OFF" once the doubled blank
  // shrinks. A name that has no figure is dropped in the same way. The figures go in through a
  // function, so a "$" in a promotion's name has no special meaning, and in a single pass, so
  // braces inside an inserted name are not filled in turn. Blanks are tidied after the filling,
  // which means that doubled blanks within an inserted name shrink too.
  return text
    .replace(/\{(\w+)\}/g, (_all, name: string) => figures[name] ?? '')
    .replace(/ {2,}/g, ' ')
    .trim();
}
