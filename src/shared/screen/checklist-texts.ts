import type { ChecklistTexts } from './checklist';

type CommonTexts = Pick<ChecklistTexts, 'clear' | 'selected' | 'count' | 'none' | 'shown'>;
type OwnTexts = Omit<ChecklistTexts, keyof CommonTexts>;

/** What every checklist says. */
const COMMON: Record<string, CommonTexts> = {
  en: {
    clear: 'Clear search',
    selected: 'Selected only',
    count: 'selected',
    none: 'None selected',
    shown: 'shown',
  },
  id: {
    clear: 'Hapus pencarian',
    selected: 'Hanya terpilih',
    count: 'terpilih',
    none: 'Belum dipilih',
    shown: 'ditampilkan',
  },
  'zh-CN': {
    clear: '清除搜索',
    selected: '仅看已选',
    count: '项已选',
    none: '未选择',
    shown: '项显示',
  },
  ko: {
    clear: '검색어 지우기',
    selected: '선택한 항목만',
    count: '개 선택됨',
    none: '선택 없음',
    shown: '개 표시',
  },
  ja: {
    clear: '検索をクリア',
    selected: '選択済みのみ',
    count: '件選択',
    none: '未選択',
    shown: '件表示',
  },
};

/** The texts of a checklist in a language, English for any other. */
export function textsFor<Own extends OwnTexts>(own: Record<string, Own>, language: string): Own & CommonTexts {
  const known = language in own ? language : 'en';
  return { ...COMMON[known]!, ...own[known]! };
}
