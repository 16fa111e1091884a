/*
 * Holds the whole privacy notice as data, without any logic: each text stands in all three
 * languages, and the type makes the compiler refuse one that lacks a language. The page script
 * picks a single language from each text when it renders. The title and description also feed the
 * browser tab and the meta description, while the sections supply both the table of contents and
 * the body. Nothing here changes at run time, so a switch of language reads the same object again.
 */
import type { LegalDocument } from './legal-document';

/**
 * The order of the sections sets their numbers: 'law' is the twelfth, so its heading reads '12.
 * Hukum Indonesia', and a test checks this along with the total of 13. Within a section the
 * paragraphs come first, then bullets, note and sources, which is why a lead-in ending in a colon
 * is the last paragraph and 'law' can speak of regulations below. '{operator}' is filled in only
 * in the summary; elsewhere it would appear as typed. Texts are shown literally, so markup has no
 * effect. An id 'notice' would clash with the element 'privacy-notice' around it.
 */
export const privacy: LegalDocument = {
  eyebrow: { en: 'Privacy notice', id: 'Pemberitahuan privasi', zh: '隐私声明' },
  title: { en: 'Privacy Policy', id: 'Kebijakan Privasi', zh: '隐私政策' },
  description: {
    en: 'What Kuvo POS and the merchants that use it store about you, what for, for how long, and what you can ask of them.',
    id: 'Data apa tentang Anda yang disimpan Kuvo POS dan merchant penggunanya, untuk apa, berapa lama, dan apa yang dapat Anda minta.',
    zh: 'Kuvo POS 及使用它的商家会保存您的哪些信息、作何用途、保存多久，以及您可以提出哪些要求。',
  },
  summary: {
    en: 'What Kuvo POS and {operator} store when you order, join as a member or work with the program, who sees it, and what you can ask for.',
    id: 'Data yang disimpan Kuvo POS dan {operator} saat Anda memesan, menjadi member, atau bekerja dengan program ini, siapa yang melihatnya, dan apa yang dapat Anda minta.',
    zh: '您下单、注册会员或使用本程序工作时，Kuvo POS 和{operator}会保存哪些信息、谁能看到，以及您可以提出哪些要求。',
  },
  sections: [
    {
      id: 'scope',
      title: { en: 'What this notice covers', id: 'Cakupan pemberitahuan ini', zh: '本声明的适用范围' },
      paragraphs: [
        {
          en: 'This notice covers the register, the back office, the online menu and the website of Kuvo POS. It is for guests and members of a shop, for the people who work there, and for visitors of our website.',
          id: 'Pemberitahuan ini mencakup aplikasi kasir, back office, menu online, dan situs web Kuvo POS. Isinya berlaku bagi tamu dan member sebuah toko, bagi orang yang bekerja di sana, dan bagi pengunjung situs web kami.',
          zh: '本声明适用于 Kuvo POS 的收银台、后台、在线菜单和网站，面向店铺的顾客与会员、店内工作人员以及我们网站的访客。',
        },
        {
          en: 'The merchant that you order from or work for decides what is collected about you and what for. Kuvo POS processes that data on the merchant’s behalf. For merchants’ accounts, for running the service and for this website, Kuvo POS itself is responsible.',
          id: 'Merchant tempat Anda memesan atau bekerja menentukan data apa tentang Anda yang dikumpulkan dan untuk apa. Kuvo POS memproses data itu atas nama merchant. Untuk akun merchant, pengoperasian layanan, dan situs web ini, Kuvo POS sendiri yang bertanggung jawab.',
          zh: '您下单或任职的商家决定收集您的哪些信息以及用途，Kuvo POS 代表商家处理这些信息。商家账户、服务运行以及本网站所涉及的信息，由 Kuvo POS 自行负责。',
        },
      ],
    },
    {
      id: 'collect',
      title: { en: 'What is collected', id: 'Data yang dikumpulkan', zh: '收集哪些信息' },
      paragraphs: [
        {
          en: 'It depends on what you do with Kuvo POS:',
          id: 'Tergantung pada apa yang Anda lakukan dengan Kuvo POS:',
          zh: '这取决于您如何使用 Kuvo POS：',
        },
      ],
      bullets: [
        {
          en: 'Businesses and accounts: names, addresses and contacts of the company and its outlets; the name, email address, phone number and role of everybody who works there. Passwords and PINs are stored only in a form that nobody can read. Where a merchant records attendance, also a photo, the time and the position when somebody comes or goes.',
          id: 'Bisnis dan akun: nama, alamat, dan kontak perusahaan serta outletnya; nama, alamat email, nomor telepon, dan peran setiap orang yang bekerja di sana. Kata sandi dan PIN hanya disimpan dalam bentuk yang tidak dapat dibaca siapa pun. Jika merchant mencatat absensi, juga foto, waktu, dan posisi saat seseorang datang atau pulang.',
          zh: '企业与账户：公司及门店的名称、地址和联系方式；每位工作人员的姓名、电子邮箱、电话号码和角色。密码和 PIN 仅以任何人都无法读取的形式保存。商家启用考勤时，还包括上下班时的照片、时间和位置。',
        },
        {
          en: 'Orders and payments: what was ordered, when, and for which table or address; the name and phone number given with it; prices, the payment method and its reference, and a photo of the payment if the cashier takes one. Kuvo POS does not ask for bank card numbers.',
          id: 'Pesanan dan pembayaran: apa yang dipesan, kapan, dan untuk meja atau alamat mana; nama dan nomor telepon yang disertakan; harga, metode pembayaran beserta referensinya, dan foto bukti pembayaran jika kasir mengambilnya. Kuvo POS tidak meminta nomor kartu bank.',
          zh: '订单与付款：点了什么、何时下单、送到哪张桌或哪个地址；随订单提供的姓名和电话；价格、付款方式及其参考号，以及收银员拍摄的付款凭证照片（如有）。Kuvo POS 不会要求提供银行卡号。',
        },
        {
          en: 'Customers and members: name, email address, phone number, date of birth, member cards with their balance and points, and past purchases; also your reservations and reviews.',
          id: 'Pelanggan dan member: nama, alamat email, nomor telepon, tanggal lahir, kartu member beserta saldo dan poinnya, dan pembelian sebelumnya; juga reservasi dan ulasan Anda.',
          zh: '顾客与会员：姓名、电子邮箱、电话号码、出生日期、会员卡及其余额和积分、过往消费记录；以及您的预订和评价。',
        },
        {
          en: 'Devices and logs: for each request its time, the address that was opened, your IP address and the city that it suggests, your browser, who was signed in, and whether it worked. In the back office, also which screens are used. Registers report their version, their printers and their faults.',
          id: 'Perangkat dan log: untuk setiap permintaan, waktunya, alamat yang dibuka, alamat IP Anda dan kota yang diperkirakan darinya, browser Anda, siapa yang sedang masuk, dan apakah permintaan itu berhasil. Di back office, juga layar mana yang dipakai. Aplikasi kasir melaporkan versinya, printernya, dan gangguannya.',
          zh: '设备与日志：每次请求的时间、打开的地址、您的 IP 地址及由此推测的城市、浏览器、登录者以及请求是否成功。在后台，还包括使用了哪些页面。收银台会报告其版本、打印机和故障。',
        },
        {
          en: 'Messages and support: when you call a waiter or say that you have paid, and what you write to our support. If a register can’t send its saved work, we may fetch a copy of it to rescue it.',
          id: 'Pesan dan dukungan: saat Anda memanggil pelayan atau memberi tahu bahwa Anda sudah membayar, dan apa yang Anda tulis kepada tim dukungan kami. Jika aplikasi kasir tidak dapat mengirim pekerjaan yang tersimpan, kami dapat mengambil salinannya untuk menyelamatkannya.',
          zh: '消息与支持：您呼叫服务员或告知已付款的消息，以及您写给支持团队的内容。如果收银台无法发送已保存的工作数据，我们可能会取一份副本加以挽救。',
        },
      ],
      note: {
        en: 'Your precise position is asked for only when a feature needs it, such as a delivery or attendance, and only after you have allowed it on your device.',
        id: 'Posisi Anda yang akurat hanya diminta ketika sebuah fitur membutuhkannya, seperti pengantaran atau absensi, dan hanya setelah Anda mengizinkannya di perangkat Anda.',
        zh: '只有在配送或考勤等功能需要时，并且您已在设备上授权后，才会获取您的精确位置。',
      },
    },
    {
      id: 'sources',
      title: { en: 'Where it comes from', id: 'Asal data', zh: '信息从何而来' },
      paragraphs: [
        {
          en: 'Most of it you enter yourself, or your browser or device sends it along. The rest comes from the merchant, for example when a cashier adds you as a member or the shop brings in its list from an earlier system, and from payment providers that confirm a payment.',
          id: 'Sebagian besar Anda masukkan sendiri, atau ikut dikirim oleh browser atau perangkat Anda. Selebihnya berasal dari merchant, misalnya saat kasir menambahkan Anda sebagai member atau toko memindahkan daftarnya dari sistem sebelumnya, dan dari penyedia pembayaran yang mengonfirmasi pembayaran.',
          zh: '大部分由您自己填写，或由您的浏览器或设备随请求发送。其余来自商家，例如收银员将您添加为会员，或店铺从旧系统导入名单；也来自确认付款的支付服务商。',
        },
      ],
    },
    {
      id: 'use',
      title: { en: 'What it is used for', id: 'Kegunaan data', zh: '信息的用途' },
      paragraphs: [
        {
          en: 'Merchants and Kuvo POS use this data to:',
          id: 'Merchant dan Kuvo POS memakai data ini untuk:',
          zh: '商家和 Kuvo POS 使用这些信息来：',
        },
      ],
      bullets: [
        {
          en: 'take orders, reservations and payments, and bring you what you ordered;',
          id: 'menerima pesanan, reservasi, dan pembayaran, serta mengantarkan pesanan Anda;',
          zh: '接受订单、预订和付款，并把您点的商品送到您手中；',
        },
        {
          en: 'keep members’ cards, points, balances and offers;',
          id: 'mengelola kartu, poin, saldo, dan penawaran bagi member;',
          zh: '管理会员的卡、积分、余额和优惠；',
        },
        {
          en: 'run the business: kitchen tickets, stock, staff, reports and bookkeeping;',
          id: 'menjalankan bisnis: tiket dapur, stok, staf, laporan, dan pembukuan;',
          zh: '经营业务：厨房单、库存、员工、报表和记账；',
        },
        {
          en: 'sign you in, send you one-time codes by email, and answer your questions;',
          id: 'membantu Anda masuk ke akun, mengirim kode sekali pakai lewat email, dan menjawab pertanyaan Anda;',
          zh: '让您登录、通过电子邮件发送一次性验证码，并回答您的问题；',
        },
        {
          en: 'keep the service safe, find faults, and see which features are used.',
          id: 'menjaga keamanan layanan, menemukan gangguan, dan melihat fitur mana yang dipakai.',
          zh: '保障服务安全、查找故障，并了解哪些功能被使用。',
        },
      ],
      note: {
        en: 'The legal basis is the contract with you, your consent, a duty under the law, or a legitimate interest such as security.',
        id: 'Dasar hukumnya adalah perjanjian dengan Anda, persetujuan Anda, kewajiban menurut hukum, atau kepentingan yang sah seperti keamanan.',
        zh: '法律依据是与您订立的合同、您的同意、法定义务，或安全等正当利益。',
      },
    },
    {
      id: 'share',
      title: { en: 'Who gets to see it', id: 'Siapa yang melihatnya', zh: '谁能看到这些信息' },
      paragraphs: [
        {
          en: 'A merchant sees the data of its own company, and each person there only what their role allows. Data also goes to those who do a part of the work, such as hosting, email, maps and payments; to other systems that the merchant connects with a key of its own; and to authorities where the law demands it.',
          id: 'Merchant melihat data perusahaannya sendiri, dan setiap orang di sana hanya melihat apa yang diizinkan perannya. Data juga diteruskan kepada pihak yang mengerjakan sebagian layanan, seperti hosting, email, peta, dan pembayaran; kepada sistem lain yang dihubungkan merchant dengan kuncinya sendiri; dan kepada pihak berwenang jika diwajibkan hukum.',
          zh: '商家只能看到本公司的信息，其中每个人只能看到其角色允许的内容。信息还会提供给承担部分工作的服务商，例如托管、电子邮件、地图和支付；提供给商家用自己的密钥连接的其他系统；以及在法律要求时提供给主管机关。',
        },
        {
          en: 'We do not sell personal data. Our support can look into a merchant’s account to help, with a one-time password made for that purpose.',
          id: 'Kami tidak menjual data pribadi. Tim dukungan kami dapat masuk ke akun merchant untuk membantu, dengan kata sandi sekali pakai yang dibuat untuk keperluan itu.',
          zh: '我们不出售个人信息。为提供帮助，我们的支持人员可以使用专门生成的一次性密码进入商家账户。',
        },
      ],
    },
    {
      id: 'transfer',
      title: { en: 'Where it is stored', id: 'Tempat penyimpanan', zh: '信息存放在哪里' },
      paragraphs: [
        {
          en: 'The data lies on the servers of Kuvo POS. A register also keeps a copy of what its outlet needs, so that it goes on selling without a network. Some of our providers may process data outside Indonesia; we then make sure that it is protected as Indonesian law demands.',
          id: 'Data disimpan di server Kuvo POS. Aplikasi kasir juga menyimpan salinan data yang dibutuhkan outletnya, agar tetap dapat berjualan tanpa jaringan. Sebagian penyedia kami mungkin memproses data di luar Indonesia; dalam hal itu kami memastikan data terlindungi sesuai tuntutan hukum Indonesia.',
          zh: '信息存放在 Kuvo POS 的服务器上。收银台还会保存一份本门店所需信息的副本，以便断网时继续营业。我们的部分服务商可能在印度尼西亚境外处理信息；此时我们会确保其受到印度尼西亚法律所要求的保护。',
        },
      ],
    },
    {
      id: 'retention',
      title: { en: 'How long it is kept', id: 'Lama penyimpanan', zh: '保存多久' },
      paragraphs: [
        {
          en: 'Data is kept as long as the account exists and the merchant needs it, or as long as a law demands, such as for bookkeeping and taxes. What is no longer needed is deleted, on your request too. When we delete a whole company, a copy for recovery remains for seven days.',
          id: 'Data disimpan selama akun masih ada dan merchant membutuhkannya, atau selama diwajibkan hukum, misalnya untuk pembukuan dan pajak. Data yang tidak lagi dibutuhkan dihapus, juga atas permintaan Anda. Ketika kami menghapus seluruh data sebuah perusahaan, salinan untuk pemulihan masih tersimpan selama tujuh hari.',
          zh: '只要账户存在且商家需要，或法律（例如记账和税务方面）要求，信息就会保存。不再需要的信息会被删除，您也可以要求删除。当我们删除整个公司的数据时，用于恢复的副本会再保留七天。',
        },
      ],
    },
    {
      id: 'security',
      title: { en: 'How it is protected', id: 'Perlindungan data', zh: '如何保护信息' },
      paragraphs: [
        {
          en: 'Everybody signs in with an account and rights of their own. Passwords, PINs and keys can’t be read back, codes by email work once and for a few minutes, and the program notes who changed what.',
          id: 'Setiap orang masuk dengan akun dan haknya sendiri. Kata sandi, PIN, dan kunci tidak dapat dibaca kembali, kode lewat email hanya berlaku sekali dan selama beberapa menit, dan program mencatat siapa mengubah apa.',
          zh: '每个人都使用自己的账户和权限登录。密码、PIN 和密钥无法被还原读取，电子邮件验证码只能使用一次且仅在几分钟内有效，程序会记录谁修改了什么。',
        },
        {
          en: 'No system is safe from everything. If personal data gets into the wrong hands, we tell those concerned and the authorities within the time that the law sets. If you think that somebody else uses your account, tell us at once.',
          id: 'Tidak ada sistem yang aman dari segalanya. Jika data pribadi jatuh ke tangan yang salah, kami memberi tahu pihak yang terdampak dan pihak berwenang dalam batas waktu yang ditetapkan hukum. Jika Anda menduga orang lain memakai akun Anda, segera beri tahu kami.',
          zh: '没有任何系统能防范一切风险。如果个人信息落入他人之手，我们会在法定期限内通知相关人员和主管机关。如果您怀疑有人盗用您的账户，请立即告诉我们。',
        },
      ],
    },
    {
      id: 'rights',
      title: { en: 'Your rights', id: 'Hak Anda', zh: '您的权利' },
      paragraphs: [
        {
          en: 'You can ask what is stored about you and get a copy, and have it corrected, completed or deleted. You can take back your consent, and object to a use of your data or have it limited, as the law provides.',
          id: 'Anda dapat menanyakan data apa tentang Anda yang disimpan dan memperoleh salinannya, serta meminta agar data itu diperbaiki, dilengkapi, atau dihapus. Anda dapat menarik persetujuan Anda, dan berkeberatan atas penggunaan data Anda atau meminta pembatasannya, sesuai ketentuan hukum.',
          zh: '您可以询问保存了您的哪些信息并获取副本，也可以要求更正、补充或删除。您可以依法撤回同意、反对使用您的信息，或要求限制其使用。',
        },
        {
          en: 'For orders, a membership or your work, ask the merchant first: it decides about that data. For a Kuvo POS account, for this website, or when you don’t know whom to ask, write to us. We may ask you to show that you are who you say.',
          id: 'Untuk pesanan, keanggotaan, atau pekerjaan Anda, tanyakan dahulu kepada merchant, karena merchant yang menentukan penggunaan data itu. Untuk akun Kuvo POS, untuk situs web ini, atau jika Anda tidak tahu harus bertanya kepada siapa, tulislah kepada kami. Kami mungkin meminta Anda membuktikan identitas Anda.',
          zh: '涉及订单、会员身份或工作的信息，请先联系商家，因为这些信息由商家决定。涉及 Kuvo POS 账户或本网站，或不清楚该找谁时，请写信给我们。我们可能会请您证明自己的身份。',
        },
      ],
    },
    {
      id: 'children',
      title: { en: 'Children, and pages of others', id: 'Anak-anak, dan halaman pihak lain', zh: '儿童与第三方页面' },
      paragraphs: [
        {
          en: 'Kuvo POS is made for businesses and their customers, not for children. Children need the consent of a parent or guardian before they give their data. If a child has done so without it, tell the merchant or us, and the data is deleted.',
          id: 'Kuvo POS dibuat untuk bisnis dan pelanggannya, bukan untuk anak-anak. Anak-anak memerlukan persetujuan orang tua atau wali sebelum memberikan datanya. Jika seorang anak melakukannya tanpa persetujuan itu, beri tahu merchant atau kami, dan data tersebut dihapus.',
          zh: 'Kuvo POS 面向商家及其顾客，而非儿童。儿童提供信息前须征得父母或监护人同意。如果儿童未经同意提供了信息，请告知商家或我们，相关信息会被删除。',
        },
        {
          en: 'Links may lead to pages of others, such as a merchant’s own website; their own notices apply there. If you open a menu inside another app, that app’s browser may record what you do. Use your own browser if you don’t want that.',
          id: 'Tautan dapat mengarah ke halaman pihak lain, seperti situs web merchant sendiri; di sana berlaku pemberitahuan mereka sendiri. Jika Anda membuka menu di dalam aplikasi lain, browser aplikasi itu mungkin mencatat apa yang Anda lakukan. Gunakan browser Anda sendiri jika Anda tidak menginginkannya.',
          zh: '链接可能指向他人的页面，例如商家自己的网站，那里适用其自己的声明。如果您在其他应用中打开菜单，该应用的浏览器可能会记录您的操作。若不希望如此，请使用您自己的浏览器。',
        },
      ],
    },
    {
      id: 'cookies',
      title: { en: 'What your browser remembers', id: 'Yang diingat browser Anda', zh: '浏览器保存的内容' },
      paragraphs: [
        {
          en: 'Cookies keep you signed in, let a guest’s browser find its own orders again, and remember your language. Registers also keep their settings, unfinished tickets and a copy of the outlet’s data in the browser or app. There are no cookies for advertising. You can delete all of this in your browser’s settings; then you are signed out, and work that a register has not sent yet is lost.',
          id: 'Cookie menjaga Anda tetap masuk, membantu browser tamu menemukan kembali pesanannya sendiri, dan mengingat bahasa Anda. Aplikasi kasir juga menyimpan pengaturannya, tiket yang belum selesai, dan salinan data outlet di browser atau aplikasi. Tidak ada cookie untuk iklan. Anda dapat menghapus semua ini di pengaturan browser Anda; setelah itu Anda keluar dari akun, dan pekerjaan yang belum dikirim oleh aplikasi kasir akan hilang.',
          zh: 'Cookie 用于保持登录状态、让顾客的浏览器找回自己的订单，并记住您的语言。收银台还会在浏览器或应用中保存其设置、未完成的点单和门店数据的副本。没有用于广告的 Cookie。您可以在浏览器设置中删除这一切；届时您会退出登录，收银台尚未发送的工作数据也会丢失。',
        },
      ],
    },
    {
      id: 'law',
      title: { en: 'Indonesian law', id: 'Hukum Indonesia', zh: '印度尼西亚法律' },
      paragraphs: [
        {
          en: 'This notice follows the law of Indonesia, above all the two regulations below. Where it differs from them, they hold.',
          id: 'Pemberitahuan ini mengikuti hukum Indonesia, terutama kedua peraturan di bawah ini. Jika ada perbedaan, peraturan itulah yang berlaku.',
          zh: '本声明遵循印度尼西亚法律，尤其是以下两项法规。如有不一致，以法规为准。',
        },
      ],
      sources: [
        {
          label: {
            en: 'Law No. 27 of 2022 on Personal Data Protection',
            id: 'Undang-Undang Nomor 27 Tahun 2022 tentang Pelindungan Data Pribadi',
            zh: '关于个人数据保护的 2022 年第 27 号法律',
          },
          url: 'https://peraturan.bpk.go.id/Details/229798/uu-no-27-tahun-2022',
        },
        {
          label: {
            en: 'Government Regulation No. 71 of 2019 on Electronic Systems and Transactions',
            id: 'Peraturan Pemerintah Nomor 71 Tahun 2019 tentang Penyelenggaraan Sistem dan Transaksi Elektronik',
            zh: '关于电子系统与交易的 2019 年第 71 号政府条例',
          },
          url: 'https://peraturan.bpk.go.id/Details/122030/pp-no-71-tahun-2019',
        },
      ],
    },
    {
      id: 'changes',
      title: { en: 'Changes and contact', id: 'Perubahan dan kontak', zh: '变更与联系方式' },
      paragraphs: [
        {
          en: 'When this notice changes, the new version stands here with its date. We tell merchants beforehand of changes that matter.',
          id: 'Jika pemberitahuan ini berubah, versi barunya dimuat di sini beserta tanggalnya. Perubahan yang penting kami beri tahukan kepada merchant sebelumnya.',
          zh: '本声明变更后，新版本及其日期会公布在此处。重要变更我们会提前告知商家。',
        },
        {
          en: 'Questions about an order or a membership go to the merchant. For everything else, the link below this notice opens an email to Kuvo POS.',
          id: 'Pertanyaan tentang pesanan atau keanggotaan ditujukan kepada merchant. Untuk hal lainnya, tautan di bawah pemberitahuan ini membuka email kepada Kuvo POS.',
          zh: '关于订单或会员身份的问题，请联系商家。其他问题，可点击本声明下方的链接给 Kuvo POS 发送电子邮件。',
        },
      ],
    },
  ],
};
