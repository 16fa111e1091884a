import {
  type ContactMessages,
  HOME_EN,
  type HomeLabels,
  type HomeTexts,
  LABELS_EN,
  MESSAGES_EN,
} from './home-texts-en';
import { HOME_ID, LABELS_ID, MESSAGES_ID } from './home-texts-id';
import { HOME_ZH, LABELS_ZH, MESSAGES_ZH } from './home-texts-zh';

export type HomeLanguage = 'en' | 'id' | 'zh';
export type HomeKey = keyof HomeTexts | keyof HomeLabels;

/** Every text of the home page, the e-mails that it prepares, and where each language has its page. */
export const homeCopy = {
  translations: { en: HOME_EN, id: HOME_ID, zh: HOME_ZH } satisfies Record<HomeLanguage, HomeTexts>,
  labels: { en: LABELS_EN, id: LABELS_ID, zh: LABELS_ZH } satisfies Record<HomeLanguage, HomeLabels>,
  whatsappMessages: { en: MESSAGES_EN, id: MESSAGES_ID, zh: MESSAGES_ZH } satisfies Record<
    HomeLanguage,
    ContactMessages
  >,
  paths: { en: '/', id: '/id', zh: '/zh' } satisfies Record<HomeLanguage, string>,
};
