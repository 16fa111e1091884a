/*
 * Gathers the menu rules, opening hours, prices and `money` in one frozen object and sets it on
 * `globalThis`, so that code which imports none of these modules can call them.
 */
import { money } from '../../../shared/money';
import { allows, config, isMenu, itemRule, parent, selectionChoice, visibleChoices } from './multi-menu';
import { available } from './multi-menu-hours';
import { prices } from './multi-menu-prices';

const multiMenuPricing = Object.freeze({
  config,
  isMenu,
  money,
  itemRule,
  selectionChoice,
  prices,
  available,
  allows,
  parent,
  visibleChoices,
});
globalThis.NalvoMultiMenuPricing = multiMenuPricing;

declare global {
  var NalvoMultiMenuPricing: typeof multiMenuPricing | undefined;
}
