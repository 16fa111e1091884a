/*
 * Translates the fixed English texts of the menu panel into four languages and leaves all else to
 * the page's own dictionary. The English text itself is the key, and the language picks a column
 * in the list behind it. The lookup is built once for a language and then called for each text,
 * also by the code that writes out opening hours.
 */
import type { Translate } from '../../../shared/screen/services';

/**
 * The order here is the order of the words in each list below. A language added or moved here
 * needs the same change in every list, or people read the words of another language.
 */
const LANGUAGES = ['id', 'zh-CN', 'ko', 'ja'];

/** The panel's own words: Indonesian, Chinese, Korean, Japanese. */
const WORDS: Readonly<Record<string, readonly string[]>> = {
  'Availability settings': ['Pengaturan ketersediaan', '可售设置', '판매 설정', '販売範囲の設定'],
  'Empty selections allow all.': [
    'Jika tidak dipilih, semua diperbolehkan.',
    '不选择则全部允许。',
    '선택하지 않으면 모두 허용됩니다.',
    '何も選ばなければ、すべて許可されます。',
  ],
  'Order channels': ['Saluran pesanan', '订单渠道', '주문 채널', '注文チャネル'],
  'Sales types / delivery platforms': [
    'Jenis penjualan / platform pengantaran',
    '销售类型 / 外卖平台',
    '판매 유형 / 배달 플랫폼',
    '販売タイプ / デリバリープラットフォーム',
  ],
  'Dine in': ['Makan di tempat', '堂食', '매장 식사', '店内飲食'],
  'Takeaway / Pickup': ['Bawa pulang / Ambil sendiri', '外带 / 自取', '포장 / 픽업', 'テイクアウト / 受け取り'],
  Delivery: ['Pengantaran', '配送', '배달', 'デリバリー'],
  'Every day': ['Setiap hari', '每天', '매일', '毎日'],
  Time: ['Waktu', '时间', '시간', '時間'],
  'Size / Variant': ['Ukuran / Varian', '规格 / 选项', '사이즈 / 옵션', 'サイズ / バリエーション'],
  'General price': ['Harga umum', '普通价', '일반가', '一般価格'],
  'Member price': ['Harga member', '会员价', '회원가', '会員価格'],
  'Default price': ['Harga standar', '默认价格', '기본 가격', '標準価格'],
  Inactive: ['Tidak aktif', '已停用', '비활성', '無効'],
  'Not included in this menu': [
    'Tidak termasuk dalam menu ini',
    '不在此菜单中',
    '이 메뉴에 포함되지 않음',
    'このメニューに含まれていません',
  ],
  'Restricted by availability settings': [
    'Dibatasi pengaturan ketersediaan',
    '受可售设置限制',
    '판매 설정으로 제한됨',
    '販売範囲の設定で制限されています',
  ],
  'Not for sale': ['Tidak dijual', '不可售', '판매 안 함', '販売しない'],
  'Loading menus…': ['Memuat menu…', '正在加载菜单…', '메뉴 불러오는 중…', 'メニューを読み込み中…'],
  'Menus could not be loaded. Saved availability settings are preserved.': [
    'Menu tidak dapat dimuat. Pengaturan ketersediaan tersimpan tetap dipertahankan.',
    '菜单无法加载。已保存的可售设置会保留。',
    '메뉴를 불러올 수 없습니다. 저장된 판매 설정은 유지됩니다.',
    'メニューを読み込めませんでした。保存済みの販売範囲の設定はそのまま残ります。',
  ],
  'Try again': ['Coba lagi', '重试', '다시 시도', '再試行'],
  'No multi-menus configured for this outlet.': [
    'Belum ada multi-menu untuk outlet ini.',
    '本门店尚未设置多菜单。',
    '이 매장에 설정된 멀티 메뉴가 없습니다.',
    'この店舗にはマルチメニューが設定されていません。',
  ],
  'Prices and schedules are managed in Library → Multi-Menus. Unsaved item prices are reflected here.': [
    'Harga dan jadwal diatur di Katalog → Multi-Menu. Perubahan harga item yang belum disimpan tercermin di sini.',
    '价格和时间在“商品库 → 多菜单”中管理。未保存的商品价格会在此反映。',
    '가격과 시간은 라이브러리 → 멀티 메뉴에서 관리합니다. 저장하지 않은 상품 가격도 여기에 반영됩니다.',
    '価格と時間はライブラリ → マルチメニューで管理します。未保存の商品価格もここに反映されます。',
  ],
  'Save the item before assigning it to a selected-items menu.': [
    'Simpan item sebelum menambahkannya ke menu dengan item terpilih.',
    '请先保存商品，再将其加入指定商品菜单。',
    '선택 상품 메뉴에 추가하려면 먼저 상품을 저장하세요.',
    '選択商品のメニューに加える前に、商品を保存してください。',
  ],
  'Next day': ['Hari berikutnya', '次日', '다음 날', '翌日'],
  Sun: ['Min', '周日', '일', '日'],
  Mon: ['Sen', '周一', '월', '月'],
  Tue: ['Sel', '周二', '화', '火'],
  Wed: ['Rab', '周三', '수', '水'],
  Thu: ['Kam', '周四', '목', '木'],
  Fri: ['Jum', '周五', '금', '金'],
  Sat: ['Sab', '周六', '토', '土'],
  'Custom menu': ['Menu khusus', '自定义菜单', '사용자 지정 메뉴', 'カスタムメニュー'],
  'Base sales type unavailable': [
    'Jenis penjualan dasar tidak tersedia',
    '基础销售类型不可用',
    '기본 판매 유형을 사용할 수 없음',
    '基本の販売タイプが利用できません',
  ],
};

/** An English text in the panel's language, from the page's dictionary where the panel has none. */
export function menuWords(language: string, tr: Translate): (text: string) => string {
  // A language that isn't listed, such as English, gives -1. No list has an entry at -1, so each
  // text then goes to the page's dictionary.
  const column = LANGUAGES.indexOf(language);
  // Keys must match the English text letter for letter. For "ko", "Mon" gives column 2, "월"; a
  // text without an entry, such as "Multi-Menus", goes through tr instead. If the wording changes
  // where it is used but not in the table, the panel's translation is silently lost.
  return text => WORDS[text]?.[column] ?? tr(text);
}
