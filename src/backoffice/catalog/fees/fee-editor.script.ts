/*
 * Publishes the fee form, its texts, the one-unit preview and the guide as one frozen global
 * object.
 */
import { mount, preview, render } from './fee-editor';
import { feeCopy } from './fee-editor-texts';
import { feeGuide } from './fee-guide';

const feeEditor = Object.freeze({ render, mount, copy: feeCopy, preview, guide: feeGuide });
globalThis.NalvoFeeEditor = feeEditor;

declare global {
  var NalvoFeeEditor: typeof feeEditor | undefined;
}
