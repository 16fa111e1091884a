import { mount } from './reference-item-editor';
import { unitChoices } from './reference-item-units';

const referenceItemEditor = Object.freeze({ mount, unitChoices });
globalThis.NalvoReferenceItemEditor = referenceItemEditor;

declare global {
  var NalvoReferenceItemEditor: typeof referenceItemEditor | undefined;
}
