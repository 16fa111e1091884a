import { faq } from './faq-guide';

/** Guides to the back office, the online store and the printers. They name screens and buttons as each language shows them. */
export const officeGuides = [
  faq(
    'qr-approval',
    'online',
    'QR approve setujui pesanan masuk scan 扫码 批准 接单',
    [
      'What happens after a guest orders by table QR?',
      'The order waits under Messages, and the register tells you. Look whether the table is right, and press Approve order.',
      'The kitchen then gets its tickets, and the dishes stand on the table’s bill. Press Reject order if nobody sits there.',
    ],
    [
      'Apa yang terjadi setelah tamu memesan lewat QR meja?',
      'Pesanannya menunggu di Pesan masuk, dan kasir memberi tahu Anda. Pastikan mejanya benar, lalu tekan Setujui pesanan.',
      'Dapur lalu menerima tiketnya, dan menunya masuk ke tagihan meja. Tekan Tolak pesanan kalau tidak ada tamu di sana.',
    ],
    [
      '客人扫桌台二维码点单后会怎样？',
      '订单会在“消息”里等待，收银台会提醒你。确认桌台无误后，按“批准订单”。',
      '厨房随即收到小票，菜品记入这桌的账单。如果那里没有客人，按“拒绝订单”。',
    ],
  ),
  faq(
    'online-publish',
    'online',
    'online menu publish aktifkan toko link tautan 网店 上线 发布',
    [
      'How do I put my menu online?',
      'In the back office, open Online Store → Outlet settings, switch on Customer QR ordering and press Save.',
      'Under Online Store → QR-Code, copy the link or download the code. Try it on your own phone first, with a small order.',
    ],
    [
      'Bagaimana menampilkan menu saya secara online?',
      'Di back office, buka Toko online → Pengaturan outlet, aktifkan Pemesanan QR pelanggan, dan tekan Simpan.',
      'Di Toko online → Kode QR, salin tautannya atau unduh kodenya. Coba dulu di ponsel sendiri dengan pesanan kecil.',
    ],
    [
      '怎么让菜单上线？',
      '在后台打开“线上门店 → 门店设置”，开启“顾客扫码点单”，按“保存”。',
      '在“线上门店 → 二维码”里复制链接或下载二维码。先用自己的手机下个小单试一试。',
    ],
  ),
  faq(
    'table-qr',
    'online',
    'QR code meja table barcode cetak 桌码 二维码 桌台',
    [
      'How do I make a QR code for a table?',
      'In the back office, open Tables and press the table. Its code stands at the top: press Download, print it and put it there.',
      'For a code that is only for the guests of the moment, press Generate beside Guest QR on the register’s Cashier screen.',
    ],
    [
      'Bagaimana membuat kode QR untuk meja?',
      'Di back office, buka Meja dan tekan mejanya. Kodenya ada di atas: tekan Unduh, cetak, dan pasang di meja itu.',
      'Untuk kode yang hanya berlaku bagi tamu saat ini, tekan Buat di samping QR tamu di layar Kasir.',
    ],
    [
      '怎么制作桌台二维码？',
      '在后台打开“桌台”，按这张桌台。二维码就在上方：按“下载”，打印后放到桌上。',
      '只给眼前这桌客人用的二维码，请在收银台的“收银员”画面按“顾客二维码”旁的“生成”。',
    ],
  ),
  faq(
    'returning-guest',
    'online',
    'pesan lagi order again tambah HP ponsel 再次点单 加菜 手机',
    [
      'Can a guest order more from their phone?',
      'Yes, until the bill is paid. They scan the table’s code again with the same phone, and find their order under My orders.',
      'What they choose now joins the same bill. With another phone, they ask you to add it at the register.',
    ],
    [
      'Bisakah tamu memesan lagi dari ponselnya?',
      'Bisa, sampai tagihannya dibayar. Tamu memindai kode meja lagi dengan ponsel yang sama, dan pesanannya ada di Pesanan saya.',
      'Yang dipilih sekarang masuk ke tagihan yang sama. Dengan ponsel lain, tamu meminta Anda menambahkannya di kasir.',
    ],
    [
      '客人可以用手机继续加菜吗？',
      '可以，付款前都行。用同一部手机再扫一次桌台二维码，就能在“我的订单”里找到订单。',
      '新选的菜品计入同一张账单。换了手机的话，请客人让你在收银台加菜。',
    ],
  ),
  faq(
    'online-style',
    'online',
    'tampilan warna logo background tema style 外观 背景 颜色',
    [
      'How do I make the online menu look like my shop?',
      'In the back office, open Online Store → Online outlets. Under Customer menu appearance, choose the logo, background and colours.',
      'Look at the preview, then save. Guests find a dish by its category or by its name, so call it what they would type.',
    ],
    [
      'Bagaimana membuat menu online tampil seperti toko saya?',
      'Di back office, buka Toko online → Outlet online. Di Tampilan menu pelanggan, pilih logo, latar belakang, dan warnanya.',
      'Lihat pratinjaunya, lalu simpan. Tamu mencari menu lewat kategori atau namanya, jadi pakai nama yang biasa mereka ketik.',
    ],
    [
      '怎么让线上菜单有自己店的风格？',
      '在后台打开“线上门店 → 线上门店”。在“顾客菜单外观”里选择 Logo、背景和颜色。',
      '看过预览后保存。客人按分类或名称找菜，所以请用他们会输入的菜名。',
    ],
  ),
  faq(
    'delivery',
    'online',
    'delivery antar ongkir kirim kurir ojek 外卖 配送 运费',
    [
      'How do I offer delivery?',
      'In the back office, open Online Store → Delivery settings, switch on Active Online Delivery and add the hours.',
      'Set how far you deliver, the minimum amount and the fee, put the marker on your door, and press Save delivery settings.',
    ],
    [
      'Bagaimana menawarkan pengantaran?',
      'Di back office, buka Toko online → Aturan pengantaran, nyalakan tombol Aktifkan pengantaran online, dan tambahkan jamnya.',
      'Atur jarak, minimum pesanan, dan ongkos kirim, letakkan penanda di pintu Anda, lalu tekan Simpan pengaturan pengantaran.',
    ],
    [
      '怎么提供配送服务？',
      '在后台打开“线上门店 → 配送设置”，开启“启用线上配送”，并添加配送时段。',
      '设定配送范围、最低金额和配送费，把地图标记放到店门口，再按“保存配送设置”。',
    ],
  ),

  faq(
    'item-create',
    'stock',
    'tambah menu item produk baru product 新商品 添加 菜品',
    [
      'How do I add an item to the menu?',
      'In the back office, open Library → Menu items and press Add menu item. Fill in the name, the category and the general price.',
      'Add a picture if you have one, and press Save. If a register doesn’t show the item yet, press Data update there.',
    ],
    [
      'Bagaimana menambah item ke menu?',
      'Di back office, buka Katalog → Item menu dan tekan Tambah item menu. Isi nama, kategori, dan harga umumnya.',
      'Tambahkan foto kalau ada, lalu tekan Simpan. Kalau itemnya belum muncul di kasir, tekan Perbarui data di sana.',
    ],
    [
      '怎么添加菜单商品？',
      '在后台打开“商品库 → 菜单商品”，按“添加菜单商品”。填写名称、分类和普通价。',
      '有图片就加上，然后按“保存”。如果收银台还没显示，请在那里按“更新数据”。',
    ],
  ),
  faq(
    'variants',
    'stock',
    'varian ukuran size level gula extra 规格 加料 甜度',
    [
      'How do I add variants and toppings?',
      'Create them once: “less sugar” under Library → Variants, and “extra shot” with its price under Library → Toppings.',
      'Then edit the item under Library → Menu items, choose them in the sections Variant and Topping, and press Save.',
    ],
    [
      'Bagaimana menambah varian dan topping?',
      'Buat sekali saja: “kurang manis” di Katalog → Varian, dan “extra shot” dengan harganya di Katalog → Topping.',
      'Lalu ubah itemnya di Katalog → Item menu, pilih semuanya di bagian Varian dan Topping, dan tekan Simpan.',
    ],
    [
      '怎么添加规格和加料？',
      '只需创建一次：“少糖”在“商品库 → 规格”，“加一份浓缩”和它的价格在“商品库 → 加料”。',
      '然后在“商品库 → 菜单商品”里编辑商品，在“规格”和“加料”部分选中它们，按“保存”。',
    ],
  ),
  faq(
    'combo-create',
    'stock',
    'paket combo buat set menu bundling 套餐 设置 组合',
    [
      'How do I set up a combo that guests choose from?',
      'In the back office, open Library → Combos and press Add combo. Fill in its name, its category and its price.',
      'Under Default, add what is always in it. Under Custom Category, add the dishes to choose from. Press Save.',
    ],
    [
      'Bagaimana membuat paket dengan menu pilihan?',
      'Di back office, buka Katalog → Paket dan tekan Tambah paket. Isi nama, kategori, dan harganya.',
      'Di Standar, tambahkan isi yang selalu ada. Di Kategori khusus, tambahkan menu yang bisa dipilih tamu. Tekan Simpan.',
    ],
    [
      '怎么设置可以自选菜品的套餐？',
      '在后台打开“商品库 → 套餐”，按“添加套餐”。填写名称、分类和价格。',
      '在“默认”里添加固定包含的菜品，在“自定义类别”里添加可供选择的菜品。按“保存”。',
    ],
  ),
  faq(
    'sold-out',
    'stock',
    'habis kosong sold out stok stock 售罄 卖完 沽清',
    [
      'How do I mark an item as sold out?',
      'At the register, open Sold out and press the item. Switch on Sold out and press Confirm. Toppings have a list of their own.',
      'Nobody can order it any more, neither here nor online. When there is more of it, switch Sold out off again.',
    ],
    [
      'Bagaimana menandai item yang habis?',
      'Di kasir, buka Habis dan tekan itemnya. Nyalakan Habis dan tekan Konfirmasi. Topping punya daftarnya sendiri.',
      'Item itu tidak bisa dipesan lagi, di kasir maupun online. Kalau sudah ada lagi, matikan kembali tanda Habis.',
    ],
    [
      '怎么把商品标为售罄？',
      '在收银台打开“售罄”，按该商品。开启“售罄”，再按“确认”。加料有单独的列表。',
      '之后收银台和线上都不能再点。有货以后，把“售罄”关掉就行。',
    ],
  ),
  faq(
    'seasonal',
    'stock',
    'seasonal musiman lebaran natal harga sementara 季节 限时 价格',
    [
      'How do I set a price for a season?',
      'In the back office, edit the item under Library → Menu items, tick Seasonal and press Save.',
      'At the register, open Seasonal items and choose it. Type the price with its first and last day, and press Add price window.',
    ],
    [
      'Bagaimana memasang harga untuk musim tertentu?',
      'Di back office, ubah itemnya di Katalog → Item menu, centang Item musiman, dan tekan Simpan.',
      'Di kasir, buka Item musiman dan pilih itemnya. Ketik harga dengan hari pertama dan terakhirnya, lalu tekan Tambah periode harga.',
    ],
    [
      '怎么设置季节性价格？',
      '在后台的“商品库 → 菜单商品”里编辑商品，勾选“季节性”，按“保存”。',
      '在收银台打开“季节商品”并选择它。输入价格和起止日期，再按“添加价格时段”。',
    ],
  ),
  faq(
    'imports',
    'stock',
    'import impor excel upload spreadsheet xlsx 导入 表格 批量',
    [
      'How do I import items from a spreadsheet?',
      'In the back office, open Library → Menu items and press Import from Excel. Download the template there, and fill it in.',
      'Choose your file and press Validate workbook. You see each mistake with its row. Stock and ingredients have Upload in their lists.',
    ],
    [
      'Bagaimana mengimpor item dari spreadsheet?',
      'Di back office, buka Katalog → Item menu dan tekan Impor dari Excel. Unduh templatenya di situ, lalu isi.',
      'Pilih berkas Anda dan tekan Periksa buku kerja. Setiap kesalahan tampil dengan barisnya. Untuk stok dan bahan, tekan Unggah di daftarnya.',
    ],
    [
      '怎么从表格导入商品？',
      '在后台打开“商品库 → 菜单商品”，按“从 Excel 导入”。在那里下载模板并填写。',
      '选择文件，按“验证工作簿”，每处错误都会标出行号。库存和食材请用各自列表里的“上传”。',
    ],
  ),
  faq(
    'ingredients',
    'stock',
    'resep recipe bahan ingredient HPP COGS 配方 食材 成本',
    [
      'How do I link ingredients to a recipe?',
      'First add the ingredients with their units and costs: in the back office, under Ingredient → Ingredient library.',
      'Then open Ingredient → Ingredient ratio and press Add. Choose the item, and type how much of each one portion takes.',
    ],
    [
      'Bagaimana menghubungkan bahan ke resep?',
      'Tambahkan dulu bahannya dengan satuan dan biayanya: di back office, lewat Bahan → Daftar bahan.',
      'Lalu buka Bahan → Resep & takaran dan tekan Tambah. Pilih itemnya, dan ketik takaran setiap bahan untuk satu porsi.',
    ],
    [
      '怎么把食材和配方关联起来？',
      '先添加食材和它的单位、成本：在后台的“食材 → 食材库”。',
      '再打开“食材 → 食材配比”，按“添加”。选择商品，输入每份要用的各种食材数量。',
    ],
  ),
  faq(
    'stock-movements',
    'stock',
    'stok opname barang masuk keluar waste buang rusak 库存 入库 报损 盘点',
    [
      'How do I record deliveries, waste and a stock count?',
      'In the back office, open Tracking. What is delivered goes under Item in, what is returned or thrown away under Item out.',
      'After counting the shelf, enter the difference under Stock opname as Loss or Profit. Press Finish, or nothing is booked.',
    ],
    [
      'Bagaimana mencatat barang masuk, barang rusak, dan hitung stok?',
      'Di back office, buka Pelacakan. Barang yang datang dicatat di Barang masuk, yang diretur atau dibuang di Barang keluar.',
      'Setelah menghitung rak, catat selisihnya di Penghitungan stok sebagai Kurang atau Lebih. Tekan Selesai agar stoknya berubah.',
    ],
    [
      '怎么登记到货、报损和盘点？',
      '在后台打开“库存跟踪”。到货记在“商品入库”，退货或报废记在“商品出库”。',
      '清点货架后，在“库存盘点”里把差额记为“盘亏”或“盘盈”。按“完成”才会入账。',
    ],
  ),

  faq(
    'sales-report',
    'reports',
    'laporan penjualan omzet sales revenue rekap 销售报表 营业额',
    [
      'How do I read the sales report?',
      'In the back office, open Report → Sales. Choose a summary, by day, category or item, then the period, and press Search.',
      'Net item sales is what the items brought after discounts. Total adds fees, taxes and tips. Report details explains the columns.',
    ],
    [
      'Bagaimana membaca laporan penjualan?',
      'Di back office, buka Laporan → Penjualan. Pilih ringkasan per hari, kategori, atau item, lalu periodenya, dan tekan Cari.',
      'Penjualan item bersih adalah hasil item setelah diskon. Total menambahkan biaya, pajak, dan tip. Detail laporan menjelaskan kolomnya.',
    ],
    [
      '怎么看销售报表？',
      '在后台打开“报表 → 销售”。选择按日、按分类或按商品的汇总，再选日期，按“查询”。',
      '“商品净销售额”是折扣后的商品收入，“合计”还包括费用、税和小费。“报告说明”解释每一列的含义。',
    ],
  ),
  faq(
    'pnl',
    'reports',
    'laba rugi untung profit loss P&L 利润 损益 盈亏',
    [
      'How do I see my profit or loss?',
      'In the back office, open Report → Profit & Loss. Choose one outlet or the whole company, and a day or a month.',
      'It takes what the items cost you and then your expenses off the sales. So fill in cost prices, and record every expense.',
    ],
    [
      'Bagaimana melihat untung atau rugi saya?',
      'Di back office, buka Laporan → Laba & Rugi. Pilih satu outlet atau seluruh perusahaan, dan harian atau bulanan.',
      'Penjualan dikurangi harga modal item, lalu pengeluaran Anda. Jadi isi harga modalnya, dan catat setiap pengeluaran.',
    ],
    [
      '怎么看盈利还是亏损？',
      '在后台打开“报表 → 损益表”。选择单个门店或整个公司，再选某天或某月。',
      '它从销售额中减去商品成本，再减去各项支出。所以请填好成本价，并记下每笔支出。',
    ],
  ),
  faq(
    'bookkeeping',
    'reports',
    'pengeluaran belanja expense kas kecil pembukuan biaya 支出 记账 收入',
    [
      'How do I record an expense or other income?',
      'At the register, open Bookkeeping and choose Expenditure or Income. Type the amount, what it was for and how it was paid.',
      'Press Confirm. If it was cash, the shift expects that much less or more in the drawer. The back office lists it under Bookkeeping.',
    ],
    [
      'Bagaimana mencatat pengeluaran atau pemasukan lain?',
      'Di kasir, buka Pembukuan dan pilih Pengeluaran atau Pemasukan. Ketik nominalnya, untuk apa, dan cara membayarnya.',
      'Tekan Konfirmasi. Kalau tunai, perkiraan kas di laci ikut berubah. Di back office, catatannya ada di Pembukuan.',
    ],
    [
      '怎么登记支出或其他收入？',
      '在收银台打开“记账”，选择“支出”或“收入”。输入金额、用途和付款方式。',
      '按“确认”。如果是现金，班次的预计现金会相应增减。后台的“记账”里也能看到。',
    ],
  ),
  faq(
    'topup-report',
    'reports',
    'laporan isi saldo top-up topup deposit 充值记录 充值报表',
    [
      'Where do I see all member top-ups?',
      'In the back office, open Report → Transaction → Top Up History. Choose the period and press Search.',
      'Each row has the money received, the credit with its bonus, and the balance after it. Card Consumption Details shows what was spent.',
    ],
    [
      'Di mana melihat semua isi saldo member?',
      'Di back office, buka Laporan → Transaksi → Riwayat Isi Saldo. Pilih periodenya dan tekan Cari.',
      'Setiap baris berisi uang yang diterima, saldo beserta tambahannya, dan saldo sesudahnya. Untuk pemakaiannya, lihat Rincian Pemakaian Kartu.',
    ],
    [
      '在哪里看所有会员充值？',
      '在后台打开“报表 → 交易 → 充值记录”。选择日期，按“查询”。',
      '每行有实收金额、含赠送的充值额和充值后余额。消费情况请看“会员卡消费明细”。',
    ],
  ),
  faq(
    'payment-report',
    'reports',
    'rekonsiliasi pembayaran selisih kas cocokkan setoran EDC 对账 收款 现金',
    [
      'How do I check cash, card and transfer payments?',
      'In the back office, open Report → Transaction → Payment Summary and choose the day. Every way of paying has its own row.',
      'Compare Net Amount with the drawer, the card terminal and the bank. If one differs, Payment Detail lists every payment.',
    ],
    [
      'Bagaimana mencocokkan tunai, kartu, dan transfer?',
      'Di back office, buka Laporan → Transaksi → Ringkasan Pembayaran dan pilih harinya. Setiap cara bayar punya barisnya sendiri.',
      'Cocokkan Nilai Bersih dengan laci, mesin EDC, dan bank. Kalau ada yang beda, Rincian Pembayaran memuat semua pembayaran.',
    ],
    [
      '怎么核对现金、刷卡和转账？',
      '在后台打开“报表 → 交易 → 付款汇总”，选择日期。每种付款方式各占一行。',
      '用“净额”核对钱箱、刷卡机和银行。有出入时，“付款明细”会列出每一笔付款。',
    ],
  ),
  faq(
    'item-reports',
    'reports',
    'terlaris best seller laku hadiah retur 畅销 赠送 退货',
    [
      'What sells best, and what was given away or returned?',
      'In the back office, open Report → Sales → Item Sales Summary, and press the heading of a column to sort by it.',
      'Item Gift Summary shows what went out for free, and Item Return Summary what was taken back. Both go by the same period.',
    ],
    [
      'Apa yang paling laku, dan apa yang digratiskan atau dikembalikan?',
      'Di back office, buka Laporan → Penjualan → Ringkasan Penjualan Item, dan tekan judul kolom untuk mengurutkannya.',
      'Ringkasan Item Hadiah memuat yang digratiskan, dan Ringkasan Retur Item yang dikembalikan. Pilih periodenya di atas.',
    ],
    [
      '什么卖得最好？赠送和退货有多少？',
      '在后台打开“报表 → 销售 → 商品销售汇总”，按列标题即可排序。',
      '“商品赠送汇总”显示免费送出的商品，“商品退货汇总”显示退回的商品。日期在上方选择。',
    ],
  ),
  faq(
    'orders-library',
    'reports',
    'detail pesanan cari order lama invoice faktur 订单详情 查单 发票',
    [
      'Where do I see how an order’s total came about?',
      'In the back office, open Library → Order and press the order. You see its items, and beside them its Bill summary.',
      'Discounts, fees, taxes, rounding and each payment have a line there. Here you can also print the order or e-mail the invoice.',
    ],
    [
      'Di mana melihat rincian total sebuah pesanan?',
      'Di back office, buka Katalog → Pesanan dan tekan pesanannya. Anda melihat itemnya, dan Ringkasan tagihan di sampingnya.',
      'Diskon, biaya, pajak, pembulatan, dan setiap pembayaran tertulis satu per satu di situ. Di sini Anda juga bisa mencetak atau mengirim fakturnya.',
    ],
    [
      '在哪里看订单总额是怎么算出来的？',
      '在后台打开“商品库 → 订单”，按该订单。可以看到商品，旁边是“账单摘要”。',
      '折扣、费用、税、取整和每笔付款在那里各占一行。还可以在这里打印订单，或用邮件发送发票。',
    ],
  ),
  faq(
    'report-zero',
    'reports',
    'laporan kosong nol zero 0 beda total salah 报表 为零 不对',
    [
      'Why does a report or a closed shift show zero?',
      'Look at the outlet at the top of the page, then at the period. Unpaid orders aren’t sales yet, so they don’t count.',
      'A shift counts only bills that were closed while it was open. So press Start shift before the first sale of the day.',
    ],
    [
      'Kenapa laporan atau sif yang ditutup menunjukkan nol?',
      'Periksa outlet di bagian atas halaman, lalu periodenya. Pesanan yang belum dibayar belum dihitung sebagai penjualan.',
      'Sif hanya menghitung tagihan yang ditutup selama sif itu berjalan. Jadi tekan Mulai sif sebelum penjualan pertama.',
    ],
    [
      '报表或已结束的班次为什么显示为零？',
      '先看页面上方的门店，再看日期。未付款的订单还不算销售，所以不计入。',
      '班次只统计进行期间结清的账单。所以每天第一笔销售前，请先按“开始班次”。',
    ],
  ),
  faq(
    'export',
    'reports',
    'export unduh download excel PDF supplier pemasok 下载 导出 供应商',
    [
      'How do I download a report, or my list of suppliers?',
      'Open the report in the back office, choose the period and press Download Excel or Download PDF. You get what the screen shows.',
      'Suppliers are under Tracking → Supplier: press Download Excel there. Library → Menu items has the same button.',
    ],
    [
      'Bagaimana mengunduh laporan atau daftar pemasok?',
      'Buka laporannya di back office, pilih periodenya, dan tekan Unduh Excel atau Unduh PDF. Isinya sama dengan yang di layar.',
      'Pemasok ada di Pelacakan → Pemasok: tekan Unduh Excel di situ. Katalog → Item menu punya tombol yang sama.',
    ],
    [
      '怎么下载报表或供应商名单？',
      '在后台打开报表，选择日期，按“下载 Excel”或“下载 PDF”。文件内容与屏幕一致。',
      '供应商在“库存跟踪 → 供应商”，在那里按“下载 Excel”。“商品库 → 菜单商品”里也有同样的按钮。',
    ],
  ),

  faq(
    'roles',
    'team',
    'role peran izin akses hak permission karyawan 角色 权限 员工',
    [
      'How do I decide what a cashier may do?',
      'In the back office, open Employees → Roles and press Add role. Tick what this role may do at the register and in the office.',
      'Then open Employees → Employees MGT, edit the person and choose the role. Whoever lacks a right can’t press its button.',
    ],
    [
      'Bagaimana mengatur apa yang boleh dilakukan kasir?',
      'Di back office, buka Karyawan → Peran dan tekan Tambah peran. Centang yang boleh dilakukan di kasir dan di back office.',
      'Lalu buka Karyawan → Kelola karyawan, ubah orangnya, dan pilih perannya. Tanpa izin, tombolnya tidak bisa ditekan.',
    ],
    [
      '怎么决定收银员能做什么？',
      '在后台打开“员工 → 角色”，按“添加角色”。勾选这个角色在收银台和后台可以做的事。',
      '再打开“员工 → 员工管理”，编辑该员工并选择角色。没有权限的人按不了相应的按钮。',
    ],
  ),
  faq(
    'admin-pin',
    'team',
    'PIN admin supervisor approval persetujuan kode 管理员 密码 授权',
    [
      'When does a cashier need an admin’s PIN?',
      'To cancel or reopen an order, or to change the register’s settings, when their own role doesn’t allow it.',
      'The admin types their own four digits on the cashier’s tablet. They are set as POS PIN under Employees → Employees MGT.',
    ],
    [
      'Kapan kasir memerlukan PIN admin?',
      'Untuk membatalkan atau membuka kembali pesanan, atau mengubah pengaturan kasir, kalau perannya sendiri tidak mengizinkan.',
      'Admin mengetik empat angkanya sendiri di tablet kasir. PIN itu diatur sebagai PIN POS di Karyawan → Kelola karyawan.',
    ],
    [
      '收银员什么时候需要管理员 PIN？',
      '取消或重新打开订单，或更改收银设置，而自己的角色没有权限时。',
      '管理员在收银员的平板上输入自己的四位数字。它在“员工 → 员工管理”里设置，名称是“POS PIN”。',
    ],
  ),
  faq(
    'tax-fee',
    'team',
    'pajak tax PB1 PPN service charge biaya layanan 税 服务费',
    [
      'Where do I set taxes and service charges?',
      'In the back office, open Library → Fees & tax. Press Add tax or Add fee, type a name and the percentage, and save.',
      'Switch on Global tax to have it on every bill. Whether your prices include it is set under Business Settings → Sales settings.',
    ],
    [
      'Di mana mengatur pajak dan biaya layanan?',
      'Di back office, buka Katalog → Biaya & pajak. Tekan Tambah pajak atau Tambah biaya, isi nama dan persennya, lalu simpan.',
      'Aktifkan Pajak global agar berlaku di setiap tagihan. Apakah harga sudah termasuk pajak, diatur di Pengaturan bisnis → Pengaturan penjualan.',
    ],
    [
      '在哪里设置税和服务费？',
      '在后台打开“商品库 → 税费”。按“添加税费”或“添加费用”，填写名称和百分比，然后保存。',
      '开启“全局税”，每张账单都会计算。价格是否含税，在“业务设置 → 销售设置”里设置。',
    ],
  ),
  faq(
    'extra-fee',
    'team',
    'biaya tambahan extra fee tip tips 附加费 小费',
    [
      'How do I add a fee or a tip to one bill?',
      'Press the table, Pay and then Extra Fee. Choose one under Preset Plan, or type your own under Customize. Press Confirm.',
      'For a tip, press Tip and type it. If a guest leaves the change, tick Keep the change as tip while you take the cash.',
    ],
    [
      'Bagaimana menambah biaya atau tip ke satu tagihan?',
      'Tekan mejanya, Bayar, lalu Biaya Tambahan. Pilih satu di Biaya siap pakai, atau ketik sendiri di Sesuaikan. Tekan Konfirmasi.',
      'Untuk tip, tekan Tip dan ketik nominalnya. Kalau tamu meninggalkan kembalian, centang Simpan kembalian sebagai tip saat menerima uangnya.',
    ],
    [
      '怎么给一张账单加费用或小费？',
      '按桌台、“付款”，再按“附加费”。在“预设费用”里选一项，或在“自定义”里自己输入。按“确认”。',
      '加小费时，按“小费”并输入金额。客人不要找零时，在收现金时勾选“零钱留作小费”。',
    ],
  ),
  faq(
    'payment-settings',
    'team',
    'metode pembayaran QRIS GoPay OVO DANA EDC kartu 付款方式 刷卡',
    [
      'How do I add a payment method?',
      'In the back office, open Business Settings → Payments, and switch on what your cashiers may take.',
      'If a wallet or card terminal is missing, press Add method. Then press Save payment methods, and the register offers them.',
    ],
    [
      'Bagaimana menambah metode pembayaran?',
      'Di back office, buka Pengaturan bisnis → Pembayaran, dan aktifkan yang boleh diterima kasir.',
      'Kalau dompet digital atau mesin EDC Anda belum ada, tekan Tambah metode. Lalu tekan Simpan metode pembayaran agar muncul di kasir.',
    ],
    [
      '怎么添加付款方式？',
      '在后台打开“业务设置 → 付款”，开启收银员可以收的方式。',
      '缺少某个电子钱包或刷卡机时，按“添加方式”。再按“保存付款方式”，收银台就能使用。',
    ],
  ),
  faq(
    'shift',
    'team',
    'shift sif buka tutup kasir closing laci modal 班次 交班 开班',
    [
      'How do I open and close a shift?',
      'At the register, open Shift, count the cash in the drawer, type it in and press Start shift. Do it before the first sale.',
      'At the end, press End current shift, count the drawer again, type the sum and press Close shift. Any difference is kept.',
    ],
    [
      'Bagaimana membuka dan menutup sif?',
      'Di kasir, buka Sif, hitung uang di laci, ketik jumlahnya, dan tekan Mulai sif. Lakukan sebelum penjualan pertama.',
      'Di akhir, tekan Akhiri sif ini, hitung lagi lacinya, ketik jumlahnya, dan tekan Tutup sif. Selisihnya ikut tercatat.',
    ],
    [
      '怎么开始和结束班次？',
      '在收银台打开“班次”，清点钱箱里的现金，输入金额，按“开始班次”。请在第一笔销售前完成。',
      '下班时按“结束当前班次”，再清点一次钱箱，输入金额，按“关闭班次”。差额会一并记录。',
    ],
  ),
  faq(
    'attendance',
    'team',
    'absen absensi hadir masuk kerja clock in 考勤 打卡 签到',
    [
      'How do employees check in and out?',
      'At the register, open Attendance, choose your name and press Check in. Allow the camera and the location: both are needed.',
      'Press Check out when you go home. The back office lists everybody’s times under Employees → Attendance.',
    ],
    [
      'Bagaimana karyawan absen masuk dan pulang?',
      'Di kasir, buka Absensi, pilih nama Anda, dan tekan Absen Masuk. Izinkan kamera dan lokasi: keduanya diperlukan.',
      'Tekan Absen Pulang saat selesai bekerja. Di back office, jam semua orang ada di Karyawan → Absensi.',
    ],
    [
      '员工怎么签到和签退？',
      '在收银台打开“考勤”，选择自己的名字，按“签到”。请允许使用相机和位置，两者都需要。',
      '下班时按“签退”。所有人的时间都列在后台的“员工 → 考勤”里。',
    ],
  ),
  faq(
    'logout',
    'team',
    'logout keluar log out ganti kasir kunci 退出 登出 换班',
    [
      'How does a cashier log out?',
      'End your shift first, so that the drawer is counted. Then press Cashier settings at the top right, and Sign out at the lower left.',
      'For a short break, press the lock beside it instead. Your PIN opens the register again, just as you left it.',
    ],
    [
      'Bagaimana kasir keluar dari akunnya?',
      'Akhiri dulu sif Anda, supaya lacinya dihitung. Lalu tekan Pengaturan kasir di kanan atas, dan Keluar di kiri bawah.',
      'Untuk istirahat sebentar, tekan gembok di sampingnya. PIN Anda membuka kasir lagi, persis seperti ditinggalkan.',
    ],
    [
      '收银员怎么退出登录？',
      '先结束班次，把钱箱点清。然后按右上角的“收银设置”，再按左下角的“退出”。',
      '只是短暂离开时，按旁边的锁。用你的 PIN 就能重新打开，画面和离开时一样。',
    ],
  ),

  faq(
    'lan-server',
    'printing',
    'server IP LAN wifi tidak terhubung offline jaringan 服务器 连不上 局域网',
    [
      'The tablet can’t reach the local PC server. What now?',
      'Connect the tablet and the PC to the same Wi-Fi, not to the one for guests. See that the PC is on and hasn’t gone to sleep.',
      'At the register, press Cashier settings and then IP. Compare POS server address with the PC’s, and press Synchronize.',
    ],
    [
      'Tablet tidak bisa terhubung ke server PC lokal. Bagaimana?',
      'Hubungkan tablet dan PC ke Wi-Fi yang sama, bukan Wi-Fi tamu. Pastikan PC menyala dan tidak dalam mode tidur.',
      'Di kasir, tekan Pengaturan kasir, lalu IP. Cocokkan Alamat server POS dengan alamat PC, dan tekan Sinkronkan.',
    ],
    [
      '平板连不上本地电脑服务器怎么办？',
      '让平板和电脑连同一个 Wi-Fi，不要连客用 Wi-Fi。确认电脑已开机，没有进入睡眠。',
      '在收银台按“收银设置”，再按“IP”。核对“POS 服务器地址”与电脑的地址，按“同步”。',
    ],
  ),
  faq(
    'printer-add',
    'printing',
    'printer wifi LAN tambah pasang IP network 打印机 添加 网络',
    [
      'How do I add a Wi-Fi or LAN printer?',
      'Print the printer’s own test page, usually by holding its feed button while you switch it on. Its IP address is on it.',
      'At the register, press Cashier settings, Printer and then Wi-Fi / LAN. Type the address, save the printer, and press Test.',
    ],
    [
      'Bagaimana menambah printer Wi-Fi atau LAN?',
      'Cetak halaman uji dari printernya, biasanya dengan menahan tombol feed sambil menyalakannya. Alamat IP-nya tertulis di situ.',
      'Di kasir, tekan Pengaturan kasir, Printer, lalu Wi-Fi / LAN. Ketik alamatnya, simpan printernya, dan tekan Uji.',
    ],
    [
      '怎么添加 Wi-Fi 或局域网打印机？',
      '先打印打印机的自检页，通常是按住走纸键再开机。上面有它的 IP 地址。',
      '在收银台按“收银设置”“打印机”，再按“Wi-Fi／局域网”。输入地址，保存打印机，按“测试”。',
    ],
  ),
  faq(
    'bluetooth',
    'printing',
    'bluetooth printer putus pairing disconnect 蓝牙 打印机 断开',
    [
      'How do I get a Bluetooth printer to stay connected?',
      'Pair it in the tablet’s own Bluetooth settings. Then press Cashier settings, Printer and Bluetooth, and choose it there.',
      'Keep it charged and within a few metres, and connect no other tablet to it. Press Test before the first guests come.',
    ],
    [
      'Bagaimana agar printer Bluetooth tidak putus-putus?',
      'Pasangkan dulu di pengaturan Bluetooth tablet. Lalu tekan Pengaturan kasir, Printer, dan Bluetooth, dan pilih printernya di situ.',
      'Jaga baterainya terisi dan jaraknya beberapa meter saja, tanpa tablet lain yang terhubung. Tekan Uji sebelum tamu pertama datang.',
    ],
    [
      '怎么让蓝牙打印机保持连接？',
      '先在平板自己的蓝牙设置里配对。然后按“收银设置”“打印机”和“蓝牙”，在那里选择它。',
      '保持电量充足，距离在几米以内，不要让其他平板连接它。客人到来前按“测试”。',
    ],
  ),
  faq(
    'routing',
    'printing',
    'dapur bar kitchen printer rute label 厨房 吧台 分单打印',
    [
      'How do I send food to the kitchen and drinks to the bar?',
      'At the register, press Cashier settings and Printer. Under Kitchen Print, assign each printer and choose what it prints.',
      'Receipts go under Cashier Print, cup stickers under Label Printing. Print tasks → Kitchen routing shows what has no printer yet.',
    ],
    [
      'Bagaimana mencetak makanan di dapur dan minuman di bar?',
      'Di kasir, tekan Pengaturan kasir dan Printer. Di Cetak dapur, tetapkan setiap printer dan pilih apa yang dicetaknya.',
      'Struk diatur di Cetak kasir, stiker gelas di Cetak label. Tugas cetak → Rute dapur menunjukkan item yang belum punya printer.',
    ],
    [
      '怎么让菜品在厨房、饮料在吧台打印？',
      '在收银台按“收银设置”和“打印机”。在“厨房打印”里分配每台打印机，并选择它要打印的内容。',
      '收据在“收银打印”里设置，杯贴在“标签打印”里设置。“打印任务 → 厨房打印分配”会显示还没有打印机的商品。',
    ],
  ),
  faq(
    'printer-sound',
    'printing',
    'bunyi suara beep buzzer sound alarm 提示音 蜂鸣 声音',
    [
      'How do I make the printer beep after printing?',
      'At the register, press Cashier settings and Printer, and Edit beside the printer. Switch on Printer sound after printing, and save.',
      'The sound comes from the printer and not from the tablet, so it needs a printer with a buzzer. Press Test to hear it.',
    ],
    [
      'Bagaimana agar printer berbunyi setelah mencetak?',
      'Di kasir, tekan Pengaturan kasir dan Printer, lalu Ubah di samping printernya. Aktifkan Bunyi printer setelah mencetak, dan simpan.',
      'Bunyinya berasal dari printer, bukan dari tablet, jadi printernya harus punya buzzer. Tekan Uji untuk mendengarnya.',
    ],
    [
      '怎么让打印机打印后发出提示音？',
      '在收银台按“收银设置”和“打印机”，再按打印机旁的“编辑”。开启“打印后打印机提示音”并保存。',
      '声音来自打印机，不是平板，所以打印机要带蜂鸣器。按“测试”听一听。',
    ],
  ),
  faq(
    'print-failure',
    'printing',
    'struk bon nota receipt reprint cetak ulang printer mati 小票 收据 打印失败 补打',
    [
      'What should I check when a receipt doesn’t print?',
      'Is the printer on, with paper in it and its lid closed? Is it on the same Wi-Fi as the tablet, or near enough for Bluetooth?',
      'Then open Print tasks → Failed and press Retry. First look at what has come out already, or the kitchen cooks it twice.',
    ],
    [
      'Struk tidak keluar, apa yang harus dicek?',
      'Apakah printer menyala, kertasnya ada, dan tutupnya rapat? Apakah Wi-Fi-nya sama dengan tablet, atau cukup dekat untuk Bluetooth?',
      'Lalu buka Tugas cetak → Gagal dan tekan Coba lagi. Lihat dulu apa yang sudah tercetak, agar dapur tidak memasak dua kali.',
    ],
    [
      '小票打不出来要检查什么？',
      '打印机开了吗？有纸吗？盖子关好了吗？和平板在同一个 Wi-Fi 吗？用蓝牙的话，距离够近吗？',
      '然后打开“打印任务 → 失败”，按“重试”。先看看哪些已经打印出来，以免厨房重复制作。',
    ],
  ),
];
