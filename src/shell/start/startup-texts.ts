/**
 * Holds the splash's wording in five languages and picks the language to show. `STARTUP_TEXTS` has
 * the general messages and `STAGE_TEXTS` a line for each named step of the start; both are keyed
 * by the codes of this type, so a code added here fails to compile until both tables have its
 * texts. `languageOf` turns a code that may be missing or unknown into one that both tables can
 * answer.
 */
type Language = 'en' | 'id' | 'zh-CN' | 'ko' | 'ja';
type Texts = Record<'loading' | 'checking' | 'slow' | 'failed' | 'retry', string>;

/** The splash is there before the translations, so it brings its own. */
export const STARTUP_TEXTS: Record<Language, Texts> = {
  en: {
    loading: 'Loading Kuvo POS…',
    checking: 'Checking your session securely.',
    slow: 'This is taking longer than usual. Check your connection, or try again.',
    failed: 'Kuvo POS could not finish loading.',
    retry: 'Try again',
  },
  id: {
    loading: 'Memuat Kuvo POS…',
    checking: 'Memeriksa sesi masuk Anda dengan aman.',
    slow: 'Proses ini lebih lama dari biasanya. Periksa koneksi Anda atau coba lagi.',
    failed: 'Kuvo POS belum berhasil dimuat.',
    retry: 'Coba lagi',
  },
  'zh-CN': {
    loading: '正在加载 Kuvo POS…',
    checking: '正在安全地验证您的登录状态。',
    slow: '加载时间较长。请检查网络连接，或重试。',
    failed: 'Kuvo POS 加载失败。',
    retry: '重试',
  },
  ko: {
    loading: 'Kuvo POS 로딩 중…',
    checking: '로그인 상태를 안전하게 확인하고 있습니다.',
    slow: '평소보다 오래 걸립니다. 연결을 확인하거나 다시 시도하세요.',
    failed: 'Kuvo POS를 불러오지 못했습니다.',
    retry: '다시 시도',
  },
  ja: {
    loading: 'Kuvo POS を読み込み中…',
    checking: 'ログイン状態を安全に確認しています。',
    slow: '通常より時間がかかっています。接続を確認するか、再試行してください。',
    failed: 'Kuvo POS を読み込めませんでした。',
    retry: '再試行',
  },
};

/**
 * Keyed by stage name: `readDevice` reports `device` and then `restore`. The `undefined` in the
 * type makes a caller deal with a stage that has no text.
 */
export const STAGE_TEXTS: Record<string, Record<Language, string> | undefined> = {
  device: {
    en: 'Connecting to this Android register…',
    id: 'Menghubungkan perangkat kasir Android…',
    'zh-CN': '正在连接此 Android 收银设备…',
    ko: 'Android 계산대에 연결 중…',
    ja: 'Android レジに接続しています…',
  },
  restore: {
    en: 'Opening the saved cashier and sales…',
    id: 'Membuka kasir dan penjualan tersimpan…',
    'zh-CN': '正在打开已保存的收银员和销售记录…',
    ko: '저장된 계산원 및 판매 내역을 여는 중…',
    ja: '保存済みの担当者と売上を開いています…',
  },
  server: {
    en: 'Checking your session with Kuvo POS…',
    id: 'Memeriksa sesi Anda di Kuvo POS…',
    'zh-CN': '正在向 Kuvo POS 验证您的登录状态…',
    ko: 'Kuvo POS 로그인 상태를 확인 중…',
    ja: 'Kuvo POS のログイン状態を確認しています…',
  },
  offline: {
    en: 'Preparing saved sales on this device…',
    id: 'Menyiapkan penjualan tersimpan di perangkat…',
    'zh-CN': '正在准备此设备上保存的销售记录…',
    ko: '기기에 저장된 판매 내역을 준비 중…',
    ja: 'この端末に保存された売上を準備しています…',
  },
};

/**
 * Codes must match exactly: `zh-CN` is kept, while `zh`, `fr` and null give `en`. Looking through
 * the table's own keys keeps out inherited names such as `toString`.
 */
export function languageOf(code: string | null): Language {
  return code && Object.keys(STARTUP_TEXTS).includes(code) ? (code as Language) : 'en';
}
