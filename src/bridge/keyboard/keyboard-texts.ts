/**
 * Holds the keyboard's labels in English, Indonesian and Simplified Chinese and picks one set by
 * language code. The lookup wants the exact key, so "zh-CN" finds the Chinese set, while "zh" or
 * "en-US" falls back to English.
 */
const TEXTS = {
  en: {
    keyboard: 'Built-in keyboard',
    android: 'Use Android keyboard',
    hide: 'Hide',
    next: 'Next',
    done: 'Done',
    space: 'Space',
    clear: 'Clear',
    shift: 'Shift',
    backspace: 'Backspace',
    split: 'Split keyboard',
    join: 'Join keyboard',
  },
  id: {
    keyboard: 'Papan ketik bawaan',
    android: 'Gunakan papan ketik Android',
    hide: 'Sembunyikan',
    next: 'Berikutnya',
    done: 'Selesai',
    space: 'Spasi',
    clear: 'Hapus semua',
    shift: 'Huruf besar',
    backspace: 'Hapus',
    split: 'Pisahkan papan ketik',
    join: 'Gabungkan papan ketik',
  },
  'zh-CN': {
    keyboard: '内置键盘',
    android: '使用 Android 键盘',
    hide: '隐藏',
    next: '下一个',
    done: '完成',
    space: '空格',
    clear: '清除',
    shift: '大写',
    backspace: '退格',
    split: '拆分键盘',
    join: '合并键盘',
  },
};

/**
 * The English set fixes which labels there are; the lookup below treats the other languages as the
 * same shape.
 */
export type KeyboardTexts = (typeof TEXTS)['en'];

/** The keyboard's own texts, in the page's language unless another is given. */
export function keyboardTexts(language = pageLanguage()): KeyboardTexts {
  return (TEXTS as Record<string, KeyboardTexts>)[language] ?? TEXTS.en;
}

function pageLanguage(): string {
  const switcher = document.querySelector<HTMLSelectElement>('.language-switcher');
  // An empty switcher value counts as no choice, and the page's lang attribute decides.
  return switcher?.value || document.documentElement.lang;
}
