export type LegalLanguage = 'en' | 'id' | 'zh';

/** One text, with its languages side by side so that whoever changes one sees the others. */
export type Texts = Readonly<Record<LegalLanguage, string>>;

export interface LegalDocument {
  /** Stands small above the title. */
  eyebrow: Texts;
  title: Texts;
  /** For search engines and shared links. */
  description: Texts;
  /** `{operator}` is the merchant's name. */
  summary: Texts;
  sections: readonly LegalSection[];
}

export interface LegalSection {
  /** Part of its address, which others may have linked. */
  id: string;
  title: Texts;
  paragraphs: readonly Texts[];
  bullets?: readonly Texts[];
  note?: Texts;
  sources?: readonly { label: Texts; url: string }[];
}
