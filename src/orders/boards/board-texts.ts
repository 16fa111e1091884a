/**
 * Holds the boards' texts and picks them by language. Every table is a set of columns whose places
 * follow CODES, so a lookup turns the language into an index and falls back to English where a
 * column is missing. copy serves the fully translated texts, short and boardTitle the tables that
 * end after Chinese, and label the statuses, whose English is made from the value itself.
 */
export type BoardName = 'kitchen' | 'delivery';

/**
 * The order is binding: COPY, SHORT and TITLES are read by the index of a code, LABELS by that
 * index less one. Moving a code means moving the columns in all four; a new one at the end shows
 * English until its texts are added.
 */
const CODES = ['en', 'id', 'zh-CN', 'ko', 'ja'] as const;
export type BoardLanguage = (typeof CODES)[number];

/** In the order of the codes; the page names them in `data-copy`. */
const COPY = {
  kitchen: ['Kitchen', 'Dapur', '厨房', '주방', 'キッチン'],
  delivery: ['Delivery', 'Pengantaran', '配送', '배달', '配達'],
  refresh: ['Refresh', 'Segarkan', '刷新', '새로고침', '更新'],
  backoffice: ['Back office', 'Administrasi', '后台', '백오피스', 'バックオフィス'],
  signOut: ['Sign out', 'Keluar', '退出登录', '로그아웃', 'ログアウト'],
  liveQueue: [
    'Live preparation queue',
    'Antrean persiapan langsung',
    '实时制作队列',
    '실시간 준비 대기열',
    '調理中のリアルタイム一覧',
  ],
  kitchenOrders: ['Kitchen orders', 'Pesanan dapur', '厨房订单', '주방 주문', 'キッチン注文'],
  handoffQueue: [
    'Pickup and handoff queue',
    'Antrean pengambilan dan serah terima',
    '取货与交接队列',
    '픽업 및 인계 대기열',
    '受取・引渡し一覧',
  ],
  deliveryOrders: ['Delivery orders', 'Pesanan pengantaran', '配送订单', '배달 주문', '配達注文'],
  autoRefresh: ['Auto-refresh', 'Pembaruan otomatis', '自动刷新', '자동 새로고침', '自動更新'],
  emptyKitchen: [
    'No active kitchen orders',
    'Tidak ada pesanan dapur aktif',
    '暂无厨房订单',
    '활성 주방 주문 없음',
    '進行中のキッチン注文はありません',
  ],
  emptyDelivery: [
    'No active delivery orders',
    'Tidak ada pesanan pengantaran aktif',
    '暂无配送订单',
    '활성 배달 주문 없음',
    '進行中の配達注文はありません',
  ],
  preparing: ['Start preparing', 'Mulai siapkan', '开始制作', '준비 시작', '調理開始'],
  ready: ['Mark ready', 'Tandai siap', '标记为就绪', '준비 완료', '準備完了'],
  complete: ['Complete', 'Selesai', '完成', '완료', '完了'],
  assigned: ['Claim', 'Ambil tugas', '接单', '배정 받기', '担当する'],
  picked_up: ['Picked up', 'Sudah diambil', '已取货', '픽업 완료', '受取済み'],
  on_the_way: ['On the way', 'Dalam perjalanan', '配送中', '배달 중', '配達中'],
  delivered: ['Delivered', 'Terkirim', '已送达', '배달 완료', '配達済み'],
  ingredients: ['Ingredients', 'Bahan', '配料', '재료', '材料'],
  toppings: ['Toppings', 'Topping', '加料', '토핑', 'トッピング'],
  readLost: [
    'Connection lost. Retrying…',
    'Koneksi terputus. Mencoba lagi…',
    '连接已断开，正在重试…',
    '연결이 끊겼습니다. 다시 시도 중…',
    '接続が切れました。再試行しています…',
  ],
  changeLost: [
    'Connection lost. Press again.',
    'Koneksi terputus. Tekan lagi.',
    '连接已断开，请再按一次。',
    '연결이 끊겼습니다. 다시 눌러 주세요.',
    '接続が切れました。もう一度押してください。',
  ],
  changed: [
    'This order has just changed. Look at it again.',
    'Pesanan ini baru saja berubah. Periksa lagi.',
    '此订单刚有变动，请再看一遍。',
    '주문이 방금 변경되었습니다. 다시 확인해 주세요.',
    '注文が変更されました。もう一度ご確認ください。',
  ],
} as const;

type CopyKey = keyof typeof COPY;

/** What Korean and Japanese boards show in English. */
const SHORT = {
  justNow: ['Just now', 'Baru saja', '刚刚'],
  minutes: ['min', 'menit', '分钟'],
  active: ['active', 'aktif', '笔进行中'],
  below: ['more below', 'lagi di bawah', '笔在下方'],
  noPhone: ['No phone', 'Tanpa telepon', '无电话'],
  openPin: ['Open delivery pin', 'Buka pin pengantaran', '打开配送位置'],
  payment: ['Payment', 'Pembayaran', '付款'],
  store: ['Store', 'Toko', '门店'],
  language: ['Language', 'Bahasa', '语言'],
} as const;

/**
 * The undefined keeps the English place, so that Indonesian stays at 1 and Chinese at 2. English,
 * Korean and Japanese find nothing here and take the board's name from COPY.
 */
const TITLES: Record<BoardName, readonly [string | undefined, string, string]> = {
  kitchen: [undefined, 'Layar dapur', '厨房显示屏'],
  delivery: [undefined, 'Pengantaran', '配送'],
};

/** Statuses of orders and deliveries, and how an order without a table is served. */
const LABELS: Record<string, readonly [id: string, zh: string]> = {
  confirmed: ['Dikonfirmasi', '已确认'],
  preparing: ['Disiapkan', '制作中'],
  ready: ['Siap', '已就绪'],
  completed: ['Selesai', '已完成'],
  pending: ['Menunggu', '待处理'],
  assigned: ['Ditugaskan', '已分配'],
  picked_up: ['Diambil', '已取货'],
  on_the_way: ['Dalam perjalanan', '配送中'],
  delivered: ['Terkirim', '已送达'],
  dine_in: ['Makan di tempat', '堂食'],
  pickup: ['Ambil sendiri', '自取'],
  delivery: ['Pengantaran', '配送'],
};

/**
 * Takes null and undefined, so a value that may be absent can be passed as it is. Only an exact
 * code passes: 'zh' and 'EN' do not.
 */
export function isBoardLanguage(code: string | null | undefined): code is BoardLanguage {
  return (CODES as readonly (string | null | undefined)[]).includes(code);
}

export function copy(language: BoardLanguage, key: string): string {
  // The key may be any string, so the cast promises too much and the type on the left allows for a
  // miss. The text in the language comes first, then the English one, then the key itself, which
  // keeps an unknown key visible.
  const texts: readonly string[] | undefined = COPY[key as CopyKey];
  return texts?.[CODES.indexOf(language)] ?? texts?.[0] ?? key;
}

export function short(language: BoardLanguage, key: keyof typeof SHORT): string {
  // Korean has index 3, beyond the three columns, and so gets the English at 0. The key is checked
  // by its type and needs no further fallback.
  return SHORT[key][CODES.indexOf(language)] ?? SHORT[key][0];
}

export function boardTitle(language: BoardLanguage, board: BoardName): string {
  return `${TITLES[board][CODES.indexOf(language)] ?? copy(language, board)} · Kuvo POS`;
}

export function label(language: BoardLanguage, value: string): string {
  // LABELS has no English column, hence the less one: Indonesian reads 0 and Chinese 1. English
  // reads -1 and Korean 2, where there is nothing, so they go on to the next line.
  const translated = LABELS[value]?.[CODES.indexOf(language) - 1];
  // Makes a readable English label, also for a value that LABELS doesn't know: 'picked_up' becomes
  // "picked up" and then "Picked Up".
  return translated ?? value.replace(/_/g, ' ').replace(/(^|\s)\S/g, letter => letter.toUpperCase());
}
