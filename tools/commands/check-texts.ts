import { faultsInTexts } from '../texts/text-faults';

/** Looks through the lists of texts for what gets lost when people edit them. */
export default function checkTexts(): void {
  const faults = faultsInTexts();
  if (faults.length) throw new Error(faults.join('\n'));
  console.log('The lists of texts are in order.');
}
