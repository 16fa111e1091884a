import { face, planGift, presets, rule } from './card-faces';
import { create } from './member-card-reference';

const memberCardReference = { create, face, rule, planGift, presets };
globalThis.NalvoMemberCardReference = memberCardReference;

declare global {
  var NalvoMemberCardReference: typeof memberCardReference | undefined;
}
