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

/** What Chrome 84 drops of a built style sheet though the layout needs it, and the bundler can't always rewrite. */
const STYLE = new RegExp(
  [
    /[{;](inset|(margin|padding|border|inset)-(inline|block)):[^;}]*/,
    /:(is|where)\([^)]*\)|:not\((?:[^()]|\([^()]*\))*,[^)]*\)/,
    // Chrome 85 to 97 give no height at all to what is out of sight then: no scrolling leads to it.
    /[{;]contain-intrinsic-size:auto[^;}]*/,
  ]
    .map(({ source }) => source)
    .join('|'),
);

const REFUSED = { selector: SELECTOR, call: CALL, style: STYLE };

/** What stands in there is only for browsers that know it. */
const ASKED_FOR = /@supports[^{]*\{(?:[^{}]*\{[^{}]*\})*\}/g;

/** Stops the build at what an old browser refuses in the selectors of a source, in a built script or style sheet. */
export function refuseTooNew(kind: keyof typeof REFUSED, files: readonly string[]): void {
  for (const file of files) {
    const text = readFileSync(file, 'utf8');
    const found = REFUSED[kind].exec(kind === 'style' ? text.replace(ASKED_FOR, '') : text);
    if (found) throw new Error(`${file}: old browsers don't know "${found[0]}". Write it out.`);
  }
}
