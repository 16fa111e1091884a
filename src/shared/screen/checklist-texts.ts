/** What every checklist says. */
export const checklistWords = {
  clear: ['Clear search', 'Hapus pencarian', '清除搜索', '검색어 지우기', '検索をクリア'],
  selected: ['Selected only', 'Hanya terpilih', '仅看已选', '선택한 항목만', '選択済みのみ'],
  count: ['selected', 'terpilih', '项已选', '개 선택됨', '件選択'],
  none: ['None selected', 'Belum dipilih', '未选择', '선택 없음', '未選択'],
  shown: ['shown', 'ditampilkan', '项显示', '개 표시', '件表示'],
} as const;
