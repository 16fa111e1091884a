import { faq } from './faq-guide';

/** Guides to the register. They name its screens and buttons as each language shows them. */
export const registerGuides = [
  faq(
    'sign-in',
    'start',
    'login masuk sign in password lupa sandi akun 登录 忘记密码 账号',
    [
      'How do I sign in to the register?',
      'Open the Kuvo POS app on the tablet, or your register’s address in a browser. Type your email and password and press Sign in.',
      'If you work in several outlets, choose the one that you are standing in. If you can’t remember your password, press Forgot password?',
    ],
    [
      'Bagaimana cara masuk ke kasir?',
      'Buka aplikasi Kuvo POS di tablet, atau alamat kasir Anda di browser. Ketik email dan kata sandi, lalu tekan Masuk.',
      'Kalau Anda bekerja di beberapa outlet, pilih tempat Anda berada sekarang. Kalau lupa kata sandinya, tekan Lupa kata sandi?',
    ],
    [
      '怎么登录收银台？',
      '在平板上打开 Kuvo POS 应用，或用浏览器打开收银地址。输入邮箱和密码，按“登录”。',
      '如果你在几家门店工作，请选择现在所在的门店。忘了密码时，按“忘记密码？”。',
    ],
  ),
  faq(
    'pos-office',
    'start',
    'register kasir backoffice administrasi beda 收银台 后台 区别',
    [
      'What is the register for, and what the back office?',
      'At the register you take orders and payments, on a tablet or in a browser. It shows only what the counter needs.',
      'In the back office you keep the menu, stock, staff and reports. From the register, press Cashier settings and then Back office.',
    ],
    [
      'Apa beda kasir dan back office?',
      'Di kasir Anda menerima pesanan dan pembayaran, lewat tablet atau browser. Isinya hanya yang perlu di konter.',
      'Di back office Anda mengatur menu, stok, karyawan, dan laporan. Dari kasir, tekan Pengaturan kasir, lalu Administrasi.',
    ],
    [
      '收银台和后台有什么区别？',
      '收银台用来点单和收款，平板或浏览器都可以，只显示柜台需要的内容。',
      '后台用来管理菜单、库存、员工和报表。在收银台按“收银设置”，再按“后台”就能进入。',
    ],
  ),
  faq(
    'outlet',
    'start',
    'outlet cabang toko store branch lokasi 门店 分店',
    [
      'How do I know that I am in the right outlet?',
      'At the register, the outlet’s name stands in brackets after the order number, and under your own name at the lower left.',
      'In the back office, choose the outlet at the top of the page. Every list, price and report then belongs to it.',
    ],
    [
      'Bagaimana memastikan saya di outlet yang benar?',
      'Di kasir, nama outlet ada dalam kurung setelah nomor pesanan, dan di bawah nama Anda di kiri bawah.',
      'Di back office, pilih outlet di bagian atas halaman. Semua daftar, harga, dan laporan lalu milik outlet itu.',
    ],
    [
      '怎么确认自己在正确的门店？',
      '在收银台，门店名称显示在订单号后面的括号里，也在左下角你的名字下面。',
      '在后台，请在页面上方选择门店。之后所有列表、价格和报表都属于这家门店。',
    ],
  ),
  faq(
    'first-day',
    'start',
    'first day opening buka toko persiapan checklist 开业 准备 检查',
    [
      'What should I check before the first sale?',
      'Press Cashier settings, then Printer, and Test beside each one. Paper should come out at the counter and in the kitchen.',
      'Sell one cheap item to yourself and read every line that is printed. Are the name, the prices and the rates right? Then undo the sale.',
    ],
    [
      'Apa yang perlu dicek sebelum penjualan pertama?',
      'Tekan Pengaturan kasir, lalu Printer, dan Uji di samping masing-masing. Kertas harus keluar di konter dan di dapur.',
      'Jual satu item murah ke diri sendiri dan baca setiap baris yang tercetak. Apakah nama, harga, dan tarifnya benar? Lalu batalkan lagi.',
    ],
    [
      '第一次营业前要检查什么？',
      '按“收银设置”，再按“打印机”，逐台按“测试”。柜台和厨房都应该能打出来。',
      '给自己卖一件便宜的商品，逐行核对打印的内容：店名、价格和费率都对吗？然后撤销这笔销售。',
    ],
  ),
  faq(
    'help',
    'start',
    'help bantuan guide panduan tutorial F1 帮助 教程',
    [
      'Where do I find help in the back office?',
      'Press Kuvo POS Guide at the top of the page. It knows which screen you are on, and explains that one first.',
      'Type a word such as “reservation” to find another screen. Or press Explain a control, and then the button in question.',
    ],
    [
      'Di mana bantuan di back office?',
      'Tekan Kuvo POS Guide di bagian atas halaman. Panduan ini tahu Anda sedang di layar mana, dan menjelaskannya lebih dulu.',
      'Ketik kata seperti “reservasi” untuk mencari layar lain. Atau tekan Jelaskan kontrol, lalu tombol yang ingin Anda pahami.',
    ],
    [
      '后台的帮助在哪里？',
      '按页面上方的“Kuvo POS Guide”。它知道你在哪个画面，会先说明这个画面。',
      '输入“预订”之类的词，可以找到其他画面。也可以按“说明一个控件”，再按你想了解的按钮。',
    ],
  ),

  faq(
    'new-order',
    'pos',
    'order pesan pesanan baru input 点单 点菜 下单 开单',
    [
      'How do I create and place an order?',
      'On the Cashier screen, type the number of guests and press a free table. Then press the dishes: each lands on the ticket at the left.',
      'Check the ticket and press Order. The kitchen and the bar get their tickets, and the table turns yellow until it is paid.',
    ],
    [
      'Bagaimana membuat pesanan baru?',
      'Di layar Kasir, ketik jumlah tamu dan tekan meja yang kosong. Lalu tekan menunya: semuanya masuk ke tiket di sebelah kiri.',
      'Periksa tiketnya dan tekan Pesan. Dapur dan bar menerima tiketnya, dan meja menjadi kuning sampai dibayar.',
    ],
    [
      '怎么点单并下单？',
      '在“收银员”画面输入人数，按一张空桌。然后按菜品，每一道都会出现在左边的订单上。',
      '核对订单后按“下单”。厨房和吧台会收到各自的小票，桌台变成黄色，直到付款。',
    ],
  ),
  faq(
    'existing-table',
    'pos',
    'tambah pesanan add more nambah meja table 加菜 加单 追加',
    [
      'How do I add items to a table that has already ordered?',
      'On the Cashier screen, press the yellow table. What has been ordered stands on the ticket, and stays as it is.',
      'Press the new dishes and then Order. They join the same bill, and only they are printed in the kitchen.',
    ],
    [
      'Bagaimana menambah pesanan di meja yang sudah memesan?',
      'Di layar Kasir, tekan meja yang kuning. Yang sudah dipesan ada di tiket dan tidak berubah.',
      'Tekan menu tambahannya, lalu Pesan. Semuanya masuk ke tagihan yang sama, dan hanya tambahan itu yang dicetak di dapur.',
    ],
    [
      '已经下单的桌台怎么加菜？',
      '在“收银员”画面按黄色的桌台。已点的菜品显示在订单上，不会变动。',
      '按要加的菜品，再按“下单”。它们计入同一张账单，厨房只打印新加的部分。',
    ],
  ),
  faq(
    'service-type',
    'pos',
    'move table ganti takeaway bungkus dine-in delivery 换桌 转台 外带 打包',
    [
      'How do I change the table, or make it a takeaway?',
      'Press the table, Open bill, Edit order and then Change. Choose another table, or takeaway instead of dine-in, and press Save changes.',
      'To pack only one dish, press Takeaway in its window before you add it. The kitchen then knows that it is to be packed.',
    ],
    [
      'Bagaimana pindah meja, atau mengubah jadi bungkus?',
      'Tekan mejanya, Buka tagihan, Ubah pesanan, lalu Ubah. Pilih meja lain, atau bawa pulang, dan tekan Simpan perubahan.',
      'Kalau hanya satu menu yang dibungkus, tekan Bungkus di jendelanya sebelum menambahkannya. Dapur lalu tahu menu itu dibungkus.',
    ],
    [
      '怎么换桌，或改成外带？',
      '按桌台，再依次按“打开账单”“修改订单”和“更改”。选择另一张桌台，或把堂食改成外带，然后按“保存更改”。',
      '只打包一道菜时，加入前在它的窗口里按“外带”。厨房就知道这道菜要打包。',
    ],
  ),
  faq(
    'combo',
    'pos',
    'combo paket set bundling hemat 套餐 组合',
    [
      'How do I order a combo?',
      'Press the combo and choose a dish for each of its parts. Where a choice costs extra, the price stands beside it.',
      'Press Confirm. The ticket shows the combo as one line, and the kitchen gets every part of it.',
    ],
    [
      'Bagaimana memesan paket?',
      'Tekan paketnya dan pilih menu untuk setiap bagiannya. Kalau sebuah pilihan kena tambahan, harganya tertulis di situ.',
      'Tekan Konfirmasi. Di tiket paket itu menjadi satu baris, dan dapur menerima semua isinya.',
    ],
    [
      '怎么点套餐？',
      '按套餐，为每个部分选一道菜。需要加价的选项，旁边会标出价格。',
      '按“确认”。订单上套餐显示为一行，厨房会收到其中的每一道菜。',
    ],
  ),
  faq(
    'hold',
    'pos',
    'hold tahan tunda jeda later nanti 暂存 稍后 晚点上',
    [
      'What does Hold on an item do?',
      'Press Hold in the dish’s window before you add it. It stands on the bill, but reaches the kitchen only when the bill closes.',
      'To pause a whole ticket, press Hold below it. When the guests are ready, press Edit and Cancel hold, and then Order.',
    ],
    [
      'Apa arti Tahan pada sebuah item?',
      'Tekan Tahan di jendela menu sebelum menambahkannya. Menu itu ada di tagihan, tetapi baru dikirim ke dapur saat tagihan ditutup.',
      'Untuk menjeda seluruh tiket, tekan Tahan di bawahnya. Saat tamu siap, tekan Ubah dan Batal Tahan, lalu Pesan.',
    ],
    [
      '商品上的“暂存”有什么用？',
      '加入前在菜品窗口里按“暂存”。它会记在账单上，但要到结账时才送到厨房。',
      '要暂停整张订单，按订单下方的“暂存”。客人准备好后，按“编辑”和“取消暂存”，再按“下单”。',
    ],
  ),
  faq(
    'gift',
    'pos',
    'gift gratis free traktir komplimen 赠送 免费 送菜',
    [
      'How do I give an item for free?',
      'Press Gift in the dish’s window before you add it. It stays on the ticket and is cooked as always, but costs Rp0.',
      'A few items may be protected, and can’t be gifts. What you gave away is listed in the report Item Gift Summary.',
    ],
    [
      'Bagaimana memberi item gratis?',
      'Tekan Gratis di jendela menu sebelum menambahkannya. Menu itu tetap di tiket dan dimasak seperti biasa, tetapi harganya Rp0.',
      'Beberapa menu mungkin dilindungi dan tidak bisa digratiskan. Yang Anda berikan tercatat di laporan Ringkasan Item Hadiah.',
    ],
    [
      '怎么免费赠送一道菜？',
      '加入前在菜品窗口里按“赠送”。它仍在订单上，厨房照常制作，价格为 Rp0。',
      '有些商品受保护，不能赠送。送出的菜品可以在报表“商品赠送汇总”里查到。',
    ],
  ),
  faq(
    'pay',
    'pos',
    'bayar pay cash tunai kembalian change checkout QRIS 付款 结账 买单 找零',
    [
      'How do I take a payment, in cash or otherwise?',
      'Press the table and then Pay. Choose how the guest pays: Cash, Member Card, Bank Transfer, QRIS or Others.',
      'For cash, type what the guest hands you, and the change is shown. Press Confirm, and the receipt is printed.',
    ],
    [
      'Bagaimana menerima pembayaran?',
      'Tekan mejanya, lalu Bayar. Pilih cara tamu membayar: Tunai, Kartu Anggota, Transfer Bank, QRIS, atau Lainnya.',
      'Untuk tunai, ketik uang yang diterima, dan kembaliannya langsung terlihat. Tekan Konfirmasi, lalu struk dicetak.',
    ],
    [
      '客人付款结账时怎么操作？',
      '按桌台，再按“付款”。选择客人的付款方式：“现金”“会员卡”“银行转账”“QRIS”或“其他”。',
      '收现金时，输入客人给的金额，屏幕会显示找零。按“确认”，收据随即打印。',
    ],
  ),
  faq(
    'split',
    'pos',
    'split bill pisah patungan bayar sendiri-sendiri 拆单 分单 AA制 分开付',
    [
      'How do I split a bill?',
      'Press the table, Pay and then Split. Tick the dishes that one guest pays for, and set how many of each.',
      'Press Confirm. They become a bill of their own, which is paid first. The rest stays on the table’s bill.',
    ],
    [
      'Bagaimana memisah tagihan?',
      'Tekan mejanya, Bayar, lalu Pisah Bill. Centang menu yang dibayar satu tamu, dan atur jumlahnya.',
      'Tekan Konfirmasi. Menu itu menjadi tagihan sendiri, yang dibayar lebih dulu. Sisanya tetap di tagihan meja.',
    ],
    [
      '怎么拆单分开付？',
      '按桌台、“付款”，再按“拆单”。勾选一位客人要付的菜品，并设定数量。',
      '按“确认”。这些菜品成为单独的账单，先行付款，其余的留在这桌的账单上。',
    ],
  ),
  faq(
    'cancel',
    'pos',
    'cancel batal void hapus pesanan 取消 作废 退单',
    [
      'How do I cancel a whole order?',
      'Press the table and then Cancel order. You may be asked for a reason, and for an admin’s PIN.',
      'For an order without a table, open Orders, choose it and press Cancel. The kitchen gets a ticket that says so.',
    ],
    [
      'Bagaimana membatalkan seluruh pesanan?',
      'Tekan mejanya, lalu Batalkan pesanan. Anda mungkin diminta memilih alasan dan memasukkan PIN admin.',
      'Untuk pesanan tanpa meja, buka Pesanan, pilih pesanannya, dan tekan Batal. Dapur menerima tiket pembatalannya.',
    ],
    [
      '怎么取消整张订单？',
      '按桌台，再按“取消订单”。系统可能会要求选择原因，并输入管理员 PIN。',
      '没有桌台的订单，请打开“订单”，选中后按“取消”。厨房会收到取消小票。',
    ],
  ),
  faq(
    'cancel-held',
    'pos',
    'remove hapus item salah input batch held 删除 退菜 点错',
    [
      'How do I remove several items, or what is on hold?',
      'Before the ticket is sent, press Edit below it and then Batch return. Choose the dishes that should go, and confirm.',
      'If the whole ticket is on hold, press Edit and then Cancel ticket to drop it, or Cancel hold to go on with it.',
    ],
    [
      'Bagaimana menghapus beberapa item, atau yang ditahan?',
      'Sebelum tiket dikirim, tekan Ubah di bawahnya, lalu Pengembalian Batch. Pilih menu yang dihapus, lalu konfirmasi.',
      'Kalau seluruh tiket ditahan, tekan Ubah, lalu Batalkan untuk membuangnya, atau Batal Tahan untuk melanjutkannya.',
    ],
    [
      '怎么一次删除几道菜，或取消暂存的菜？',
      '下单前，按订单下方的“编辑”，再按“批量取消商品”。选择要删除的菜品并确认。',
      '如果整张订单已暂存，按“编辑”，再按“取消”放弃订单，或按“取消暂存”继续点单。',
    ],
  ),
  faq(
    'refund',
    'pos',
    'refund retur uang kembali pengembalian dana balikin 退款 退钱 退货',
    [
      'How do I refund a paid order?',
      'Open Orders, press Paid at the right and choose the order. Press Refund payment, and choose the payment and a reason.',
      'Press Refund selected payment. Cash goes back from the drawer; card and QRIS payments you return at the bank’s terminal or app.',
    ],
    [
      'Bagaimana refund pesanan yang sudah dibayar?',
      'Buka Pesanan, tekan Sudah dibayar di kanan, dan pilih pesanannya. Tekan Pengembalian dana, lalu pilih pembayaran dan alasannya.',
      'Tekan Kembalikan pembayaran terpilih. Uang tunai diambil dari laci; kartu dan QRIS dikembalikan lewat mesin EDC atau aplikasi bank.',
    ],
    [
      '已付款的订单怎么退款？',
      '打开“订单”，按右边的“已付款”并选择订单。按“退款”，选择要退的付款和原因。',
      '按“退还所选付款”。现金从钱箱退给客人；刷卡和 QRIS 付款要在银行的终端或应用里退回。',
    ],
  ),
  faq(
    'price-edit',
    'pos',
    'harga price ubah ganti edit salah 改价 价格 修改',
    [
      'How do I change an item’s price?',
      'On the ticket, press the pencil beside the dish’s price. Type the new price, choose This order only and press Confirm price.',
      'To change it for good, choose Update menu price there, or edit the item in the back office under Library → Menu items.',
    ],
    [
      'Bagaimana mengubah harga item?',
      'Di tiket, tekan pensil di samping harganya. Ketik harga baru, pilih Hanya pesanan ini, dan tekan Konfirmasi harga.',
      'Untuk seterusnya, pilih Perbarui harga menu di situ, atau ubah itemnya di back office lewat Katalog → Item menu.',
    ],
    [
      '怎么修改商品价格？',
      '在订单上按菜品价格旁的铅笔。输入新价格，选择“仅限此订单”，再按“确认价格”。',
      '要长期修改，请在那里选择“更新菜单价格”，或在后台的“商品库 → 菜单商品”里编辑商品。',
    ],
  ),

  faq(
    'discount-all',
    'discounts',
    'discount diskon potongan harga semua 打折 折扣 优惠 整单',
    [
      'How do I give a discount on the whole bill?',
      'Before the order is sent, press Discount below the ticket. Type the percentage, choose a reason and press Apply discount.',
      'If it has been sent, press the table, Pay and then Discount All. There you can type a percentage or an amount in rupiah.',
    ],
    [
      'Bagaimana memberi diskon untuk seluruh tagihan?',
      'Sebelum pesanan dikirim, tekan Diskon di bawah tiket. Ketik persennya, pilih alasan, dan tekan Terapkan diskon.',
      'Kalau sudah dikirim, tekan mejanya, Bayar, lalu Diskon Semua. Di situ Anda bisa mengetik persen atau nominal rupiah.',
    ],
    [
      '怎么给整单打折扣？',
      '下单前，按订单下方的“折扣”。输入百分比，选择原因，再按“应用折扣”。',
      '已经下单的，按桌台、“付款”，再按“整单折扣”。这里可以输入百分比，也可以输入金额。',
    ],
  ),
  faq(
    'partial-discount',
    'discounts',
    'discount diskon sebagian satu item tertentu 部分折扣 单品 打折',
    [
      'How do I discount only some of the items?',
      'Press the table, Pay and then Partial Discount. Tick the dishes that are to cost less, or Select All.',
      'Type the percentage or press one of those offered, choose a reason and press Confirm. The other dishes keep their price.',
    ],
    [
      'Bagaimana memberi diskon untuk beberapa item saja?',
      'Tekan mejanya, Bayar, lalu Diskon Sebagian. Centang menu yang diberi diskon, atau Pilih Semua.',
      'Ketik persennya atau tekan salah satu pilihan, pilih alasan, dan tekan Konfirmasi. Harga menu lain tidak berubah.',
    ],
    [
      '怎么只给部分商品打折？',
      '按桌台、“付款”，再按“部分折扣”。勾选要打折的菜品，或按“全选”。',
      '输入百分比或按现成的选项，选择原因，再按“确认”。其他菜品价格不变。',
    ],
  ),
  faq(
    'clear-discount',
    'discounts',
    'hapus diskon remove discount batal potongan 清除折扣 取消折扣',
    [
      'How do I remove a discount?',
      'Press the table and Pay, and then Clear Discount. It lists every discount on the bill with its amount.',
      'Remove one with the × beside it, or press Clear Discount there to take them all off. The total follows at once.',
    ],
    [
      'Bagaimana menghapus diskon?',
      'Tekan mejanya dan Bayar, lalu Hapus Diskon. Semua diskon di tagihan itu tampil dengan nilainya.',
      'Hapus satu dengan × di sampingnya, atau tekan Hapus Diskon di situ untuk menghapus semuanya. Totalnya langsung berubah.',
    ],
    [
      '怎么取消折扣？',
      '按桌台和“付款”，再按“清除折扣”。账单上的每项折扣和金额都会列出。',
      '按旁边的 × 去掉一项，或在那里按“清除折扣”全部去掉。合计随即更新。',
    ],
  ),
  faq(
    'promotion-create',
    'discounts',
    'promo promotion happy hour beli gratis 促销 活动 买一送一',
    [
      'How do I create a promotion?',
      'In the back office, open Promotion → Promotion and press Add promotion. Choose the kind of offer, the discount and the items.',
      'Set its days and hours and press Save. The register then takes the discount off by itself whenever an order fits.',
    ],
    [
      'Bagaimana membuat promosi?',
      'Di back office, buka Promosi → Promosi dan tekan Tambah promosi. Pilih jenis promo, diskon, dan itemnya.',
      'Atur hari dan jamnya, lalu tekan Simpan. Setelah itu kasir memotong harga sendiri setiap kali pesanan memenuhi syarat.',
    ],
    [
      '怎么创建促销活动？',
      '在后台打开“促销 → 促销”，按“添加促销”。选择优惠方式、折扣和商品。',
      '设定日期和时段，按“保存”。之后只要订单符合条件，收银台就会自动减价。',
    ],
  ),
  faq(
    'cashier-only',
    'discounts',
    'cashier only kasir saja khusus konter 仅限收银台 线下',
    [
      'How do I keep an offer for the counter only?',
      'In the back office, open Promotion → Promotion, edit the offer and tick Only available at cashier.',
      'For a coupon, switch off Available For Online User. Guests who order by QR or in the online store then don’t see it.',
    ],
    [
      'Bagaimana membuat promo yang hanya berlaku di kasir?',
      'Di back office, buka Promosi → Promosi, ubah promonya, dan centang Hanya di kasir.',
      'Untuk kupon, matikan Tersedia untuk pelanggan online. Tamu yang memesan lewat QR atau toko online tidak akan melihatnya.',
    ],
    [
      '怎么让优惠只在收银台使用？',
      '在后台打开“促销 → 促销”，编辑该活动，勾选“仅限收银台”。',
      '如果是优惠券，请关闭“线上顾客可领取”。扫码点单或在网店下单的客人就看不到它。',
    ],
  ),
  faq(
    'promo-missing',
    'discounts',
    'promo tidak muncul not working gagal jalan 促销 不生效 没有折扣',
    [
      'Why is my promotion not applied?',
      'Open it under Promotion → Promotion. Is it active and for this outlet, and do its dates, days and hours include this moment?',
      'Then compare the order with its rules: the items, the number and the amount. Items marked Non-discounted are usually left out.',
    ],
    [
      'Kenapa promo saya tidak muncul di tagihan?',
      'Buka promonya lewat Promosi → Promosi. Apakah aktif, untuk outlet ini, dan tanggal, hari, serta jamnya mencakup saat ini?',
      'Lalu cocokkan pesanan dengan syaratnya: item, jumlah, dan nilainya. Item bertanda Tanpa diskon biasanya tidak ikut.',
    ],
    [
      '促销活动为什么没有生效？',
      '在“促销 → 促销”里打开它。它是否已启用、适用于本店？日期、星期和时段是否包括现在？',
      '再对照订单和活动条件：商品、数量和金额。标了“不打折”的商品通常不参加。',
    ],
  ),
  faq(
    'coupon',
    'discounts',
    'coupon code kupon 优惠券',
    [
      'How do I create a coupon and use it?',
      'In the back office, open Promotion → Coupon and press Add coupon. Set the discount and the dates, the name and code under Coupon identity, and save.',
      'At the register, press the table, Pay and then Coupon. Type the guest’s code and press Redeem code.',
    ],
    [
      'Bagaimana membuat dan memakai kupon?',
      'Di back office, buka Promosi → Kupon dan tekan Tambah kupon. Atur diskon dan masa berlakunya, isi bagian Nama, kode, dan outlet, lalu simpan.',
      'Di kasir, tekan mejanya, Bayar, lalu Kupon. Ketik kode dari tamu dan tekan Gunakan kode.',
    ],
    [
      '怎么创建和使用优惠券？',
      '在后台打开“促销 → 优惠券”，按“添加优惠券”。设定折扣和有效期，在“优惠券信息”里填写名称和代码，然后保存。',
      '在收银台按桌台、“付款”，再按“优惠券”。输入客人的代码，按“使用代码”。',
    ],
  ),
  faq(
    'voucher',
    'discounts',
    'voucher hadiah gift card belanja 代金券 礼券 抵用券',
    [
      'How do I take a voucher at checkout?',
      'First create it: in the back office, open Promotion → Voucher, press Add, type a name and an amount, and save.',
      'At the register, press the table, Pay and then Voucher. Choose it, set how many the guest hands you, and press Confirm.',
    ],
    [
      'Bagaimana menerima voucher saat pembayaran?',
      'Buat dulu vouchernya: di back office, buka Promosi → Voucher, tekan Tambah, isi nama dan nilainya, lalu simpan.',
      'Di kasir, tekan mejanya, Bayar, lalu Voucher. Pilih vouchernya, atur jumlah yang diberikan tamu, dan tekan Konfirmasi.',
    ],
    [
      '结账时怎么收代金券？',
      '先创建代金券：在后台打开“促销 → 代金券”，按“添加”，填写名称和金额，然后保存。',
      '在收银台按桌台、“付款”，再按“代金券”。选中它，设定客人给的张数，再按“确认”。',
    ],
  ),
  faq(
    'protected-items',
    'discounts',
    'non-discounted tanpa diskon protected rokok 不打折 不参与',
    [
      'How do I keep an item out of all discounts?',
      'In the back office, open Library → Menu items, edit the item, tick Non-discounted and save.',
      'Discounts at the register then leave it out, and it can’t be given as a gift. Only a promotion that allows such items takes it in.',
    ],
    [
      'Bagaimana agar sebuah item tidak pernah didiskon?',
      'Di back office, buka Katalog → Item menu, ubah itemnya, centang Tanpa diskon, lalu simpan.',
      'Diskon di kasir lalu melewatinya, dan item itu tidak bisa digratiskan. Hanya promo yang mengizinkannya yang tetap berlaku.',
    ],
    [
      '怎么让某个商品不参加任何折扣？',
      '在后台打开“商品库 → 菜单商品”，编辑该商品，勾选“不打折”，然后保存。',
      '收银台的折扣会跳过它，也不能把它赠送。只有特别允许的促销活动才会包括它。',
    ],
  ),

  faq(
    'member-select',
    'members',
    'member pilih anggota pelanggan attach 选择会员 会员',
    [
      'How do I put a member on a bill?',
      'On the ticket, press Choose member and search by name or phone number. Their prices and points count from then on.',
      'Forgotten until the end? Press the table and Pay, and then + Member above the buttons, before you take the money.',
    ],
    [
      'Bagaimana memasukkan member ke tagihan?',
      'Di tiket, tekan Pilih anggota dan cari lewat nama atau nomor telepon. Sejak itu harga dan poin membernya berlaku.',
      'Baru ingat di akhir? Tekan mejanya dan Bayar, lalu + Anggota di atas tombol-tombolnya, sebelum menerima uangnya.',
    ],
    [
      '怎么把会员加到账单上？',
      '在订单上按“选择会员”，用姓名或电话查找。之后就按会员的价格和积分计算。',
      '最后才想起来？按桌台和“付款”，在收款前按按钮上方的“+ 会员”。',
    ],
  ),
  faq(
    'member-create',
    'members',
    'daftar member baru register pelanggan 新会员 注册 办卡',
    [
      'How do I register a new member?',
      'At the register, open Member and press New member. A name and a phone number are enough; press Save changes.',
      'A card is optional. If the guest wants to keep a balance or get special prices, press Issue member card.',
    ],
    [
      'Bagaimana mendaftarkan member baru?',
      'Di kasir, buka Anggota dan tekan Anggota baru. Nama dan nomor telepon sudah cukup; tekan Simpan perubahan.',
      'Kartu tidak wajib. Kalau tamu ingin menyimpan saldo atau mendapat harga khusus, tekan Terbitkan kartu member.',
    ],
    [
      '怎么登记新会员？',
      '在收银台打开“会员”，按“新会员”。填写姓名和电话就够了，然后按“保存更改”。',
      '会员卡不是必需的。客人想储值或享受特别价格时，再按“发放会员卡”。',
    ],
  ),
  faq(
    'member-price',
    'members',
    'harga member price khusus anggota 会员价 会员折扣',
    [
      'How do member prices work?',
      'In the back office, open Library → Menu items and type a member price beside the general price of the item.',
      'Guests get it whose card has Member Price as its benefit, under Member → Card benefits. Choose the member on the ticket.',
    ],
    [
      'Bagaimana cara kerja harga member?',
      'Di back office, buka Katalog → Item menu dan isi harga member di samping harga umum itemnya.',
      'Harga ini berlaku bagi tamu yang kartunya memberi Harga Member; lihat Anggota → Manfaat kartu. Pilih membernya di tiket.',
    ],
    [
      '会员价怎么用？',
      '在后台打开“商品库 → 菜单商品”，在商品的普通价旁填写会员价。',
      '会员卡权益为“会员价”的客人可以享受，见“会员 → 会员卡权益”。点单时在订单上选择会员。',
    ],
  ),
  faq(
    'topup',
    'members',
    'top-up topup isi saldo deposit kartu 充值 储值',
    [
      'How do I top up a member card?',
      'At the register, open Member, choose the guest and press Top up beside the card. Choose a plan, or type any amount.',
      'Press Continue to checkout and take the money. The new balance, with the plan’s bonus, is on the card at once.',
    ],
    [
      'Bagaimana top up atau isi saldo kartu member?',
      'Di kasir, buka Anggota, pilih tamunya, dan tekan Top up di samping kartunya. Pilih paket, atau ketik nominal bebas.',
      'Tekan Lanjut ke pembayaran dan terima uangnya. Saldo baru, termasuk tambahan dari paketnya, langsung ada di kartu.',
    ],
    [
      '怎么给会员卡充值？',
      '在收银台打开“会员”，选择客人，按会员卡旁的“充值”。选择充值方案，或输入任意金额。',
      '按“继续结账”并收款。新余额连同方案赠送的金额会立即到卡上。',
    ],
  ),
  faq(
    'topup-missing',
    'members',
    'top-up topup tidak bisa hilang frozen beku 充值 没有按钮 冻结',
    [
      'Why can’t I press Top up, or not see it?',
      'The guest needs a card: if there is none, press Issue member card. A frozen card or an inactive member can’t be topped up.',
      'If the button is missing for every member, your role may not take payments. Ask an admin to allow it under Employees → Roles.',
    ],
    [
      'Kenapa tombol Top up tidak ada atau tidak bisa ditekan?',
      'Tamu perlu kartu: kalau belum ada, tekan Terbitkan kartu member. Kartu yang dibekukan atau member nonaktif tidak bisa diisi.',
      'Kalau tombolnya hilang di semua member, peran Anda belum boleh menerima pembayaran. Minta admin mengaturnya di Karyawan → Peran.',
    ],
    [
      '为什么看不到或按不了“充值”？',
      '客人需要有会员卡：没有的话，按“发放会员卡”。已冻结的卡或已停用的会员不能充值。',
      '如果所有会员都没有这个按钮，说明你的角色不能收款。请管理员在“员工 → 角色”里开通。',
    ],
  ),
  faq(
    'points',
    'members',
    'poin points reward tukar loyalty 积分 抵扣 兑换',
    [
      'How does a member pay with points?',
      'Choose the member on the ticket. Press Pay and then Points, type how many points to use, and press Confirm.',
      'How points are earned, and how much of a bill they may pay, is set in the back office under Member → Points.',
    ],
    [
      'Bagaimana member membayar dengan poin?',
      'Pilih membernya di tiket. Tekan Bayar, lalu Poin, ketik jumlah poin yang dipakai, dan tekan Konfirmasi.',
      'Cara mendapat poin, dan berapa bagian tagihan yang boleh dibayar dengannya, diatur di back office lewat Anggota → Poin.',
    ],
    [
      '会员怎么用积分付款？',
      '在订单上选择会员。按“付款”，再按“积分抵扣”，输入要用的积分，按“确认”。',
      '积分如何获得、最多能抵多少账单，在后台的“会员 → 积分抵扣”里设置。',
    ],
  ),
  faq(
    'wallet-pay',
    'members',
    'saldo kartu bayar balance wallet 会员卡 余额 付款',
    [
      'How does a guest pay with the balance on a card?',
      'Choose the member on the ticket, press Pay and then Member Card. The balance is shown before you confirm.',
      'If it isn’t enough, take what is there, and the rest in cash or another way. Or top the card up first.',
    ],
    [
      'Bagaimana tamu membayar dengan saldo kartu?',
      'Pilih membernya di tiket, tekan Bayar, lalu Kartu Anggota. Saldonya terlihat sebelum Anda mengonfirmasi.',
      'Kalau saldonya kurang, pakai yang ada, dan sisanya tunai atau cara lain. Atau isi saldo kartunya dulu.',
    ],
    [
      '客人怎么用会员卡余额付款？',
      '在订单上选择会员，按“付款”，再按“会员卡”。确认前会显示余额。',
      '余额不够时，先用完余额，其余用现金或其他方式支付。也可以先给卡充值。',
    ],
  ),
];
