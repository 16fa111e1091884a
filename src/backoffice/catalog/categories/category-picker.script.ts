/*
 * Puts the picker's mount on globalThis, where it needs no import.
 */
import { mount } from './category-picker';

const categoryPicker = { mount };
globalThis.NalvoCategoryPicker = categoryPicker;

declare global {
  var NalvoCategoryPicker: typeof categoryPicker | undefined;
}
