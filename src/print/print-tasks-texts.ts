/** Texts of the print tasks screen that the dictionaries don't have: Indonesian, then simplified Chinese. */
const TEXTS: Readonly<Record<string, readonly [indonesian: string, chinese: string]>> = {
  'Print tasks': ['Tugas cetak', '打印任务'],
  Waiting: ['Menunggu', '等待中'],
  Failed: ['Gagal', '失败'],
  History: ['Riwayat', '历史记录'],
  'Kitchen routing': ['Rute dapur', '厨房打印分配'],
  Refresh: ['Muat ulang', '刷新'],
  'All printers': ['Semua printer', '所有打印机'],
  'Search orders or printers': ['Cari pesanan atau printer', '搜索订单或打印机'],
  'No print tasks in this view.': ['Tidak ada tugas cetak di tampilan ini.', '此视图暂无打印任务。'],
  'Printer settings': ['Pengaturan printer', '打印机设置'],
  Retry: ['Coba lagi', '重试'],
  Sent: ['Terkirim', '已发送'],
  Printing: ['Mengirim', '发送中'],
  Queued: ['Antrean', '排队中'],
  Interrupted: ['Terhenti', '已中断'],
  Cancelled: ['Dibatalkan', '已取消'],
  'This POS': ['POS ini', '本机 POS'],
  'Server LAN': ['LAN server', '服务器 LAN'],
  'Awaiting payment': ['Menunggu pembayaran', '等待付款'],
  Details: ['Rincian', '详情'],
  Unassigned: ['Belum ditetapkan', '未分配'],
  'Variant only': ['Hanya varian', '仅规格'],
  Assigned: ['Ditentukan', '已分配'],
  Item: ['Produk', '商品'],
  Combo: ['Paket', '套餐'],
  Category: ['Kategori', '分类'],
  'Printer plans': ['Rencana cetak', '打印方案'],
  Coverage: ['Cakupan', '覆盖情况'],
  'No matching items.': ['Tidak ada produk yang cocok.', '没有匹配商品。'],
  'Review before retrying': ['Periksa sebelum mencoba lagi', '重试前请检查'],
  Cancel: ['Batal', '取消'],
  'Confirm retry': ['Konfirmasi cetak ulang', '确认重试'],
  'I checked the paper output and want to retry.': [
    'Saya telah memeriksa hasil cetak dan ingin mencoba lagi.',
    '我已检查纸质输出，并希望重试。',
  ],
  'A failed or interrupted send may already have printed some pages. Retrying can duplicate tickets. Server jobs skip outputs already marked sent; this POS repeats the selected ticket.':
    [
      'Pengiriman yang gagal atau terhenti mungkin telah mencetak sebagian halaman. Cetak ulang dapat menggandakan tiket. Server melewati bagian yang sudah terkirim; POS ini mengulang tiket yang dipilih.',
      '发送失败或中断时，可能已经打印部分内容。重试可能造成重复小票。服务器跳过已标记发送的部分；本机 POS 会重新发送所选小票。',
    ],
  'Sent confirms delivery to the printer connection, not physical paper output.': [
    'Terkirim berarti data dikirim ke koneksi printer, bukan konfirmasi kertas tercetak.',
    '已发送仅表示数据已送至打印连接，不代表纸质打印已完成。',
  ],
  'Local history belongs to this user, outlet and POS. Server history includes other registers.': [
    'Riwayat lokal milik pengguna, outlet dan POS ini. Riwayat server mencakup kasir lain.',
    '本地历史属于当前用户、门店和 POS；服务器历史包括其他收银机。',
  ],
  'Kitchen coverage is unavailable offline.': ['Cakupan dapur tidak tersedia offline.', '离线时无法检查厨房打印分配。'],
  'Variant-only plans do not cover every order of the base item.': [
    'Rencana khusus varian tidak mencakup semua pesanan produk dasar.',
    '仅按规格分配的方案不覆盖该基础商品的所有订单。',
  ],
  'No kitchen printer plans are configured.': ['Belum ada rencana printer dapur.', '尚未配置厨房打印方案。'],
  'Recent history: up to 200 server jobs and 100 jobs on this POS.': [
    'Riwayat terbaru: hingga 200 tugas server dan 100 tugas di POS ini.',
    '最近历史：最多 200 个服务器任务和本机 100 个任务。',
  ],
  'Retry already requested': ['Cetak ulang sudah diminta', '已请求重试'],
  'Reloaded offline tickets cannot be retried here. Open the saved order’s print menu.': [
    'Tiket offline setelah muat ulang tidak dapat dicoba di sini. Buka menu cetak pesanan tersimpan.',
    '重新加载的离线小票无法在此重试，请打开已保存订单的打印菜单。',
  ],
  'Legacy fallback': ['Rute fallback lama', '旧版回退规则'],
  'Uncategorized combos currently use the legacy all-printers fallback. Assign a category and review the kitchen plans.':
    [
      'Paket tanpa kategori menggunakan fallback lama ke semua printer. Tetapkan kategori dan periksa rencana dapur.',
      '未分类套餐目前使用旧版回退规则，发送到所有打印机。请分配分类并检查厨房方案。',
    ],
  'Routing access unavailable': ['Akses rute tidak tersedia', '无法访问打印分配'],
  'Item labels': ['Label produk', '商品标签'],
  'Kitchen ticket': ['Tiket dapur', '厨房小票'],
  'Pre-payment bill': ['Tagihan sebelum pembayaran', '付款前账单'],
  'Post-payment receipt': ['Struk pembayaran', '付款收据'],
  'Finance copy': ['Salinan keuangan', '财务副本'],
  'Void ticket': ['Tiket pembatalan', '取消小票'],
  'Change ticket': ['Tiket perubahan', '变更小票'],
  'Search items or categories': ['Cari produk atau kategori', '搜索商品或分类'],
};

/** An English text in the current language; `translate` knows what isn't here. */
export function taskText(text: string, translate: (text: string) => string): string {
  // Read on each call, so a changed language shows from the next call on and nothing has to be
  // reset here. Where the global is absent, the optional chaining leaves `language` undefined,
  // both comparisons below fail, and the text goes to `translate`.
  const language = globalThis.VezERIR18a?.lang;
  // `TEXTS` is a plain object, so a bare lookup of a text such as `constructor` would find an
  // inherited function and take it for an entry. The key must match the English text character for
  // character, the curly apostrophe in “order’s” included. A caller that rewords its text without
  // changing the key gets `undefined` here, and both translations drop out without an error.
  const own = Object.hasOwn(TEXTS, text) ? TEXTS[text] : undefined;
  // The position in the pair carries the language, so the type checker wouldn't notice two swapped
  // texts. With `id`, `Retry` gives `Coba lagi`, and `translate` isn't asked.
  if (own && language === 'id') return own[0];
  // Compared as a whole: `zh`, `zh-TW` or `zh-cn` would fall through to `translate`, even for a
  // text that has an entry.
  if (own && language === 'zh-CN') return own[1];
  // Reached by texts without an entry and by all other languages, so an English screen passes here
  // for known texts too. The function gets the English text untouched and its answer is returned
  // as it is; how an unknown text looks on the screen is up to that function.
  return translate(text);
}
