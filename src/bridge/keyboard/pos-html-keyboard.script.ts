/*
 * Gathers the keyboard's functions into one frozen object, puts it on the global scope for the
 * page's other scripts, and starts the installation. The object is published first, so it is there
 * when installWhenReady runs.
 */
import { hasDedicatedKeypad, isEligibleField } from './field-policy';
import { editValue } from './keyboard-editing';
import { isAndroidHost } from './keyboard-host';
import { install, installWhenReady } from './keyboard-install';
import { keyboardLayout, layoutFor, numericKeyRows, splitRow } from './keyboard-layouts';
import { dismissForBack, useAndroidKeyboard } from './keyboard-opening';

export const htmlKeyboard = Object.freeze({
  install,
  dismissForBack,
  useAndroidKeyboard,
  isAndroidHost,
  isEligibleField,
  hasDedicatedKeypad,
  layoutFor,
  editValue,
  keyboardLayout,
  splitRow,
  numericKeyRows,
});
globalThis.NalvoHtmlKeyboard = htmlKeyboard;
installWhenReady();

declare global {
  var NalvoHtmlKeyboard: typeof htmlKeyboard | undefined;
}
