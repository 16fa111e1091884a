/*
 * Publishes the builder's functions as one global, so that code can open it without importing
 * them.
 */
import { createModel } from './combo-model';
import { mount } from './combo-panel';
import { componentsForLine } from './line-components';

const comboBuilder = { createModel, componentsForLine, mount };
globalThis.NalvoComboBuilder = comboBuilder;

declare global {
  var NalvoComboBuilder: typeof comboBuilder | undefined;
}
