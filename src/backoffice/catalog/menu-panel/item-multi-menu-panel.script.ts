/*
 * Gathers the panel's mount and price functions in one frozen object that other scripts reach
 * through globalThis.
 */
import { preview, priceRows, schedule } from './item-menu-preview';
import { mount } from './item-multi-menu-panel';

const itemMultiMenuPanel = Object.freeze({ mount, priceRows, preview, schedule });
globalThis.NalvoItemMultiMenuPanel = itemMultiMenuPanel;

declare global {
  var NalvoItemMultiMenuPanel: typeof itemMultiMenuPanel | undefined;
}
