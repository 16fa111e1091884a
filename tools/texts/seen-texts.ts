import { appendFileSync, readFileSync, rmSync } from 'node:fs';
import type { BrowserContext } from 'playwright-core';
import type { FoundText } from './found-text';
import { pageTexts } from './page-texts';

/** Before every text that the sandbox's merchant typed, where `MARKED_NAMES` is set. */
export const MERCHANT_MARK = '§';

/** Has the browser flows mark what merchants typed. */
export const MARKED_NAMES = 'KUVO_MARKED_NAMES';

/** Names the file that the browser flows write seen texts to; without it they write none. */
export const SEEN_TEXTS = 'KUVO_SEEN_TEXTS';

/** Has every page of the context write down the English texts that it shows, with its address. */
export async function noteSeenTexts(context: BrowserContext, file: string): Promise<void> {
  await context.exposeFunction('noteSeenTexts', (texts: FoundText[]) => {
    appendFileSync(file, texts.map(text => `${JSON.stringify(text)}\n`).join(''));
  });
  await context.addInitScript(`(${watchTexts})(${pageTexts})`);
}

/** Runs inside the page. Only English counts: other languages show what is translated already. */
function watchTexts(textsOf: typeof pageTexts): void {
  const page = globalThis as typeof globalThis & { noteSeenTexts(texts: FoundText[]): Promise<void> };
  const known = new Set<string>();
  let waiting = false;
  const look = () => {
    waiting = false;
    if (!document.body || globalThis.VezERIR18a?.lang !== 'en') return;
    const place = location.pathname + location.hash;
    const fresh = textsOf(document.body).filter(text => !known.has(text));
    for (const text of fresh) known.add(text);
    if (fresh.length) void page.noteSeenTexts(fresh.map(text => ({ text, place })));
  };
  new MutationObserver(() => {
    if (waiting) return;
    waiting = true;
    setTimeout(look);
  }).observe(document, { childList: true, characterData: true, attributes: true, subtree: true });
}

/** Reads what the flows have written down, and removes the file. */
export function takeSeenTexts(file: string): FoundText[] {
  const lines = readFileSync(file, 'utf8').split('\n').filter(Boolean);
  rmSync(file);
  return lines.map(line => JSON.parse(line) as FoundText);
}
