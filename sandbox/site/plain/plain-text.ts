import type { HomeLanguage } from '../../../src/site/home-texts';

/** A page that only says something: a heading, a first sentence, and parts with a small heading each. */
export interface PlainText {
  title: string;
  lead: string;
  parts: [heading: string, text: string][];
}

export type PlainPage = Record<HomeLanguage, PlainText>;
