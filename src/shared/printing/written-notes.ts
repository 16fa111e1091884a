import { joinPrintLabel, splitPrintLabel } from '../print-label';

/** A line break in what somebody wrote would print a line that looks like the outlet's own. */
export function oneLine(text: string): string {
  return text.trim().replace(/\s+/g, ' ');
}

/**
 * What somebody wrote about an item, behind the print label that it may carry. Guests write too: without its quotes,
 * "+ Oat milk" would pass for a topping that was paid for.
 */
export function quotedNote(notes: string | null | undefined, heading = ''): string {
  const { label, memo } = splitPrintLabel(notes);
  const text = oneLine(memo).replace(/["“”„‟″]/g, "'");
  return joinPrintLabel(label, text && `${heading && `${heading}: `}"${text}"`);
}
