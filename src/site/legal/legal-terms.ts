/*
 * Supplies the terms and conditions as one constant, with no logic of its own. Each text is an
 * object with an English, an Indonesian and a Chinese wording under en, id and zh, so whoever
 * displays it picks one key and needs no further lookup. The head texts come first, then the
 * sections, each with an id, a title and a list of paragraphs. The import is type-only, so at run
 * time the module depends on nothing. Numbers and promises are part of the sentences, so the
 * compiler can't notice when the three wordings drift apart.
 */
import type { LegalDocument } from './legal-document';

/**
 * A change to a rule has to be made three times: the limit on bringing back deleted data, for
 * example, reads "seven days", "tujuh hari" and "七天" in the section suspension. Section ids differ
 * from one another and stay the same in each language, which an added section should keep up. Some
 * sentences rely on their surroundings: availability and law speak of a link below the terms, law
 * of a date beside them, and data of a privacy notice. English apostrophes are the curly ’,
 * because a straight one would end its single-quoted string.
 */
export const terms: LegalDocument = {
  eyebrow: { en: 'Ordering terms', id: 'Ketentuan pemesanan', zh: '点餐条款' },
  title: { en: 'Terms & Conditions', id: 'Syarat & Ketentuan', zh: '条款与条件' },
  description: {
    en: 'What applies when you run your business with Kuvo POS, order from a merchant that does, or buy devices from us.',
    id: 'Hal yang berlaku saat Anda menjalankan bisnis dengan Kuvo POS, memesan dari merchant yang memakainya, atau membeli perangkat dari kami.',
    zh: '使用 Kuvo POS 经营业务、向使用它的商家下单，或向我们购买设备时适用的条款。',
  },
  summary: {
    en: 'What applies when you run your business with Kuvo POS, and when you order from a merchant that does.',
    id: 'Hal yang berlaku saat Anda menjalankan bisnis dengan Kuvo POS, dan saat Anda memesan dari merchant yang memakainya.',
    zh: '使用 Kuvo POS 经营业务，以及向使用它的商家下单时适用的条款。',
  },
  sections: [
    {
      id: 'agreement',
      title: { en: 'Agreeing to these terms', id: 'Menyetujui ketentuan ini', zh: '同意本条款' },
      paragraphs: [
        {
          en: 'By creating an account, working with Kuvo POS or ordering through its pages, you agree to these terms. If you do so for a business, you confirm that you may act for it.',
          id: 'Dengan membuat akun, bekerja dengan Kuvo POS, atau memesan melalui halamannya, Anda menyetujui ketentuan ini. Jika Anda melakukannya untuk sebuah bisnis, Anda menyatakan berwenang bertindak atas namanya.',
          zh: '创建账户、使用 Kuvo POS 工作或通过其页面下单，即表示您同意本条款。如果您代表企业这样做，即确认您有权代表该企业。',
        },
      ],
    },
    {
      id: 'accounts',
      title: { en: 'Accounts', id: 'Akun', zh: '账户' },
      paragraphs: [
        {
          en: 'Give true details when you sign up, and keep them up to date. Everybody who works with Kuvo POS gets an account of their own and keeps its password, PIN and codes to themselves. The merchant decides who may do what, and answers for what is done with its accounts. Tell us at once if somebody else uses yours.',
          id: 'Berikan data yang benar saat mendaftar, dan perbarui bila berubah. Setiap orang yang bekerja dengan Kuvo POS memiliki akun sendiri dan merahasiakan kata sandi, PIN, serta kodenya. Merchant menentukan siapa boleh melakukan apa, dan bertanggung jawab atas penggunaan akun-akunnya. Segera beri tahu kami jika orang lain memakai akun Anda.',
          zh: '注册时请提供真实信息，并及时更新。每位使用 Kuvo POS 工作的人都有自己的账户，并应对密码、PIN 和验证码保密。商家决定每个人的权限，并对其账户的使用负责。如果有人盗用您的账户，请立即告诉我们。',
        },
      ],
    },
    {
      id: 'service',
      title: { en: 'What Kuvo POS does', id: 'Yang dilakukan Kuvo POS', zh: 'Kuvo POS 的功能' },
      paragraphs: [
        {
          en: 'Kuvo POS takes orders and payments at the register, prints tickets and receipts, shows a merchant’s menu to its guests, and keeps its stock, members, staff and reports. Some features need certain devices, permissions or services of others. Without a network the register goes on selling, and sends its work later; not everything works until then.',
          id: 'Kuvo POS menerima pesanan dan pembayaran di kasir, mencetak tiket dan struk, menampilkan menu merchant kepada tamunya, serta mengelola stok, member, staf, dan laporannya. Sebagian fitur memerlukan perangkat, izin, atau layanan pihak lain. Tanpa jaringan, aplikasi kasir tetap berjualan dan mengirim pekerjaannya kemudian; sampai saat itu tidak semua fitur berfungsi.',
          zh: 'Kuvo POS 在收银台接单和收款，打印厨房单和小票，向顾客展示商家的菜单，并管理库存、会员、员工和报表。部分功能需要特定设备、权限或第三方服务。断网时收银台可以继续营业，稍后再发送数据；在此之前并非所有功能都可用。',
        },
        {
          en: 'We keep improving the program, so features can be added, change or end. If one that merchants rely on is to end, we tell them beforehand.',
          id: 'Kami terus menyempurnakan program ini, sehingga fitur dapat ditambah, berubah, atau dihentikan. Jika fitur yang diandalkan merchant akan dihentikan, kami memberi tahu mereka sebelumnya.',
          zh: '我们持续改进本程序，因此功能可能增加、变化或停止。如果商家所依赖的功能将要停止，我们会提前告知。',
        },
      ],
    },
    {
      id: 'merchant',
      title: { en: 'What merchants answer for', id: 'Tanggung jawab merchant', zh: '商家的责任' },
      paragraphs: [
        {
          en: 'The merchant answers for what it sells and how: descriptions and allergens, prices, taxes and charges, licences, opening hours, receipts and refunds. It makes sure that it may store the data of its customers and staff, and checks that the program’s settings fit its business.',
          id: 'Merchant bertanggung jawab atas apa yang dijualnya dan caranya: deskripsi dan alergen, harga, pajak dan biaya, izin usaha, jam buka, struk, dan pengembalian dana. Merchant memastikan bahwa ia berhak menyimpan data pelanggan dan stafnya, serta memeriksa bahwa pengaturan program sesuai dengan bisnisnya.',
          zh: '商家对其销售的商品和销售方式负责：商品描述与过敏原、价格、税费、经营许可、营业时间、小票和退款。商家应确保自己有权保存顾客和员工的信息，并检查程序设置是否符合其业务。',
        },
        {
          en: 'Kuvo POS is not the seller. What you order, you buy from the merchant.',
          id: 'Kuvo POS bukan penjual. Apa yang Anda pesan, Anda beli dari merchant.',
          zh: 'Kuvo POS 不是卖方。您所订购的商品是向商家购买的。',
        },
      ],
    },
    {
      id: 'customer',
      title: { en: 'Orders and memberships', id: 'Pesanan dan keanggotaan', zh: '订单与会员' },
      paragraphs: [
        {
          en: 'Check items, amount and table or address before you send an order; it counts once the merchant has accepted it. If you want to change or cancel it, or get money back, speak to the merchant.',
          id: 'Periksa item, total, dan meja atau alamat sebelum mengirim pesanan; pesanan berlaku setelah diterima merchant. Jika Anda ingin mengubah atau membatalkannya, atau meminta uang kembali, bicarakan dengan merchant.',
          zh: '发送订单前，请核对商品、金额以及桌号或地址；商家接受后订单才生效。如需更改、取消或退款，请与商家联系。',
        },
        {
          en: 'A membership is between you and the merchant. Its rules decide how you earn and use points, what a card’s balance is good for, and how long an offer lasts.',
          id: 'Keanggotaan adalah urusan antara Anda dan merchant. Aturan merchant menentukan cara Anda memperoleh dan memakai poin, kegunaan saldo kartu, dan masa berlaku penawaran.',
          zh: '会员关系存在于您与商家之间。积分如何获得和使用、卡内余额可用于什么、优惠有效期多长，均由商家的规则决定。',
        },
      ],
    },
    {
      id: 'hardware',
      title: { en: 'Devices that you buy from us', id: 'Perangkat yang Anda beli dari kami', zh: '向我们购买的设备' },
      paragraphs: [
        {
          en: 'For registers, printers and other devices, the price, the delivery and what is in the box are as in the offer that you accepted. Look at them when they arrive, and tell us soon if something is damaged or missing.',
          id: 'Untuk mesin kasir, printer, dan perangkat lain, harga, pengiriman, dan isi paket mengikuti penawaran yang Anda setujui. Periksalah saat barang tiba, dan segera beri tahu kami jika ada yang rusak atau kurang.',
          zh: '收银机、打印机及其他设备的价格、交付和包装内容，以您接受的报价为准。到货时请检查，如有损坏或缺失，请尽快告诉我们。',
        },
        {
          en: 'The warranty is the one named in the offer. It doesn’t cover damage by liquids, falls, the wrong power supply or repairs by others. The rights that the law gives buyers remain.',
          id: 'Garansi yang berlaku adalah yang disebutkan dalam penawaran. Garansi tidak mencakup kerusakan akibat cairan, jatuh, catu daya yang salah, atau perbaikan oleh pihak lain. Hak pembeli menurut hukum tetap berlaku.',
          zh: '保修以报价中注明的为准，不包括因进液、跌落、使用错误电源或由他人维修造成的损坏。法律赋予买方的权利不受影响。',
        },
      ],
    },
    {
      id: 'thirdparty',
      title: { en: 'Payments and other services', id: 'Pembayaran dan layanan lain', zh: '支付与其他服务' },
      paragraphs: [
        {
          en: 'Cards, QRIS and e-wallets, delivery platforms, maps and mobile networks are services of others, with terms and fees of their own, and we don’t answer for them. When a cashier records a payment by hand, Kuvo POS can’t know whether the money has arrived: look in your provider’s app or on its terminal first.',
          id: 'Kartu, QRIS dan dompet digital, platform pengantaran, peta, dan jaringan seluler adalah layanan pihak lain dengan ketentuan dan biaya sendiri, dan kami tidak bertanggung jawab atasnya. Jika kasir mencatat pembayaran secara manual, Kuvo POS tidak dapat mengetahui apakah uangnya sudah masuk: periksa dahulu di aplikasi atau terminal penyedia Anda.',
          zh: '银行卡、QRIS 和电子钱包、配送平台、地图以及移动网络均为第三方服务，有各自的条款和费用，我们不对其负责。收银员手动记录付款时，Kuvo POS 无法得知款项是否到账：请先在服务商的应用或终端上确认。',
        },
      ],
    },
    {
      id: 'acceptable',
      title: { en: 'Fair use', id: 'Penggunaan yang wajar', zh: '合理使用' },
      paragraphs: [
        {
          en: 'Don’t use Kuvo POS for anything illegal, for false orders or reviews, to get at data that isn’t yours, or to disturb the service. Other systems reach it through the open API, with a key of the merchant’s own.',
          id: 'Jangan gunakan Kuvo POS untuk hal yang melanggar hukum, untuk pesanan atau ulasan palsu, untuk mengakses data yang bukan milik Anda, atau untuk mengganggu layanan. Sistem lain mengaksesnya melalui open API, dengan kunci milik merchant sendiri.',
          zh: '请勿将 Kuvo POS 用于违法行为、虚假订单或评价、获取不属于您的数据，或干扰服务。其他系统应使用商家自己的密钥，通过开放 API 访问。',
        },
      ],
    },
    {
      id: 'data',
      title: { en: 'Whose data and whose program', id: 'Milik siapa data dan programnya', zh: '数据与程序的归属' },
      paragraphs: [
        {
          en: 'A merchant’s data stays the merchant’s. Kuvo POS stores and processes it to provide the service, as the privacy notice says, and keeps it confidential. Reports can be saved as files at any time.',
          id: 'Data merchant tetap milik merchant. Kuvo POS menyimpan dan memprosesnya untuk menyediakan layanan, sebagaimana disebutkan dalam pemberitahuan privasi, dan menjaga kerahasiaannya. Laporan dapat disimpan sebagai file kapan saja.',
          zh: '商家的数据始终属于商家。Kuvo POS 按照隐私声明为提供服务而保存和处理这些数据，并对其保密。报表可随时保存为文件。',
        },
        {
          en: 'The program, its name and its drawings belong to Kuvo POS. You may use them for your business while you have an account, but not copy or resell them. Your logo, photos and texts stay yours; we show them on your pages.',
          id: 'Program ini, namanya, dan gambar-gambarnya adalah milik Kuvo POS. Anda boleh memakainya untuk bisnis Anda selama memiliki akun, tetapi tidak boleh menyalin atau menjualnya kembali. Logo, foto, dan teks Anda tetap milik Anda; kami menampilkannya di halaman Anda.',
          zh: '本程序及其名称和图画属于 Kuvo POS。在您拥有账户期间，可以将其用于自己的业务，但不得复制或转售。您的标志、照片和文字仍归您所有；我们会在您的页面上展示它们。',
        },
      ],
    },
    {
      id: 'availability',
      title: { en: 'When something doesn’t work', id: 'Jika ada yang tidak berfungsi', zh: '出现故障时' },
      paragraphs: [
        {
          en: 'We do what we can to keep the service running all day, but we can’t promise that it never stops. While we work on it, the program says so. Our support answers by email; the link below these terms leads there.',
          id: 'Kami berupaya sebaik mungkin agar layanan berjalan sepanjang hari, tetapi kami tidak dapat menjanjikan bahwa layanan tidak pernah terhenti. Selama pemeliharaan, program memberitahukannya. Tim dukungan kami menjawab lewat email; tautan di bawah ketentuan ini mengarah ke sana.',
          zh: '我们会尽力保持服务全天运行，但无法承诺永不中断。维护期间，程序会给出提示。我们的支持团队通过电子邮件答复；可点击本条款下方的链接联系。',
        },
      ],
    },
    {
      id: 'suspension',
      title: { en: 'Leaving, and being suspended', id: 'Berhenti dan penangguhan', zh: '停用与暂停' },
      paragraphs: [
        {
          en: 'You can stop using Kuvo POS at any time and ask us to delete your company. We can suspend an account that breaks these terms or endangers others. Unless it can’t wait, we tell the merchant first, with time to put it right. Save the reports that you need beforehand: after a deletion, we can bring data back for seven days at most.',
          id: 'Anda dapat berhenti memakai Kuvo POS kapan saja dan meminta kami menghapus perusahaan Anda. Kami dapat menangguhkan akun yang melanggar ketentuan ini atau membahayakan pihak lain. Kecuali jika tidak dapat ditunda, kami memberi tahu merchant terlebih dahulu dan memberi waktu untuk memperbaikinya. Simpan laporan yang Anda butuhkan sebelumnya: setelah penghapusan, data hanya dapat kami pulihkan paling lama tujuh hari.',
          zh: '您可以随时停用 Kuvo POS，并要求我们删除您的公司。对于违反本条款或危及他人的账户，我们可以暂停其使用。除非情况紧急，我们会先告知商家并给予改正时间。请事先保存所需的报表：删除后，我们最多只能在七天内恢复数据。',
        },
      ],
    },
    {
      id: 'liability',
      title: { en: 'Warranty and liability', id: 'Jaminan dan tanggung jawab', zh: '担保与责任' },
      paragraphs: [
        {
          en: 'We build Kuvo POS with care, but don’t promise that it has no faults or suits every purpose. Check taxes, totals and reports before you rely on them, for example in a tax return.',
          id: 'Kami membuat Kuvo POS dengan cermat, tetapi tidak menjanjikan bahwa program ini bebas dari kesalahan atau cocok untuk setiap keperluan. Periksa pajak, total, dan laporan sebelum mengandalkannya, misalnya untuk pelaporan pajak.',
          zh: '我们用心打造 Kuvo POS，但不承诺其没有缺陷或适合所有用途。在依赖税额、合计和报表之前（例如用于报税），请先核对。',
        },
        {
          en: 'As far as the law allows, we are not liable for lost profit or indirect damage, nor for what merchants, payment providers or networks do. Liability for intent and gross negligence, and the rights of consumers, remain as the law has them.',
          id: 'Sejauh diizinkan hukum, kami tidak bertanggung jawab atas hilangnya keuntungan atau kerugian tidak langsung, maupun atas tindakan merchant, penyedia pembayaran, atau jaringan. Tanggung jawab atas kesengajaan dan kelalaian berat, serta hak konsumen, tetap sebagaimana diatur hukum.',
          zh: '在法律允许的范围内，我们不对利润损失或间接损害负责，也不对商家、支付服务商或网络的行为负责。因故意和重大过失产生的责任以及消费者的权利，仍依照法律规定。',
        },
      ],
    },
    {
      id: 'law',
      title: { en: 'Law, changes and contact', id: 'Hukum, perubahan, dan kontak', zh: '适用法律、变更与联系方式' },
      paragraphs: [
        {
          en: 'The law of the Republic of Indonesia applies. If we disagree, we first look for an answer together; if there is none, the courts of Indonesia decide.',
          id: 'Hukum Republik Indonesia yang berlaku. Jika terjadi perselisihan, kita terlebih dahulu mencari jalan keluar bersama; jika tidak tercapai, pengadilan di Indonesia yang memutuskan.',
          zh: '适用印度尼西亚共和国法律。如有争议，我们先共同协商解决；协商不成的，由印度尼西亚法院裁决。',
        },
        {
          en: 'When these terms change, the new version stands here with its date. We tell merchants beforehand of changes that matter.',
          id: 'Jika ketentuan ini berubah, versi barunya dimuat di sini beserta tanggalnya. Perubahan yang penting kami beri tahukan kepada merchant sebelumnya.',
          zh: '本条款变更后，新版本及其日期会公布在此处。重要变更我们会提前告知商家。',
        },
        {
          en: 'Questions about these terms: the link below them opens an email to Kuvo POS.',
          id: 'Untuk pertanyaan tentang ketentuan ini, tautan di bawahnya membuka email kepada Kuvo POS.',
          zh: '如对本条款有疑问，可点击下方链接给 Kuvo POS 发送电子邮件。',
        },
      ],
    },
  ],
};
