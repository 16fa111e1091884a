import { textsInSources } from '../texts/source-texts';
export default async function collectTexts(): Promise<void> {
  for (const { text, place } of textsInSources()) console.log(`${place}\t${text}`);
}
