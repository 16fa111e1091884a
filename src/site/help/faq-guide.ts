import type { HomeLanguage } from '../home-texts';

/** A guide in one language: a question, and the two steps that answer it. */
export interface GuideText {
  question: string;
  steps: readonly string[];
}

export type TopicId = 'start' | 'pos' | 'discounts' | 'members' | 'online' | 'stock' | 'reports' | 'team' | 'printing';

export interface Guide extends Readonly<Record<HomeLanguage, GuideText>> {
  key: string;
  category: TopicId;
  /** What people at a counter call the thing, in any language. */
  tags: string;
}

type Written = readonly [question: string, first: string, second: string];

/** A guide, written in English, Indonesian and Chinese. */
export function faq(key: string, category: TopicId, tags: string, en: Written, id: Written, zh: Written): Guide {
  const text = ([question, ...steps]: Written): GuideText => ({ question, steps });
  return { key, category, tags, en: text(en), id: text(id), zh: text(zh) };
}
