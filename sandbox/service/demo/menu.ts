/** What the café sells, as its menu card has it. `catalog.ts` makes the service's records of it. */

export interface Course {
  name: string;
  en: string;
  zh: string;
  colour: string;
  /** The course above it. */
  within?: string;
}

export interface Dish {
  name: string;
  price: number;
  /** A motif and its colouring, see `pictures.ts`. */
  picture: string;
  about: string;
  /** Sizes with a price of their own; the first one costs `price`. */
  sizes?: Record<string, number>;
  /** Packs with a price of their own, one of which must be chosen. */
  packs?: Record<string, number>;
  /** Names of `choices`. */
  ask?: string[];
  extras?: keyof typeof extraSets;
  /** What members pay. */
  member?: number;
  /** What it costs to make; a third of the price when missing. */
  cost?: number;
  /** Sold over the counter with a barcode, from a counted stock. */
  stock?: number;
  recommended?: true;
  seasonal?: true;
  soldOut?: true;
  /** Sold by weight: `price` is for this many grams. */
  grams?: number;
  /** Sold by time: `price` is for this many minutes. */
  minutes?: number;
  /** Never discounted. */
  fixedPrice?: true;
  /** Outlets that don't have it. */
  notAt?: string;
}

// biome-ignore format: one course a line
export const courses: Course[] = [
  { name: 'Kopi', en: 'Coffee', zh: '咖啡', colour: '#7a4b2a' },
  { name: 'Panas', en: 'Hot', zh: '热饮', colour: '#a4552c', within: 'Kopi' },
  { name: 'Dingin', en: 'Iced', zh: '冷饮', colour: '#2f7fb3', within: 'Kopi' },
  { name: 'Teh', en: 'Tea', zh: '茶', colour: '#4f7d3a' },
  { name: 'Makanan', en: 'Food', zh: '主食', colour: '#b3541e' },
  { name: 'Nasi', en: 'Rice', zh: '米饭', colour: '#b98a1d', within: 'Makanan' },
  { name: 'Mie & Kuah', en: 'Noodles & soups', zh: '面与汤', colour: '#b5651d', within: 'Makanan' },
  { name: 'Sate & Sayur', en: 'Satay & greens', zh: '沙爹与蔬菜', colour: '#5d7f2b', within: 'Makanan' },
  { name: 'Camilan', en: 'Snacks', zh: '小吃', colour: '#c17a12' },
  { name: 'Roti', en: 'Bread & cake', zh: '面包与糕点', colour: '#9c6b35' },
  { name: 'Paket', en: 'Sets', zh: '套餐', colour: '#0969b5' },
  { name: 'Minuman Segar', en: 'Juices & coolers', zh: '果汁与冷饮', colour: '#d08a13' },
  { name: 'Oleh-Oleh', en: 'To take home', zh: '伴手礼', colour: '#6b4a8c' },
  { name: 'Ruang', en: 'Rooms', zh: '包间', colour: '#547086' },
];

const cup = (regular: number) => ({ Reguler: regular, Besar: regular + 4_000 });
const glass = (regular: number) => ({ Reguler: regular, Besar: regular + 2_000 });

// biome-ignore format: one dish a line
export const dishes: Record<string, Dish[]> = {
  Panas: [
    { name: 'Kopi Tubruk Gayo', price: 18_000, picture: 'cup-kopi', about: 'Bubuk kopi Gayo diseduh langsung di cangkir, pekat dan harum.', sizes: cup(18_000), ask: ['Gula'], extras: 'kopi' },
    { name: 'Kopi Tubruk Toraja', price: 19_000, picture: 'cup-kopi', about: 'Kopi Toraja dengan aroma rempah dan cokelat pahit.', sizes: cup(19_000), ask: ['Gula'], extras: 'kopi' },
    { name: 'Cappuccino', price: 28_000, picture: 'cup-susu', about: 'Espresso ganda dengan busa susu tebal.', ask: ['Gula'], extras: 'kopi', member: 25_000 },
    { name: 'Caffè Latte', price: 28_000, picture: 'cup-susu', about: 'Espresso lembut dengan susu hangat.', ask: ['Gula'], extras: 'kopi', member: 25_000 },
    { name: 'Espresso', price: 18_000, picture: 'cup-kopi', about: 'Campuran Gayo dan Kintamani, disajikan singkat dan tebal.', cost: 5_500 },
    { name: 'Americano', price: 22_000, picture: 'cup-kopi', about: 'Espresso dengan air panas, ringan dan bersih.', ask: ['Gula'], extras: 'kopi' },
    { name: 'Kopi Susu Panas', price: 20_000, picture: 'cup-susu', about: 'Kopi robusta Lampung dengan susu kental manis.', extras: 'kopi' },
    { name: 'Kopi Jahe', price: 21_000, picture: 'cup-rempah', about: 'Kopi tubruk dengan jahe bakar dan gula aren.', ask: ['Gula'] },
    { name: 'Flat White', price: 29_000, picture: 'cup-susu', about: 'Ristretto ganda dengan susu halus.', extras: 'kopi' },
    { name: 'V60 Kintamani', price: 34_000, picture: 'pot-kopi', about: 'Seduh manual biji Kintamani, segar seperti jeruk Bali.', cost: 12_000 },
  ],
  Dingin: [
    { name: 'Es Kopi Susu Nusantara', price: 22_000, picture: 'glass-kopisusu', about: 'Andalan kami: espresso, susu segar dan gula aren dari Banyumas.', sizes: glass(22_000), ask: ['Gula', 'Es'], extras: 'kopi', recommended: true },
    { name: 'Es Kopi Gula Aren', price: 24_000, picture: 'glass-kopisusu', about: 'Lebih banyak gula aren, lebih legit.', sizes: glass(24_000), ask: ['Gula', 'Es'], extras: 'kopi' },
    { name: 'Es Kopi Pandan', price: 25_000, picture: 'glass-pandan', about: 'Kopi susu dengan sirup pandan buatan sendiri.', sizes: glass(25_000), ask: ['Gula', 'Es'], extras: 'kopi' },
    { name: 'Es Kopi Klepon', price: 27_000, picture: 'glass-pandan', about: 'Rasa klepon: pandan, kelapa parut dan gula merah.', ask: ['Gula', 'Es'], extras: 'kopi', seasonal: true },
    { name: 'Es Americano', price: 23_000, picture: 'glass-kopi', about: 'Espresso ganda di atas es batu.', sizes: glass(23_000), ask: ['Gula', 'Es'], extras: 'kopi' },
    { name: 'Es Latte', price: 29_000, picture: 'glass-kopisusu', about: 'Espresso dengan susu dingin.', ask: ['Gula', 'Es'], extras: 'kopi', member: 26_000 },
    { name: 'Cold Brew Bali', price: 30_000, picture: 'bottle-kopi', about: 'Diseduh dingin selama 18 jam.', ask: ['Es'], cost: 9_000 },
    { name: 'Es Kopi Alpukat', price: 32_000, picture: 'glass-alpukat', about: 'Alpukat mentega, espresso dan cokelat.', ask: ['Gula'], extras: 'kopi' },
    { name: 'Es Kopi Kelapa', price: 28_000, picture: 'glass-kopi', about: 'Espresso dengan air kelapa muda.', ask: ['Es'] },
  ],
  Teh: [
    { name: 'Teh Tarik', price: 16_000, picture: 'cup-teh', about: 'Teh hitam dan susu, ditarik sampai berbusa.', ask: ['Suhu', 'Gula'], extras: 'teh' },
    { name: 'Matcha Latte', price: 32_000, picture: 'cup-matcha', about: 'Matcha dengan susu segar.', ask: ['Suhu', 'Gula'], extras: 'teh', recommended: true },
    { name: 'Teh Poci Melati', price: 15_000, picture: 'pot-teh', about: 'Teh melati Tegal dalam poci tanah liat, dengan gula batu.' },
    { name: 'Es Teh Manis', price: 10_000, picture: 'glass-teh', about: 'Teh melati dingin dan manis.', sizes: glass(10_000), ask: ['Gula', 'Es'], extras: 'teh' },
    { name: 'Es Teh Lemon Serai', price: 17_000, picture: 'glass-teh', about: 'Teh hitam, lemon dan serai memar.', ask: ['Gula', 'Es'], extras: 'teh' },
    { name: 'Es Teh Leci', price: 20_000, picture: 'glass-leci', about: 'Teh dingin dengan tiga butir leci.', ask: ['Gula', 'Es'], extras: 'teh' },
    { name: 'Wedang Jahe', price: 16_000, picture: 'cup-rempah', about: 'Jahe merah bakar, serai dan gula aren.', ask: ['Gula'] },
    { name: 'Wedang Uwuh', price: 18_000, picture: 'cup-uwuh', about: 'Rempah Imogiri: secang, cengkih, kayu manis.', ask: ['Gula'] },
  ],
  Nasi: [
    { name: 'Nasi Goreng Kampung', price: 38_000, picture: 'plate-nasigoreng', about: 'Terasi, teri Medan, kangkung dan telur mata sapi.', ask: ['Pedas'], extras: 'makan', recommended: true },
    { name: 'Nasi Goreng Seafood', price: 46_000, picture: 'plate-nasigoreng', about: 'Udang, cumi dan bakso ikan.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Nasi Uduk Betawi', price: 36_000, picture: 'plate-nasi', about: 'Nasi santan dengan ayam goreng, semur tahu dan sambal kacang.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Nasi Ayam Geprek', price: 37_000, picture: 'chicken-ayam', about: 'Ayam renyah digeprek dengan sambal bawang.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Nasi Rendang Padang', price: 49_000, picture: 'plate-rendang', about: 'Rendang sapi dimasak delapan jam, daun singkong, sambal hijau.', extras: 'makan', member: 45_000 },
    { name: 'Nasi Bakar Cakalang', price: 41_000, picture: 'leaf-nasi', about: 'Nasi berbumbu dan cakalang suwir, dibakar dalam daun pisang.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Nasi Gudeg Jogja', price: 43_000, picture: 'plate-rendang', about: 'Gudeg nangka muda, krecek, telur pindang dan ayam opor.', extras: 'makan', notAt: 'Kemang' },
    { name: 'Nasi Kuning Manado', price: 39_000, picture: 'plate-nasikuning', about: 'Nasi kuning, cakalang pedas dan abon.', ask: ['Pedas'], extras: 'makan' },
  ],
  'Mie & Kuah': [
    { name: 'Mie Goreng Jawa', price: 36_000, picture: 'noodles-mie', about: 'Mie telur digoreng di atas arang, dengan ayam dan kol.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Soto Ayam Lamongan', price: 34_000, picture: 'bowl-soto', about: 'Kuah kuning, soun, telur dan taburan koya.', extras: 'makan' },
    { name: 'Mie Ayam Jamur', price: 33_000, picture: 'bowl-mie', about: 'Mie kenyal, ayam kecap dan jamur merang.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Soto Betawi', price: 45_000, picture: 'bowl-santan', about: 'Daging sapi dalam kuah santan dan susu.', extras: 'makan' },
    { name: 'Bakso Malang', price: 35_000, picture: 'bowl-bakso', about: 'Bakso sapi, tahu, siomay dan pangsit goreng.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Rawon Surabaya', price: 46_000, picture: 'bowl-rawon', about: 'Sup daging hitam dengan kluwek, tauge pendek dan telur asin.', extras: 'makan' },
    { name: 'Sup Buntut', price: 68_000, picture: 'bowl-soto', about: 'Buntut sapi empuk, wortel, kentang dan emping.', extras: 'makan', member: 62_000, notAt: 'Kemang' },
    { name: 'Bihun Goreng', price: 34_000, picture: 'noodles-mie', about: 'Bihun tipis dengan sayur dan telur.', ask: ['Pedas'], extras: 'makan' },
  ],
  'Sate & Sayur': [
    { name: 'Sate Ayam Madura', price: 42_000, picture: 'skewer-sate', about: 'Sepuluh tusuk dengan bumbu kacang dan lontong.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Gado-Gado Betawi', price: 32_000, picture: 'plate-sayur', about: 'Sayur rebus, tahu, tempe dan bumbu kacang ulek.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Ayam Bakar Taliwang', price: 45_000, picture: 'chicken-ayam', about: 'Ayam kampung bakar dengan pelecing kangkung.', ask: ['Pedas'], extras: 'makan' },
    { name: 'Karedok', price: 28_000, picture: 'plate-sayur', about: 'Sayur mentah segar dengan bumbu kacang kencur.', ask: ['Pedas'] },
    { name: 'Sate Lilit Bali', price: 44_000, picture: 'skewer-sate', about: 'Ikan cincang berbumbu pada batang serai.', extras: 'makan' },
    { name: 'Ikan Bakar Jimbaran', price: 21_000, picture: 'fish-bakar', about: 'Kakap merah bakar, dihitung per 100 gram.', grams: 100, fixedPrice: true },
  ],
  Camilan: [
    { name: 'Pisang Goreng Madu', price: 19_000, picture: 'basket-pisang', about: 'Pisang raja, renyah di luar, dengan madu hutan.', extras: 'roti', recommended: true },
    { name: 'Singkong Keju', price: 20_000, picture: 'basket-singkong', about: 'Singkong goreng merekah dengan keju parut.' },
    { name: 'Tempe Mendoan', price: 18_000, picture: 'basket-tempe', about: 'Lima lembar tempe tipis dengan sambal kecap.' },
    { name: 'Tahu Isi', price: 17_000, picture: 'basket-tempe', about: 'Tahu berisi sayur dan soun, dengan cabai rawit.' },
    { name: 'Cireng Rujak', price: 19_000, picture: 'basket-singkong', about: 'Aci goreng kenyal dengan bumbu rujak.' },
    { name: 'Kentang Goreng', price: 24_000, picture: 'basket-kentang', about: 'Kentang goreng dengan garam bawang.' },
    { name: 'Lumpia Semarang', price: 26_000, picture: 'basket-lumpia', about: 'Dua lumpia rebung dan udang dengan saus kental.' },
    { name: 'Batagor Bandung', price: 27_000, picture: 'basket-lumpia', about: 'Bakso tahu goreng dengan bumbu kacang.', ask: ['Pedas'] },
    { name: 'Klepon', price: 15_000, picture: 'cake-klepon', about: 'Enam butir ketan pandan berisi gula merah.' },
  ],
  Roti: [
    { name: 'Roti Bakar Cokelat Keju', price: 24_000, picture: 'bread-cokelat', about: 'Roti tebal Bandung dengan meses dan keju.', extras: 'roti' },
    { name: 'Croissant Almond', price: 29_000, picture: 'bread-croissant', about: 'Dipanggang setiap pagi, dengan krim almond.', soldOut: true },
    { name: 'Roti Bakar Srikaya', price: 22_000, picture: 'bread-srikaya', about: 'Selai srikaya pandan dan mentega dingin.', extras: 'roti' },
    { name: 'Croissant Mentega', price: 24_000, picture: 'bread-croissant', about: 'Berlapis dan renyah.' },
    { name: 'Bika Ambon', price: 21_000, picture: 'slice-bika', about: 'Kue bersarang dari Medan, harum daun jeruk.' },
    { name: 'Bolu Pandan', price: 18_000, picture: 'slice-pandan', about: 'Bolu lembut dengan santan dan pandan.' },
    { name: 'Kue Lumpur', price: 12_000, picture: 'cake-bika', about: 'Kue kentang dan santan dengan kismis, dua buah.' },
  ],
  'Minuman Segar': [
    { name: 'Es Jeruk Peras', price: 20_000, picture: 'glass-jeruk', about: 'Jeruk Pontianak diperas saat dipesan.', ask: ['Gula', 'Es'] },
    { name: 'Air Mineral', price: 9_000, picture: 'bottle-air', about: 'Botol 600 ml.', cost: 3_500, stock: 184, fixedPrice: true },
    { name: 'Jus Alpukat', price: 26_000, picture: 'glass-alpukat', about: 'Alpukat mentega dengan susu cokelat.', ask: ['Gula'] },
    { name: 'Jus Mangga', price: 25_000, picture: 'glass-jeruk', about: 'Mangga harum manis, tanpa air.', ask: ['Gula'], seasonal: true },
    { name: 'Es Kelapa Muda', price: 24_000, picture: 'glass-kelapa', about: 'Kelapa muda dengan sirup jeruk nipis.', ask: ['Gula', 'Es'], seasonal: true },
    { name: 'Es Cincau Hijau', price: 19_000, picture: 'glass-pandan', about: 'Cincau daun, santan dan gula aren.', ask: ['Es'] },
    { name: 'Cokelat Panas', price: 27_000, picture: 'cup-cokelat', about: 'Cokelat Sulawesi 65 % dengan susu.', extras: 'kopi' },
    { name: 'Soda Markisa', price: 24_000, picture: 'glass-markisa', about: 'Markisa Berastagi dan air soda.', ask: ['Es'] },
  ],
  'Oleh-Oleh': [
    { name: 'Biji Kopi Gayo', price: 85_000, picture: 'bag-kopi', about: 'Sangrai sedang, disangrai setiap Senin.', packs: { '200 g': 85_000, '500 g': 195_000 }, ask: ['Giling'], cost: 48_000 },
    { name: 'Biji Kopi Toraja', price: 92_000, picture: 'bag-toraja', about: 'Sangrai gelap, rasa cokelat dan rempah.', packs: { '200 g': 92_000, '500 g': 210_000 }, ask: ['Giling'], cost: 53_000 },
    { name: 'Kopi Saring Isi 5', price: 65_000, picture: 'bag-saring', about: 'Lima kantong kopi saring untuk di rumah.', cost: 31_000, stock: 26 },
    { name: 'Gula Aren Cair', price: 45_000, picture: 'bottle-aren', about: 'Gula aren Banyumas, botol 250 ml.', cost: 22_000, stock: 14 },
    { name: 'Keripik Tempe', price: 28_000, picture: 'bag-tempe', about: 'Keripik tempe daun jeruk, 150 g.', cost: 15_000, stock: 3 },
    { name: 'Tumbler Nusantara', price: 165_000, picture: 'bottle-tumbler', about: 'Baja tahan karat, 350 ml, motif kawung.', cost: 92_000, stock: 9, member: 149_000 },
  ],
  Ruang: [
    { name: 'Ruang Rapat Borobudur', price: 75_000, picture: 'room-rapat', about: 'Untuk delapan orang, dengan layar dan papan tulis; per jam.', minutes: 60, cost: 0, fixedPrice: true },
  ],
};

export interface Choice {
  required?: true;
  several?: true;
  en: string;
  /** Each value with its English, Chinese, Korean and Japanese name. */
  values: Record<string, [en: string, zh: string, ko: string, ja: string]>;
}

/** What the guest may choose without a change of price. */
export const choices: Record<string, Choice> = {
  Gula: {
    en: 'Sugar',
    values: {
      Normal: ['Normal sugar', '正常糖', '보통 당도', '甘さ普通'],
      'Kurang manis': ['Less sugar', '少糖', '덜 달게', '甘さ控えめ'],
      'Tanpa gula': ['No sugar', '无糖', '무가당', '砂糖なし'],
    },
  },
  Es: {
    en: 'Ice',
    values: {
      'Es normal': ['Normal ice', '正常冰', '얼음 보통', '氷普通'],
      'Sedikit es': ['Less ice', '少冰', '얼음 적게', '氷少なめ'],
      'Tanpa es': ['No ice', '去冰', '얼음 없이', '氷なし'],
    },
  },
  Suhu: {
    en: 'Temperature',
    required: true,
    values: {
      Panas: ['Hot', '热', '따뜻하게', 'ホット'],
      Dingin: ['Iced', '冰', '차갑게', 'アイス'],
    },
  },
  Pedas: {
    en: 'Heat',
    required: true,
    values: {
      'Tidak pedas': ['Not spicy', '不辣', '안 맵게', '辛くない'],
      'Sedikit pedas': ['Mild', '微辣', '약간 맵게', '少し辛い'],
      Pedas: ['Spicy', '辣', '맵게', '辛い'],
      'Sangat pedas': ['Very spicy', '特辣', '아주 맵게', '激辛'],
    },
  },
  Giling: {
    en: 'Grind',
    values: {
      'Biji utuh': ['Whole beans', '整豆', '원두 그대로', '豆のまま'],
      'Giling kasar': ['Coarse', '粗磨', '굵게', '粗挽き'],
      'Giling halus': ['Fine', '细磨', '곱게', '細挽き'],
    },
  },
};

export interface Extra {
  name: string;
  price: number;
  zh: string;
  ko: string;
  ja: string;
  /** Sets of `extras` that offer it. */
  with: (keyof typeof extraSets)[];
  soldOut?: true;
}

/** What each set of extras is called in the back office. */
export const extraSets = { kopi: 'Untuk kopi', teh: 'Untuk teh', makan: 'Untuk makanan', roti: 'Untuk roti & camilan' };

// biome-ignore format: one topping a line
export const extras: Extra[] = [
  { name: 'Extra shot', price: 6_000, zh: '加一份浓缩', ko: '샷 추가', ja: 'ショット追加', with: ['kopi'] },
  { name: 'Susu oat', price: 8_000, zh: '燕麦奶', ko: '귀리 우유', ja: 'オーツミルク', with: ['kopi', 'teh'] },
  { name: 'Jelly kopi', price: 5_000, zh: '咖啡冻', ko: '커피 젤리', ja: 'コーヒーゼリー', with: ['kopi'] },
  { name: 'Boba gula aren', price: 6_000, zh: '椰糖珍珠', ko: '흑당 펄', ja: '黒糖タピオカ', with: ['kopi', 'teh'] },
  { name: 'Es krim vanila', price: 8_000, zh: '香草冰淇淋', ko: '바닐라 아이스크림', ja: 'バニラアイス', with: ['kopi', 'roti'] },
  { name: 'Extra telur', price: 5_000, zh: '加蛋', ko: '계란 추가', ja: '卵追加', with: ['makan'] },
  { name: 'Nasi putih', price: 7_000, zh: '白米饭', ko: '흰밥', ja: '白ご飯', with: ['makan'] },
  { name: 'Kerupuk udang', price: 4_000, zh: '虾片', ko: '새우 과자', ja: 'えびせん', with: ['makan'] },
  { name: 'Sambal matah', price: 4_000, zh: '巴厘生辣酱', ko: '삼발 마타', ja: 'サンバル・マタ', with: ['makan'] },
  { name: 'Tempe goreng', price: 5_000, zh: '炸天贝', ko: '템페 튀김', ja: '揚げテンペ', with: ['makan'], soldOut: true },
  { name: 'Keju parut', price: 5_000, zh: '芝士碎', ko: '치즈 가루', ja: '粉チーズ', with: ['roti'] },
  { name: 'Meses cokelat', price: 3_000, zh: '巧克力米', ko: '초코 스프링클', ja: 'チョコスプレー', with: ['roti'] },
];

export interface SetMenu {
  name: string;
  en: string;
  zh: string;
  price: number;
  member?: number;
  picture: string;
  about: string;
  recommended?: true;
  parts: {
    /** Missing: all of it is included. */
    group?: { name: string; zh: string; mode: 'quantity' | 'optional' | 'range' | 'required'; count: number };
    /** Dishes, each with what it adds to the price. */
    dishes: Record<string, number>;
  }[];
}

export const setMenus: SetMenu[] = [
  {
    name: 'Paket Sarapan Hemat',
    en: 'Breakfast set',
    zh: '超值早餐',
    price: 45_000,
    member: 41_000,
    picture: 'tray-pagi',
    about: 'Satu hidangan pagi dan satu minuman hangat, sampai pukul 11.',
    recommended: true,
    parts: [
      {
        group: { name: 'Hidangan', zh: '主食', mode: 'quantity', count: 1 },
        dishes: { 'Nasi Uduk Betawi': 0, 'Roti Bakar Srikaya': 0, 'Soto Ayam Lamongan': 3_000 },
      },
      {
        group: { name: 'Minuman', zh: '饮料', mode: 'quantity', count: 1 },
        dishes: { 'Kopi Tubruk Gayo': 0, 'Teh Tarik': 0, Cappuccino: 8_000 },
      },
    ],
  },
  {
    name: 'Paket Makan Siang',
    en: 'Lunch set',
    zh: '午餐套餐',
    price: 58_000,
    picture: 'tray-siang',
    about: 'Hidangan utama, es teh dan satu camilan bila suka.',
    parts: [
      { dishes: { 'Es Teh Manis': 0 } },
      {
        group: { name: 'Hidangan utama', zh: '主菜', mode: 'quantity', count: 1 },
        dishes: { 'Nasi Goreng Kampung': 0, 'Mie Goreng Jawa': 0, 'Nasi Ayam Geprek': 0, 'Nasi Rendang Padang': 9_000 },
      },
      {
        group: { name: 'Camilan tambahan', zh: '加点小吃', mode: 'optional', count: 2 },
        dishes: { 'Tempe Mendoan': 12_000, 'Pisang Goreng Madu': 13_000 },
      },
    ],
  },
  {
    name: 'Paket Berdua',
    en: 'Set for two',
    zh: '双人套餐',
    price: 135_000,
    member: 125_000,
    picture: 'tray-siang',
    about: 'Dua hidangan, dua minuman dan sepiring lumpia.',
    parts: [
      { dishes: { 'Lumpia Semarang': 0 } },
      {
        group: { name: 'Dua hidangan', zh: '两份主菜', mode: 'quantity', count: 2 },
        dishes: { 'Sate Ayam Madura': 0, 'Nasi Goreng Kampung': 0, 'Bakso Malang': 0, 'Rawon Surabaya': 6_000 },
      },
      {
        group: { name: 'Dua minuman', zh: '两杯饮料', mode: 'quantity', count: 2 },
        dishes: { 'Es Kopi Susu Nusantara': 0, 'Es Jeruk Peras': 0, 'Es Teh Leci': 0 },
      },
    ],
  },
  {
    name: 'Paket Ngopi Sore',
    en: 'Afternoon coffee set',
    zh: '下午茶套餐',
    price: 38_000,
    picture: 'tray-pagi',
    about: 'Es kopi susu dengan satu atau dua jajanan pasar.',
    parts: [
      { dishes: { 'Es Kopi Susu Nusantara': 0 } },
      {
        group: { name: 'Jajanan', zh: '点心', mode: 'range', count: 2 },
        dishes: { 'Pisang Goreng Madu': 0, Klepon: 0, 'Bolu Pandan': 0, 'Singkong Keju': 0 },
      },
    ],
  },
];
