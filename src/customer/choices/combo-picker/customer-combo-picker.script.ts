/*
 * Puts the picker on globalThis, where addCombo looks for it whenever a combo leaves a choice.
 */
import { mount } from './combo-picker';
import { render } from './picker-markup';
import { createModel } from './picker-model';

const customerComboPicker = { createModel, render, mount };
globalThis.NalvoCustomerComboPicker = customerComboPicker;

declare global {
  // Undefined until this script has run.
  var NalvoCustomerComboPicker: typeof customerComboPicker | undefined;
}
