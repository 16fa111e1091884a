/*
 * Puts `mount` and `unitChoices` on `globalThis` as one frozen object, for scripts without
 * imports.
 */
import { mount } from './item-drawer';
import { unitChoices } from './sales-unit-row';

const referenceItemEditor = Object.freeze({ mount, unitChoices });
globalThis.NalvoReferenceItemEditor = referenceItemEditor;

declare global {
  var NalvoReferenceItemEditor: typeof referenceItemEditor | undefined;
}
