import { lineKey, mergeLines } from './cart-lines';

const cartLines = { key: lineKey, merge: mergeLines };

declare const module: { exports: unknown } | undefined;

declare global {
  var NalvoCartLines: typeof cartLines | undefined;
}

// Outside a page, whoever loads the script gets the same operations as its export.
if (typeof module === 'object' && module?.exports) module.exports = cartLines;
else globalThis.NalvoCartLines = cartLines;
