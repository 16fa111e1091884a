import type { Translate } from '../../../shared/screen/services';

/** Where these words mean something else in the rest of the program. */
const OWN: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  id: { Charge: 'Penambahan piutang', From: 'Dari', Reversal: 'Pembatalan pencatatan' },
  'zh-CN': { Charge: '新增挂账', From: '从' },
  ko: { Charge: '외상 추가', From: '시작' },
  ja: { Charge: '売掛の追加', From: '開始' },
};

/** The words of customers' accounts in a language. */
export function creditCopy(language: string, tr: Translate): Translate {
  return text => OWN[language]?.[String(text)] ?? tr(text);
}
