/** What a poster says; letters in braces stand for the offer's own figures. */
export interface PosterTexts {
  buy: string;
  amount: string;
  percentage: string;
  /** In place of a condition that still lacks its figures. */
  incomplete?: string;
  member: string;
  chosenGifts: string;
  cheapestGifts: string;
  everyNth: string;
  eachFull: string;
  spend: string;
  enjoy: string;
  limit: string;
  maximum: string;
  cashier: string;
  delivery: string;
  outlet: string;
  paused: string;
  everyDay: string;
  noDays: string;
  /** Sunday first. */
  days: readonly string[];
  now: string;
  noEnd: string;
  title: string;
  promotion: string;
  place: string;
  loading: string;
}

const english: PosterTexts = {
  buy: 'Buy {b} Free {f}',
  amount: 'Rp {v} OFF',
  percentage: '{v}% OFF',
  member: 'Members: buy {q} qualifying item(s) earlier today',
  chosenGifts: 'Buy qualifying items and receive the selected gift items free',
  cheapestGifts: 'Free items are the lowest-priced eligible items',
  everyNth: 'Enjoy {D} on every {nth} eligible item',
  eachFull: 'Each full Rp {m} earns {D}',
  spend: 'Spend Rp {m} to enjoy {D}',
  enjoy: 'Spend to enjoy {D}',
  limit: 'Limit {l} application(s)',
  maximum: 'Maximum discount Rp {x}',
  cashier: 'Cashier only',
  delivery: 'Delivery only',
  outlet: 'At the outlet',
  paused: 'Promotion paused',
  everyDay: 'All Week.',
  noDays: 'Choose promotion days',
  days: ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'],
  now: 'Now',
  noEnd: 'No end date',
  title: '{name} promotion poster · {outlet}',
  promotion: 'Promotion',
  place: 'Outlet',
  loading: 'Loading QR…',
};

const indonesian: PosterTexts = {
  buy: 'Beli {b}, gratis {f}',
  amount: 'Potongan Rp {v}',
  percentage: 'Diskon {v}%',
  incomplete: 'Lengkapi nilai diskon dan syarat belanja untuk melihat pratinjau.',
  member: 'Member: sudah melunasi {q} produk syarat promo hari ini',
  chosenGifts: 'Beli produk yang disyaratkan, dapatkan produk gratis terpilih',
  cheapestGifts: 'Produk gratis dipilih dari produk promo termurah',
  everyNth: '{D} untuk setiap produk promo ke-{n}',
  eachFull: 'Setiap belanja Rp {m}, {d}',
  spend: 'Belanja minimal Rp {m}, {d}',
  enjoy: 'Nikmati {d}',
  limit: 'Maksimum {l} kali per pesanan',
  maximum: 'Diskon maksimal Rp {x}',
  cashier: 'Khusus kasir',
  delivery: 'Khusus pengantaran',
  outlet: 'Di outlet',
  paused: 'Promo dijeda',
  everyDay: 'Berlaku setiap hari',
  noDays: 'Pilih hari berlakunya promo',
  days: ['Min', 'Sen', 'Sel', 'Rab', 'Kam', 'Jum', 'Sab'],
  now: 'Mulai sekarang',
  noEnd: 'Tanpa tanggal akhir',
  title: 'Poster promo: {name} · {outlet}',
  promotion: 'Promo',
  place: 'Outlet',
  loading: 'Memuat QR…',
};

const chinese: PosterTexts = {
  buy: '买{b}赠{f}',
  amount: '减 Rp {v}',
  percentage: '减免{v}%',
  incomplete: '请填写优惠金额及消费条件以查看预览。',
  member: '会员须在当天较早时已购买并结清{q}件指定商品',
  chosenGifts: '购买指定商品，即赠送所选赠品',
  cheapestGifts: '赠品为符合条件的最低价商品',
  everyNth: '每第{n}件适用商品{D}',
  eachFull: '每满 Rp {m}，{D}',
  spend: '消费满 Rp {m}，{D}',
  enjoy: '享受{D}',
  limit: '每单最多优惠{l}次',
  maximum: '优惠上限 Rp {x}',
  cashier: '仅收银台可用',
  delivery: '仅限配送',
  outlet: '仅限门店',
  paused: '促销已暂停',
  everyDay: '每天适用',
  noDays: '请选择适用日期',
  days: ['周日', '周一', '周二', '周三', '周四', '周五', '周六'],
  now: '即日起',
  noEnd: '不设结束日期',
  title: '促销海报：{name} · {outlet}',
  promotion: '促销',
  place: '门店',
  loading: '正在加载二维码…',
};

export function posterTexts(language: string | undefined): PosterTexts {
  if (language === 'id') return indonesian;
  return language === 'zh-CN' ? chinese : english;
}

/** Without a figure, the blank beside it goes as well. */
export function fillIn(text: string, figures: Record<string, string>): string {
  return text
    .replace(/\{(\w+)\}/g, (_all, name: string) => figures[name] ?? '')
    .replace(/ {2,}/g, ' ')
    .trim();
}
