/** The words of an item's add-ons. */
export const toppingWords = {
  title: ['Toppings', 'Topping', '加料', '토핑', 'トッピング'],
  subtitle: [
    'Optional add-ons available for this item',
    'Tambahan opsional yang tersedia untuk item ini',
    '此商品可选的加料',
    '이 상품에 추가할 수 있는 선택 항목',
    'この商品に追加できるオプション',
  ],
  search: [
    'Search topping or category',
    'Cari topping atau kategori',
    '搜索加料或分类',
    '토핑 또는 카테고리 검색',
    'トッピングまたはカテゴリーを検索',
  ],
  all: ['All toppings', 'Semua topping', '全部加料', '모든 토핑', 'すべてのトッピング'],
  empty: [
    'No matching toppings. Try another search or show all toppings.',
    'Tidak ada topping yang cocok. Ubah pencarian atau tampilkan semua topping.',
    '没有匹配的加料。请更换搜索词或显示全部加料。',
    '일치하는 토핑이 없습니다. 다른 검색어를 입력하거나 모든 토핑을 표시하세요.',
    '一致するトッピングがありません。検索語を変えるか、すべてのトッピングを表示してください。',
  ],
  setup: [
    'Add toppings in the Toppings catalog first.',
    'Tambahkan topping di katalog Topping terlebih dahulu.',
    '请先在加料库中添加加料。',
    '먼저 토핑 목록에 토핑을 추가하세요.',
    '先にトッピングカタログでトッピングを追加してください。',
  ],
  browse: [
    'Scrollable topping list',
    'Daftar topping yang dapat digulir',
    '可滚动的加料列表',
    '스크롤 가능한 토핑 목록',
    'スクロールできるトッピングリスト',
  ],
} as const;
