/*
 * Publishes normalize and field as a frozen global and binds the document's pickers.
 */
import { bindColourPickers, field, normalize } from './color-picker';

const colorPicker = Object.freeze({ normalize, field });
globalThis.NalvoColorPicker = colorPicker;
bindColourPickers(document);

declare global {
  var NalvoColorPicker: typeof colorPicker | undefined;
}
