import type { TextTable } from './prepared-texts';
import { screenTexts } from './screen-texts.prepared';

declare global {
  /** What only the main page says; the others load sooner without it. */
  var NalvoScreenTexts: TextTable | undefined;
}

globalThis.NalvoScreenTexts = screenTexts;
