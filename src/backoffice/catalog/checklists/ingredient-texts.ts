/** The words of an item's recipe. */
export const ingredientWords = {
  title: ['Ingredients', 'Bahan baku', '原料', '재료', '原材料'],
  subtitle: [
    'Quantity deducted for each item sold',
    'Jumlah yang dikurangi untuk setiap item terjual',
    '每售出一份商品扣减的用量',
    '상품 1개 판매 시 차감되는 수량',
    '商品1点の販売ごとに差し引く数量',
  ],
  hint: [
    'Select ingredients and set the quantity for one sold item. Stock is deducted after payment.',
    'Pilih bahan dan jumlah untuk satu item terjual. Stok dikurangi setelah pembayaran.',
    '选择原料并填写每份商品的用量。付款后扣减库存。',
    '재료를 선택하고 상품 1개당 수량을 입력하세요. 결제 후 재고에서 차감됩니다.',
    '原材料を選び、商品1点あたりの数量を入力してください。在庫は支払い後に差し引かれます。',
  ],
  search: [
    'Search name, SKU, category or unit',
    'Cari nama, SKU, kategori atau satuan',
    '搜索名称、SKU、分类或单位',
    '이름, SKU, 카테고리 또는 단위 검색',
    '名前、SKU、カテゴリー、単位で検索',
  ],
  all: ['All ingredients', 'Semua bahan', '全部原料', '모든 재료', 'すべての原材料'],
  ingredient: ['Ingredient', 'Bahan baku', '原料', '재료', '原材料'],
  quantity: ['Qty / item', 'Jml / item', '用量 / 份', '수량 / 개', '数量 / 点'],
  empty: [
    'No matching ingredients. Try another search or show all ingredients.',
    'Tidak ada bahan yang cocok. Ubah pencarian atau tampilkan semua bahan.',
    '没有匹配的原料。请更换搜索词或显示全部原料。',
    '일치하는 재료가 없습니다. 다른 검색어를 입력하거나 모든 재료를 표시하세요.',
    '一致する原材料がありません。検索語を変えるか、すべての原材料を表示してください。',
  ],
  setup: [
    'Add ingredients in the Ingredients catalog first.',
    'Tambahkan bahan di katalog Bahan baku terlebih dahulu.',
    '请先在原料库中添加原料。',
    '먼저 재료 목록에 재료를 추가하세요.',
    '先に原材料カタログで原材料を追加してください。',
  ],
  browse: [
    'Scrollable ingredient list',
    'Daftar bahan yang dapat digulir',
    '可滚动的原料列表',
    '스크롤 가능한 재료 목록',
    'スクロールできる原材料リスト',
  ],
} as const;
