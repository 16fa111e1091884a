/*
 * Puts the books' functions on globalThis under one name, where bookkeepingModule finds them once
 * the script has loaded.
 */
import { editor } from './bookkeeping-editor';
import { results } from './bookkeeping-list';
import { page, render } from './bookkeeping-page';
import { filtered } from './bookkeeping-rows';
import { copy } from './bookkeeping-texts';

const bookkeepingReference = { copy, filtered, page, results, render, editor };
globalThis.NalvoBookkeepingReference = bookkeepingReference;

declare global {
  var NalvoBookkeepingReference: typeof bookkeepingReference | undefined;
}
