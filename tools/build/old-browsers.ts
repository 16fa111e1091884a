import { readFileSync } from 'node:fs';

/** In a script's selector an old browser refuses these with an error, and whatever called it goes no further. */
const SELECTOR = /:(is|where|has)\(|:not\((?:[^()]|\([^()]*\))*,|:not\(\$\{/;

/** What Chrome 84 or Safari 15 lacks, `web-view-compat` doesn't supply and a page might call; as `name?.()` it may stand. */
const CALL = new RegExp(
  [
    /\.(toSpliced|with|formatRange(ToParts)?|supportedValuesOf|randomUUID|getHTML|setHTMLUnsafe)\(/,
    /\.(showPicker|(show|hide|toggle)Popover|requestClose|checkVisibility|moveBefore|startViewTransition|postTask)\(/,
    /\b(Promise\.any|AbortSignal\.(any|timeout)|URL\.(canParse|parse)|Response\.json)\(/,
    /(?<![\w$.])(structuredClone|reportError|queryLocalFonts)\(/,
    // Safari before 16.4 refuses the whole script for one expression that looks behind.
    /\(\?<[=!]/,
  ]
    .map(({ source }) => source)
    .join('|'),
);

/** Stops the build at what an old browser refuses in the selectors of a source, or in the calls of a built script. */
export function refuseTooNew(kind: 'selector' | 'call', files: readonly string[]): void {
  const refused = kind === 'selector' ? SELECTOR : CALL;
  for (const file of files) {
    const found = refused.exec(readFileSync(file, 'utf8'));
    if (found) throw new Error(`${file}: old browsers don't know "${found[0]}". Write it out.`);
  }
}
