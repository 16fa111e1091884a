/** What the café sells, as its menu card has it. `catalog.ts` makes the service's records of it. */

export interface Course {
  /**
   * The name is also the key. `within` points to it, and `dishes` is grouped by it, as plain text
   * that the compiler doesn't check. Kopi and Makanan have no dishes of their own, only courses
   * below them, and Paket has none because the combos are in `setMenus`. Renaming a course means
   * changing all of these places together.
   */
  name: string;
  /**
   * Needed for every course, also for those below another: Panas is "Hot" by itself, without a
   * mention of coffee.
   */
  en: string;
  /**
   * A course within another doesn't take over its colour but has one of its own: Panas and Dingin
   * differ from Kopi and from each other.
   */
  colour: string;
  /** The course above it. */
  within?: string;
}

/**
 * One line of the menu card. Most fields are optional and state an exception, so a plain dish has
 * only name, price, picture and text. In the list below no dish has both `sizes` and `packs`, and
 * where either is given its first price repeats `price`. Nothing enforces this: when the price of
 * Kopi Tubruk Gayo changes, the argument of `cup` has to change with it.
 */
export interface Dish {
  /**
   * Combos refer to a dish by this exact text, and so do the demo's waiting and imported orders.
   * Those look the name up in the catalog and leave out what they don't find, so a renamed dish
   * disappears from them without an error.
   */
  name: string;
  /**
   * Whole rupiah. What it buys depends on `grams` and `minutes`: the snapper at 21_000 per 100
   * grams comes to 52_500 for 250 grams, and the meeting room at 75_000 per 60 minutes to 150_000
   * for two hours. It is also the base for a missing `cost`: a drink of 18_000 counts as 6_000 to
   * make. The room therefore writes `cost: 0`, because leaving it out would mean 25_000.
   */
  price: number;
  /** A motif and its colouring, see `pictures.ts`. */
  picture: string;
  /**
   * Free text that sometimes repeats what other fields say: the snapper is "priced per 100 grams"
   * beside `grams: 100`, and the room goes "by the hour" beside `minutes: 60`. Change the words
   * and the field together.
   */
  about: string;
  /** Sizes with a price of their own; the first one costs `price`. */
  sizes?: Record<string, number>;
  /** Packs with a price of their own, one of which must be chosen. */
  packs?: Record<string, number>;
  /** Names of `choices`. */
  ask?: string[];
  /**
   * One set at most, by its key. The set holds no list itself; what it offers is every entry of
   * `extras` that has the key in `with`. So `teh` brings Susu oat and Boba gula aren, and `roti`
   * brings Es krim vanila, Keju parut and Meses cokelat. The type refers to a constant declared
   * further down, which works because only its type is used here.
   */
  extras?: keyof typeof extraSets;
  /** What members pay. */
  member?: number;
  /** What it costs to make; a third of the price when missing. */
  cost?: number;
  /** Sold over the counter with a barcode, from a counted stock. */
  stock?: number;
  /**
   * The type allows `true` and nothing else, as with the other flags here. A dish that isn't
   * recommended leaves the field out, since `false` would not compile.
   */
  recommended?: true;
  /**
   * Only a mark: it doesn't say which months are meant, and there is no field for them.
   */
  seasonal?: true;
  /**
   * Independent of `stock`, which is a count. Croissant Almond has this flag and no count, while
   * Keripik Tempe has three left and no flag. No combo contains a dish that is sold out, which is
   * worth keeping when either list changes.
   */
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
  { name: 'Kopi', en: 'Coffee', colour: '#7a4b2a' },
  { name: 'Panas', en: 'Hot', colour: '#a4552c', within: 'Kopi' },
  { name: 'Dingin', en: 'Iced', colour: '#2f7fb3', within: 'Kopi' },
  { name: 'Teh', en: 'Tea', colour: '#4f7d3a' },
  { name: 'Makanan', en: 'Food', colour: '#b3541e' },
  { name: 'Nasi', en: 'Rice', colour: '#b98a1d', within: 'Makanan' },
  { name: 'Mie & Kuah', en: 'Noodles & soups', colour: '#b5651d', within: 'Makanan' },
  { name: 'Sate & Sayur', en: 'Satay & greens', colour: '#5d7f2b', within: 'Makanan' },
  { name: 'Camilan', en: 'Snacks', colour: '#c17a12' },
  { name: 'Roti', en: 'Bread & cake', colour: '#9c6b35' },
  { name: 'Paket', en: 'Combos', colour: '#0969b5' },
  { name: 'Minuman Segar', en: 'Juices & coolers', colour: '#d08a13' },
  { name: 'Oleh-Oleh', en: 'To take home', colour: '#6b4a8c' },
  { name: 'Ruang', en: 'Rooms', colour: '#547086' },
];

/**
 * `cup(18_000)` gives Regular 18_000 and Large 22_000. Regular must stay first, because the first
 * size is the one that costs the dish's `price`, and an object keeps its text keys in the order in
 * which they are written.
 */
const cup = (regular: number) => ({ Regular: regular, Large: regular + 4_000 });
/**
 * As `cup`, but Large adds half as much: `glass(22_000)` gives 22_000 and 24_000. The step is the
 * same for cheap and dear drinks, so an iced tea of 10_000 becomes 12_000.
 */
const glass = (regular: number) => ({ Regular: regular, Large: regular + 2_000 });

// biome-ignore format: one dish a line
export const dishes: Record<string, Dish[]> = {
  Panas: [
    { name: 'Kopi Tubruk Gayo', price: 18_000, picture: 'cup-kopi', about: 'Ground Gayo coffee brewed right in the cup, strong and fragrant.', sizes: cup(18_000), ask: ['Sugar'], extras: 'kopi' },
    { name: 'Kopi Tubruk Toraja', price: 19_000, picture: 'cup-kopi', about: 'Toraja coffee, with spice and dark chocolate.', sizes: cup(19_000), ask: ['Sugar'], extras: 'kopi' },
    { name: 'Cappuccino', price: 28_000, picture: 'cup-susu', about: 'Double shot under thick milk foam.', ask: ['Sugar'], extras: 'kopi', member: 25_000 },
    { name: 'Caffè Latte', price: 28_000, picture: 'cup-susu', about: 'A mild espresso in warm milk.', ask: ['Sugar'], extras: 'kopi', member: 25_000 },
    { name: 'Espresso', price: 18_000, picture: 'cup-kopi', about: 'Gayo and Kintamani beans, short and full.', cost: 5_500 },
    { name: 'Americano', price: 22_000, picture: 'cup-kopi', about: 'Espresso and hot water, light and clean.', ask: ['Sugar'], extras: 'kopi' },
    { name: 'Kopi Susu Panas', price: 20_000, picture: 'cup-susu', about: 'Lampung robusta with sweet condensed milk.', extras: 'kopi' },
    { name: 'Kopi Jahe', price: 21_000, picture: 'cup-rempah', about: 'Tubruk coffee with roasted ginger and palm sugar.', ask: ['Sugar'] },
    { name: 'Flat White', price: 29_000, picture: 'cup-susu', about: 'Double ristretto in silky milk.', extras: 'kopi' },
    { name: 'V60 Kintamani', price: 34_000, picture: 'pot-kopi', about: 'Kintamani beans poured by hand, as fresh as a Bali orange.', cost: 12_000 },
  ],
  Dingin: [
    { name: 'Es Kopi Susu Nusantara', price: 22_000, picture: 'glass-kopisusu', about: 'Double shot, fresh milk and palm sugar from Banyumas.', sizes: glass(22_000), ask: ['Sugar', 'Ice'], extras: 'kopi', recommended: true },
    { name: 'Es Kopi Gula Aren', price: 24_000, picture: 'glass-kopisusu', about: 'With more palm sugar, and a deeper taste.', sizes: glass(24_000), ask: ['Sugar', 'Ice'], extras: 'kopi' },
    { name: 'Es Kopi Pandan', price: 25_000, picture: 'glass-pandan', about: 'Milk coffee with our own pandan syrup.', sizes: glass(25_000), ask: ['Sugar', 'Ice'], extras: 'kopi' },
    { name: 'Es Kopi Klepon', price: 27_000, picture: 'glass-pandan', about: 'Tastes of klepon: pandan, grated coconut and palm sugar.', ask: ['Sugar', 'Ice'], extras: 'kopi', seasonal: true },
    { name: 'Es Americano', price: 23_000, picture: 'glass-kopi', about: 'Double shot over ice.', sizes: glass(23_000), ask: ['Sugar', 'Ice'], extras: 'kopi' },
    { name: 'Es Latte', price: 29_000, picture: 'glass-kopisusu', about: 'Espresso in cold milk.', ask: ['Sugar', 'Ice'], extras: 'kopi', member: 26_000 },
    { name: 'Cold Brew Bali', price: 30_000, picture: 'bottle-kopi', about: 'Steeped in cold water for 18 hours.', ask: ['Ice'], cost: 9_000 },
    { name: 'Es Kopi Alpukat', price: 32_000, picture: 'glass-alpukat', about: 'Butter avocado, espresso and chocolate.', ask: ['Sugar'], extras: 'kopi' },
    { name: 'Es Kopi Kelapa', price: 28_000, picture: 'glass-kopi', about: 'Espresso in young coconut water.', ask: ['Ice'] },
  ],
  Teh: [
    { name: 'Teh Tarik', price: 16_000, picture: 'cup-teh', about: 'Black tea and milk, pulled until it foams.', ask: ['Temperature', 'Sugar'], extras: 'teh' },
    { name: 'Matcha Latte', price: 32_000, picture: 'cup-matcha', about: 'Matcha in fresh milk.', ask: ['Temperature', 'Sugar'], extras: 'teh', recommended: true },
    { name: 'Teh Poci Melati', price: 15_000, picture: 'pot-teh', about: 'Jasmine tea from Tegal in a clay pot, with rock sugar.' },
    { name: 'Es Teh Manis', price: 10_000, picture: 'glass-teh', about: 'Jasmine tea, cold and sweet.', sizes: glass(10_000), ask: ['Sugar', 'Ice'], extras: 'teh' },
    { name: 'Es Teh Lemon Serai', price: 17_000, picture: 'glass-teh', about: 'Black tea, lemon and crushed lemongrass.', ask: ['Sugar', 'Ice'], extras: 'teh' },
    { name: 'Es Teh Leci', price: 20_000, picture: 'glass-leci', about: 'Iced tea with three lychees.', ask: ['Sugar', 'Ice'], extras: 'teh' },
    { name: 'Wedang Jahe', price: 16_000, picture: 'cup-rempah', about: 'Roasted red ginger, lemongrass and palm sugar.', ask: ['Sugar'] },
    { name: 'Wedang Uwuh', price: 18_000, picture: 'cup-uwuh', about: 'Spices from Imogiri: sappanwood, clove and cinnamon.', ask: ['Sugar'] },
  ],
  Nasi: [
    { name: 'Nasi Goreng Kampung', price: 38_000, picture: 'plate-nasigoreng', about: 'Wok-fried with shrimp paste, anchovies and water spinach.', ask: ['Heat'], extras: 'makan', recommended: true },
    { name: 'Nasi Goreng Seafood', price: 46_000, picture: 'plate-nasigoreng', about: 'With prawns, squid and fish balls.', ask: ['Heat'], extras: 'makan' },
    { name: 'Nasi Uduk Betawi', price: 36_000, picture: 'plate-nasi', about: 'Coconut rice, fried chicken, braised tofu and peanut sambal.', ask: ['Heat'], extras: 'makan' },
    { name: 'Nasi Ayam Geprek', price: 37_000, picture: 'chicken-ayam', about: 'Crisp chicken, smashed with garlic sambal.', ask: ['Heat'], extras: 'makan' },
    { name: 'Nasi Rendang Padang', price: 49_000, picture: 'plate-rendang', about: 'Beef simmered for eight hours, cassava leaves, green sambal.', extras: 'makan', member: 45_000 },
    { name: 'Nasi Bakar Cakalang', price: 41_000, picture: 'leaf-nasi', about: 'Spiced rice and shredded skipjack, grilled in a banana leaf.', ask: ['Heat'], extras: 'makan' },
    { name: 'Nasi Gudeg Jogja', price: 43_000, picture: 'plate-rendang', about: 'Young jackfruit, beef skin, a spiced egg and chicken in coconut milk.', extras: 'makan', notAt: 'Kemang' },
    { name: 'Nasi Kuning Manado', price: 39_000, picture: 'plate-nasikuning', about: 'Turmeric rice, spicy skipjack and beef floss.', ask: ['Heat'], extras: 'makan' },
  ],
  'Mie & Kuah': [
    { name: 'Mie Goreng Jawa', price: 36_000, picture: 'noodles-mie', about: 'Egg noodles fried over charcoal, with chicken and cabbage.', ask: ['Heat'], extras: 'makan' },
    { name: 'Soto Ayam Lamongan', price: 34_000, picture: 'bowl-soto', about: 'Golden broth, glass noodles, egg and koya.', extras: 'makan' },
    { name: 'Mie Ayam Jamur', price: 33_000, picture: 'bowl-mie', about: 'Springy noodles, chicken in sweet soy and straw mushrooms.', ask: ['Heat'], extras: 'makan' },
    { name: 'Soto Betawi', price: 45_000, picture: 'bowl-santan', about: 'Beef in a broth of coconut and milk.', extras: 'makan' },
    { name: 'Bakso Malang', price: 35_000, picture: 'bowl-bakso', about: 'Beef balls, tofu, steamed and fried dumplings.', ask: ['Heat'], extras: 'makan' },
    { name: 'Rawon Surabaya', price: 46_000, picture: 'bowl-rawon', about: 'Black beef soup with keluak nuts, bean sprouts and a salted egg.', extras: 'makan' },
    { name: 'Sup Buntut', price: 68_000, picture: 'bowl-soto', about: 'Tender oxtail, carrots, potatoes and emping crackers.', extras: 'makan', member: 62_000, notAt: 'Kemang' },
    { name: 'Bihun Goreng', price: 34_000, picture: 'noodles-mie', about: 'Thin noodles with vegetables and egg.', ask: ['Heat'], extras: 'makan' },
  ],
  'Sate & Sayur': [
    { name: 'Sate Ayam Madura', price: 42_000, picture: 'skewer-sate', about: 'Ten skewers with peanut sauce and rice cake.', ask: ['Heat'], extras: 'makan' },
    { name: 'Gado-Gado Betawi', price: 32_000, picture: 'plate-sayur', about: 'Boiled vegetables, tofu and tempeh in ground peanut sauce.', ask: ['Heat'], extras: 'makan' },
    { name: 'Ayam Bakar Taliwang', price: 45_000, picture: 'chicken-ayam', about: 'Grilled free-range chicken with spicy water spinach.', ask: ['Heat'], extras: 'makan' },
    { name: 'Karedok', price: 28_000, picture: 'plate-sayur', about: 'Crisp raw vegetables, peanuts and sand ginger.', ask: ['Heat'] },
    { name: 'Sate Lilit Bali', price: 44_000, picture: 'skewer-sate', about: 'Spiced minced fish on stalks of lemongrass.', extras: 'makan' },
    { name: 'Ikan Bakar Jimbaran', price: 21_000, picture: 'fish-bakar', about: 'Red snapper from the charcoal grill, priced per 100 grams.', grams: 100, fixedPrice: true },
  ],
  Camilan: [
    { name: 'Pisang Goreng Madu', price: 19_000, picture: 'basket-pisang', about: 'Crisp outside, soft inside, with forest honey.', extras: 'roti', recommended: true },
    { name: 'Singkong Keju', price: 20_000, picture: 'basket-singkong', about: 'Cassava fried until it bursts, with grated cheese.' },
    { name: 'Tempe Mendoan', price: 18_000, picture: 'basket-tempe', about: 'Five thin slices with soy and chilli.' },
    { name: 'Tahu Isi', price: 17_000, picture: 'basket-tempe', about: "Filled with vegetables and glass noodles, with bird's eye chillies." },
    { name: 'Cireng Rujak', price: 19_000, picture: 'basket-singkong', about: 'Chewy fritters with a sweet and sour chilli sauce.' },
    { name: 'Kentang Goreng', price: 24_000, picture: 'basket-kentang', about: 'With onion salt.' },
    { name: 'Lumpia Semarang', price: 26_000, picture: 'basket-lumpia', about: 'Two rolls of bamboo shoots and prawns, with a thick sauce.' },
    { name: 'Batagor Bandung', price: 27_000, picture: 'basket-lumpia', about: 'Fried fish balls and tofu in peanut sauce.', ask: ['Heat'] },
    { name: 'Klepon', price: 15_000, picture: 'cake-klepon', about: 'Six rice balls filled with palm sugar, rolled in coconut.' },
  ],
  Roti: [
    { name: 'Roti Bakar Cokelat Keju', price: 24_000, picture: 'bread-cokelat', about: 'Thick Bandung bread with chocolate sprinkles and cheese.', extras: 'roti' },
    { name: 'Croissant Almond', price: 29_000, picture: 'bread-croissant', about: 'Baked every morning, with almond cream.', soldOut: true },
    { name: 'Roti Bakar Srikaya', price: 22_000, picture: 'bread-srikaya', about: 'Pandan coconut jam and cold butter.', extras: 'roti' },
    { name: 'Croissant Mentega', price: 24_000, picture: 'bread-croissant', about: 'Flaky and crisp.' },
    { name: 'Bika Ambon', price: 21_000, picture: 'slice-bika', about: 'A springy cake from Medan, scented with lime leaves.' },
    { name: 'Bolu Pandan', price: 18_000, picture: 'slice-pandan', about: 'Soft sponge with coconut milk and pandan.' },
    { name: 'Kue Lumpur', price: 12_000, picture: 'cake-bika', about: 'Two small cakes of potato and coconut milk, with raisins.' },
  ],
  'Minuman Segar': [
    { name: 'Es Jeruk Peras', price: 20_000, picture: 'glass-jeruk', about: 'Pontianak oranges, pressed when you order.', ask: ['Sugar', 'Ice'] },
    { name: 'Air Mineral', price: 9_000, picture: 'bottle-air', about: 'A bottle of 600 ml.', cost: 3_500, stock: 184, fixedPrice: true },
    { name: 'Jus Alpukat', price: 26_000, picture: 'glass-alpukat', about: 'Butter avocado with chocolate milk.', ask: ['Sugar'] },
    { name: 'Jus Mangga', price: 25_000, picture: 'glass-jeruk', about: 'Harum manis mangoes, no water added.', ask: ['Sugar'], seasonal: true },
    { name: 'Es Kelapa Muda', price: 24_000, picture: 'glass-kelapa', about: 'Young coconut with lime syrup.', ask: ['Sugar', 'Ice'], seasonal: true },
    { name: 'Es Cincau Hijau', price: 19_000, picture: 'glass-pandan', about: 'Leaf jelly, coconut milk and palm sugar.', ask: ['Ice'] },
    { name: 'Cokelat Panas', price: 27_000, picture: 'cup-cokelat', about: 'Sulawesi chocolate, 65% cocoa, with milk.', extras: 'kopi' },
    { name: 'Soda Markisa', price: 24_000, picture: 'glass-markisa', about: 'Passion fruit from Berastagi and soda water.', ask: ['Ice'] },
  ],
  'Oleh-Oleh': [
    { name: 'Biji Kopi Gayo', price: 85_000, picture: 'bag-kopi', about: 'Medium roast, roasted every Monday.', packs: { '200 g': 85_000, '500 g': 195_000 }, ask: ['Grind'], cost: 48_000 },
    { name: 'Biji Kopi Toraja', price: 92_000, picture: 'bag-toraja', about: 'Dark roast, with chocolate and spice.', packs: { '200 g': 92_000, '500 g': 210_000 }, ask: ['Grind'], cost: 53_000 },
    { name: 'Kopi Saring Isi 5', price: 65_000, picture: 'bag-saring', about: 'Five bags of drip coffee to brew at home.', cost: 31_000, stock: 26 },
    { name: 'Gula Aren Cair', price: 45_000, picture: 'bottle-aren', about: 'Banyumas palm sugar, a bottle of 250 ml.', cost: 22_000, stock: 14 },
    { name: 'Keripik Tempe', price: 28_000, picture: 'bag-tempe', about: 'With lime leaves, 150 g.', cost: 15_000, stock: 3 },
    { name: 'Tumbler Nusantara', price: 165_000, picture: 'bottle-tumbler', about: 'Stainless steel, 350 ml, with a kawung pattern.', cost: 92_000, stock: 9, member: 149_000 },
  ],
  Ruang: [
    { name: 'Ruang Rapat Borobudur', price: 75_000, picture: 'room-rapat', about: 'For eight people, with a screen and a whiteboard; by the hour.', minutes: 60, cost: 0, fixedPrice: true },
  ],
};

/**
 * A question about a dish, found by its key through `ask`. That field is a list of plain texts, so
 * a misspelt key compiles. No value has a price; whatever costs more belongs in `sizes`, `packs`
 * or `extras`. The three translations are told apart by position alone, so their order has to be
 * kept.
 */
export interface Choice {
  /**
   * Temperature and Heat have it; Sugar, Ice and Grind don't. An iced coffee can thus be ordered
   * without a word about sugar or ice, while fried rice needs one of the four degrees of heat.
   */
  required?: true;
  several?: true;
  /** Each value with its Chinese, Korean and Japanese name. */
  values: Record<string, [zh: string, ko: string, ja: string]>;
}

/** What the guest may choose without a change of price. */
export const choices: Record<string, Choice> = {
  Sugar: {
    values: {
      'Normal sugar': ['正常糖', '보통 당도', '甘さ普通'],
      'Less sugar': ['少糖', '덜 달게', '甘さ控えめ'],
      'No sugar': ['无糖', '무가당', '砂糖なし'],
    },
  },
  Ice: {
    values: {
      'Normal ice': ['正常冰', '얼음 보통', '氷普通'],
      'Less ice': ['少冰', '얼음 적게', '氷少なめ'],
      'No ice': ['去冰', '얼음 없이', '氷なし'],
    },
  },
  Temperature: {
    required: true,
    values: {
      Hot: ['热', '따뜻하게', 'ホット'],
      Iced: ['冰', '차갑게', 'アイス'],
    },
  },
  Heat: {
    required: true,
    values: {
      'Not spicy': ['不辣', '안 맵게', '辛くない'],
      Mild: ['微辣', '약간 맵게', '少し辛い'],
      Spicy: ['辣', '맵게', '辛い'],
      'Very spicy': ['特辣', '아주 맵게', '激辛'],
    },
  },
  Grind: {
    values: {
      'Whole beans': ['整豆', '원두 그대로', '豆のまま'],
      Coarse: ['粗磨', '굵게', '粗挽き'],
      Fine: ['细磨', '곱게', '細挽き'],
    },
  },
};

/**
 * A topping names the sets it belongs to, rather than each set listing its toppings. A new topping
 * is therefore one line, whereas a new set needs its key in `extraSets` first; then `with` and a
 * dish's `extras` accept it, and both are checked by the compiler.
 */
export interface Extra {
  /**
   * The test that compares the demo with a new business finds Extra shot by this name, so renaming
   * it here means renaming it there.
   */
  name: string;
  /**
   * Added to the price of the dish, and the same in each set: Susu oat costs 8_000 in coffee and
   * in tea. The comparing test types 6000 for Extra shot into the form, so a new price here has to
   * be repeated there.
   */
  price: number;
  /**
   * All three translations are required, unlike in the groups of a combo, which have only this
   * one. For Extra shot they are also an expected difference in the comparing test, which fails if
   * one of them is no longer there.
   */
  zh: string;
  ko: string;
  ja: string;
  /** Sets of `extras` that offer it. */
  with: (keyof typeof extraSets)[];
  /**
   * The topping stays in the list and in its sets while the flag is on, as Tempe goreng does. The
   * flag concerns the topping alone: the snack Tempe Mendoan is a dish with a record of its own
   * and can still be sold.
   */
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

/**
 * A combo with one price for several dishes. It has no sizes, questions or extras of its own;
 * those belong to the dishes that its parts name.
 */
export interface SetMenu {
  /**
   * Every name here begins with Paket, like the course that has no entry in `dishes`.
   */
  name: string;
  en: string;
  /**
   * Covers all parts as long as the chosen dishes add 0. Breakfast costs 45_000; with Soto Ayam
   * Lamongan for 3_000 and Cappuccino for 8_000 it comes to 56_000.
   */
  price: number;
  /**
   * Replaces the price of the whole combo, not of a dish in it: 41_000 instead of 45_000 for
   * breakfast. The `member` prices of the single dishes are separate figures.
   */
  member?: number;
  /**
   * Motif and colouring as for a dish. The four combos share one motif, the tray, in two
   * colourings.
   */
  picture: string;
  /**
   * The words describe the same choice as `parts` and have to follow it: "a snack if you like"
   * belongs to the optional group, "one or two sweet bites" to the range with a count of 2.
   */
  about: string;
  recommended?: true;
  /**
   * Each part is either fixed or a choice. Without a group its dishes simply come along, as the
   * iced tea does at lunch. With one, `count` is the number to choose in mode `quantity`, so "Two
   * dishes" has 2. What a dish adds is counted on top of the combo's price: lunch at 58_000 with
   * Nasi Rendang Padang for 9_000 and Tempe Mendoan for 12_000 makes 79_000.
   */
  parts: {
    /** Missing: all of it is included. */
    group?: { name: string; zh: string; mode: 'quantity' | 'optional' | 'range' | 'required'; count: number };
    /** Dishes, each with what it adds to the price. */
    dishes: Record<string, number>;
  }[];
}

/**
 * The dishes in the parts are keys of plain text and must match a name in `dishes` letter by
 * letter, which the compiler can't check. None of those used here has `notAt`, so each combo can
 * be put together at every outlet; a dish that one outlet lacks would break that. The same dish
 * may stand in several combos with a different surcharge: Pisang Goreng Madu adds 13_000 at lunch
 * and nothing in the coffee break.
 */
export const setMenus: SetMenu[] = [
  {
    name: 'Paket Sarapan Hemat',
    en: 'Breakfast',
    price: 45_000,
    member: 41_000,
    picture: 'tray-pagi',
    about: 'A breakfast dish and a hot drink, until 11:00.',
    recommended: true,
    parts: [
      {
        group: { name: 'Dish', zh: '主食', mode: 'quantity', count: 1 },
        dishes: { 'Nasi Uduk Betawi': 0, 'Roti Bakar Srikaya': 0, 'Soto Ayam Lamongan': 3_000 },
      },
      {
        group: { name: 'Drink', zh: '饮料', mode: 'quantity', count: 1 },
        dishes: { 'Kopi Tubruk Gayo': 0, 'Teh Tarik': 0, Cappuccino: 8_000 },
      },
    ],
  },
  {
    name: 'Paket Makan Siang',
    en: 'Lunch',
    price: 58_000,
    picture: 'tray-siang',
    about: 'A main dish, iced tea, and a snack if you like.',
    parts: [
      { dishes: { 'Es Teh Manis': 0 } },
      {
        group: { name: 'Main dish', zh: '主菜', mode: 'quantity', count: 1 },
        dishes: { 'Nasi Goreng Kampung': 0, 'Mie Goreng Jawa': 0, 'Nasi Ayam Geprek': 0, 'Nasi Rendang Padang': 9_000 },
      },
      {
        group: { name: 'Extra snack', zh: '加点小吃', mode: 'optional', count: 2 },
        dishes: { 'Tempe Mendoan': 12_000, 'Pisang Goreng Madu': 13_000 },
      },
    ],
  },
  {
    name: 'Paket Berdua',
    en: 'For two',
    price: 135_000,
    member: 125_000,
    picture: 'tray-siang',
    about: 'Two dishes, two drinks and a plate of spring rolls.',
    parts: [
      { dishes: { 'Lumpia Semarang': 0 } },
      {
        group: { name: 'Two dishes', zh: '两份主菜', mode: 'quantity', count: 2 },
        dishes: { 'Sate Ayam Madura': 0, 'Nasi Goreng Kampung': 0, 'Bakso Malang': 0, 'Rawon Surabaya': 6_000 },
      },
      {
        group: { name: 'Two drinks', zh: '两杯饮料', mode: 'quantity', count: 2 },
        dishes: { 'Es Kopi Susu Nusantara': 0, 'Es Jeruk Peras': 0, 'Es Teh Leci': 0 },
      },
    ],
  },
  {
    name: 'Paket Ngopi Sore',
    en: 'Coffee break',
    price: 38_000,
    picture: 'tray-pagi',
    about: 'Iced milk coffee with one or two sweet bites.',
    parts: [
      { dishes: { 'Es Kopi Susu Nusantara': 0 } },
      {
        group: { name: 'Sweet bites', zh: '点心', mode: 'range', count: 2 },
        dishes: { 'Pisang Goreng Madu': 0, Klepon: 0, 'Bolu Pandan': 0, 'Singkong Keju': 0 },
      },
    ],
  },
];
