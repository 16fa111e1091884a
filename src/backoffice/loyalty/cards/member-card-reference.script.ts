/*
 * Hands the card page's create function and the card helpers to other scripts through one global.
 */
import { face, planGift, presets, rule } from './card-faces';
import { create } from './member-card-types-page';

const memberCardReference = { create, face, rule, planGift, presets };
globalThis.NalvoMemberCardReference = memberCardReference;

declare global {
  var NalvoMemberCardReference: typeof memberCardReference | undefined;
}
