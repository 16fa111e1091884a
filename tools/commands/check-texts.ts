import { untranslatedSources } from '../texts/missing-texts';
import { faultsInTexts } from '../texts/text-faults';

/** Looks for what gets lost when people edit the lists of texts, and for texts that no list has. */
export default function checkTexts(): void {
  const faults = [...faultsInTexts(), ...untranslatedSources()];
  if (faults.length) throw new Error(faults.join('\n'));
  console.log('The lists of texts are in order.');
}
