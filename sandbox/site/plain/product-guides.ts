import type { PlainPage } from './plain-text';

/** What a part of the program does, for somebody who doesn't have it yet. */
export const PRODUCT_GUIDES: Record<string, PlainPage> = {
  '/pos-software': {
    en: {
      title: 'Order, pay, and see the day',
      lead: 'The register takes an order in a few presses. Everything after that comes from the same order.',
      parts: [
        [
          'Take the order',
          'Choose a table, takeaway or delivery, then press the dishes. Size, toppings and notes are asked for only where a dish has them.',
        ],
        [
          'Tell the kitchen',
          'Each printer gets the dishes that it is there for: drinks at the bar, food in the kitchen.',
        ],
        [
          'Take the payment',
          'Cash, QRIS, card, or several of them for one bill. The change stands on the screen before the drawer opens.',
        ],
        [
          'Close the day',
          'Count the drawer at the end of the shift. The report shows sales, payments and refunds of every outlet.',
        ],
        [
          'Without the internet',
          'The register goes on with its own copy of your menu, and sends everything when the connection is back.',
        ],
      ],
    },
    id: {
      title: 'Pesan, bayar, dan lihat hasil hari ini',
      lead: 'Kasir mencatat pesanan dalam beberapa ketukan. Sisanya terisi dari pesanan yang sama.',
      parts: [
        [
          'Catat pesanan',
          'Pilih meja, bawa pulang, atau pesan antar, lalu tekan menunya. Ukuran, topping, dan catatan hanya ditanyakan bila menunya memang punya.',
        ],
        ['Kabari dapur', 'Tiap printer menerima bagiannya: minuman di bar, makanan di dapur.'],
        [
          'Terima pembayaran',
          'Tunai, QRIS, kartu, atau gabungan untuk satu tagihan. Kembaliannya tampil di layar sebelum laci terbuka.',
        ],
        [
          'Tutup hari',
          'Hitung isi laci di akhir sif. Laporannya memuat penjualan, pembayaran, dan pengembalian dana tiap outlet.',
        ],
        [
          'Tanpa internet',
          'Kasir tetap jalan dengan salinan menu Anda, lalu mengirim semuanya begitu koneksi kembali.',
        ],
      ],
    },
    zh: {
      title: '点单、收款、看清一天',
      lead: '收银台点几下就接好一单，后面的事都从这一单开始。',
      parts: [
        ['接单', '选桌台、外带或配送，再点菜品。只有菜品设了规格、加料和备注，才会询问。'],
        ['通知厨房', '每台打印机只收到自己负责的菜品：饮料在吧台，热菜在厨房。'],
        ['收款', '现金、QRIS、刷卡，一张账单也可以混合付款。钱箱打开前，屏幕上已经显示找零。'],
        ['结束一天', '交班时清点钱箱。报表列出每家门店的销售、收款和退款。'],
        ['没有网络时', '收银台用自己保存的菜单继续工作，网络恢复后全部上传。'],
      ],
    },
  },
  '/customer-loyalty': {
    en: {
      title: 'Guests who come back',
      lead: 'A phone number is enough to find a member, with prices, points and balance.',
      parts: [
        [
          'Members',
          'Guests join at the till or on your online menu. You choose what each level gets: a lower price, a discount, or more points.',
        ],
        ['Points', 'They collect with every order and pay with them later. You set how much a point is worth.'],
        ['Balance', 'A guest tops up once and pays with one press from then on. A top-up can bring something extra.'],
        ['Coupons and birthdays', 'Give a code to a few people, or a small present to everybody on their day.'],
      ],
    },
    id: {
      title: 'Tamu yang kembali lagi',
      lead: 'Cukup nomor telepon untuk menemukan member, lengkap dengan harga, poin, dan saldonya.',
      parts: [
        [
          'Member',
          'Tamu mendaftar di kasir atau di menu online Anda. Anda yang menentukan hak tiap level: harga lebih murah, diskon, atau poin lebih banyak.',
        ],
        ['Poin', 'Terkumpul di setiap pesanan dan bisa dipakai membayar nanti. Nilai satu poin Anda yang atur.'],
        ['Saldo', 'Tamu mengisi sekali, lalu membayar dengan satu ketukan. Isi ulang juga bisa diberi bonus.'],
        [
          'Kupon dan ulang tahun',
          'Bagikan kode ke beberapa orang, atau hadiah kecil untuk siapa saja yang berulang tahun.',
        ],
      ],
    },
    zh: {
      title: '客人会再来',
      lead: '报手机号就能找到会员，会员价、积分和余额都在。',
      parts: [
        ['会员', '客人可以在收银台或您的在线菜单上加入。每个等级享受什么由您决定：会员价、折扣，或更多积分。'],
        ['积分', '每次下单都累积，以后可以抵扣。一个积分值多少由您设定。'],
        ['储值', '客人充值一次，之后点一下就付款。充值还可以送一点。'],
        ['优惠券和生日', '给几位客人发一个优惠码，或给每位寿星送一份小礼物。'],
      ],
    },
  },
  '/inventory-management': {
    en: {
      title: 'Stock that counts along',
      lead: 'Write down once what goes into a dish. From then on, every sale takes it off the shelf.',
      parts: [
        [
          'Recipes',
          'A latte uses 18 grams of coffee and 180 millilitres of milk. The program counts, and shows what a dish costs you.',
        ],
        [
          'Deliveries and counts',
          'Enter what came in, and what you counted. The difference is shown, and who entered it.',
        ],
        ['Buy in time', 'A list shows what runs low, before somebody stands in front of an empty shelf.'],
        ['Sold out', 'Mark a dish at the till, and guests no longer find it on their phones either.'],
      ],
    },
    id: {
      title: 'Stok ikut terhitung',
      lead: 'Tulis sekali saja bahan sebuah menu. Setelah itu, setiap penjualan menguranginya sendiri.',
      parts: [
        [
          'Resep',
          'Satu latte memakai 18 gram kopi dan 180 mililiter susu. Program menghitungnya, dan menunjukkan biaya tiap menu.',
        ],
        [
          'Barang masuk dan hitung stok',
          'Masukkan barang yang datang dan hasil hitungan Anda. Selisihnya terlihat, juga siapa yang memasukkannya.',
        ],
        ['Belanja tepat waktu', 'Ada daftar bahan yang menipis, sebelum seseorang berdiri di depan rak kosong.'],
        ['Habis', 'Tandai menu di kasir, dan tamu pun tidak lagi bisa memesannya dari ponsel.'],
      ],
    },
    zh: {
      title: '库存自己会数',
      lead: '一道菜用什么料，只写一次。以后每卖一份，库存自动扣减。',
      parts: [
        ['配方', '一杯拿铁用 18 克咖啡、180 毫升牛奶。程序帮您算，也告诉您每道菜的成本。'],
        ['进货和盘点', '录入到货和盘点的数量。差多少、谁录的，都看得到。'],
        ['及时进货', '有一张清单列出快用完的原料，不会等到架子空了才发现。'],
        ['售罄', '在收银台标记售罄，客人的手机上也就点不到了。'],
      ],
    },
  },
  '/restaurant-pos': {
    en: {
      title: 'For a full house',
      lead: 'Tables, kitchen and staff see the same order, each as they need it.',
      parts: [
        [
          'The floor',
          'All tables on one screen: free, occupied, and what each still has to pay. Move guests, join tables, or split a bill.',
        ],
        ['The kitchen', 'Orders arrive on paper or on a screen, with their notes, the oldest first.'],
        [
          'The staff',
          'Everybody signs in as themselves. You decide who may give a discount, cancel a dish or see the totals.',
        ],
        ['Reservations', 'A table that is booked says so, before somebody else sits down there.'],
      ],
    },
    id: {
      title: 'Untuk restoran yang penuh',
      lead: 'Meja, dapur, dan karyawan melihat pesanan yang sama, masing-masing sesuai kebutuhannya.',
      parts: [
        [
          'Denah meja',
          'Semua meja di satu layar: kosong, terisi, dan berapa yang belum dibayar. Pindahkan tamu, gabungkan meja, atau pisahkan tagihan.',
        ],
        ['Dapur', 'Pesanan datang di kertas atau di layar, lengkap dengan catatannya, yang terlama di depan.'],
        [
          'Karyawan',
          'Setiap orang masuk dengan akunnya sendiri. Anda yang menentukan siapa boleh memberi diskon, membatalkan menu, atau melihat total.',
        ],
        ['Reservasi', 'Meja yang sudah dipesan diberi tanda, sebelum orang lain duduk di sana.'],
      ],
    },
    zh: {
      title: '为客满的餐厅',
      lead: '桌台、厨房和员工看到同一张订单，各看各需要的部分。',
      parts: [
        ['桌台', '所有桌子都在一个屏幕上：空着的、有客的、还欠多少。可以换桌、并桌、分单。'],
        ['厨房', '订单打在纸上或显示在屏幕上，带着备注，先来的排在前面。'],
        ['员工', '每人用自己的账号登录。谁能打折、退菜、看总额，由您决定。'],
        ['预订', '订出去的桌子有标记，不会让别人先坐下。'],
      ],
    },
  },
  '/qr-menu-ordering': {
    en: {
      title: 'How QR ordering works',
      lead: 'Your guest needs a phone with a camera, and no app.',
      parts: [
        ['1. Print the codes', 'The back office makes one for every table, ready to print and put up.'],
        [
          '2. The guest scans and orders',
          'Your menu opens with your logo and colours, in the guest’s language. The order already knows its table.',
        ],
        ['3. You approve', 'The register rings. One press accepts the order, and the kitchen gets its ticket.'],
        ['4. The guest pays', 'At the till, as always. Further rounds go onto the same bill.'],
      ],
    },
    id: {
      title: 'Cara kerja pesanan QR',
      lead: 'Tamu Anda cukup punya ponsel berkamera, tanpa aplikasi.',
      parts: [
        ['1. Cetak kodenya', 'Back office membuat satu kode untuk tiap meja, siap dicetak dan dipasang.'],
        [
          '2. Tamu memindai dan memesan',
          'Menu Anda terbuka dengan logo dan warna Anda, dalam bahasa tamu. Nomor mejanya sudah ikut.',
        ],
        ['3. Anda menyetujui', 'Kasir berbunyi. Satu ketukan menerima pesanan, dan dapur mendapat tiketnya.'],
        ['4. Tamu membayar', 'Di kasir, seperti biasa. Pesanan tambahan masuk ke tagihan yang sama.'],
      ],
    },
    zh: {
      title: '扫码点单怎么用',
      lead: '客人只要一部能拍照的手机，不用装应用。',
      parts: [
        ['1. 打印二维码', '后台为每张桌子生成一个码，打印出来摆上就行。'],
        ['2. 客人扫码下单', '打开的是您的菜单，带着您的标志和颜色，用客人的语言。桌号已经带上。'],
        ['3. 您确认', '收银台会响。点一下接单，厨房就收到小票。'],
        ['4. 客人付款', '和平时一样在收银台付。加点的菜记在同一张账单上。'],
      ],
    },
  },
};
