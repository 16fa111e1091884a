import { createModel } from './combo-model';
import { mount } from './combo-panel';
import { componentsForLine, placedComponents } from './line-components';

const comboBuilder = { createModel, componentsForLine, placedComponents, mount };
globalThis.NalvoComboBuilder = comboBuilder;

declare global {
  var NalvoComboBuilder: typeof comboBuilder | undefined;
}
