/*
 * Gathers the menu rules, prices and opening hours in one frozen object on globalThis.
 */
import { money } from '../money/money';
import { isMenu, itemRule, menuAllows, menuBase, menuConfig, selectionChoice, visibleSalesTypes } from './multi-menu';
import { isMenuOpen } from './multi-menu-hours';
import { menuPrices } from './multi-menu-prices';

/**
 * Some keys differ from their functions: available is isMenuOpen, parent is menuBase, and prices
 * is menuPrices.
 */
const multiMenuPricing = Object.freeze({
  config: menuConfig,
  isMenu,
  money,
  itemRule,
  selectionChoice,
  prices: menuPrices,
  available: isMenuOpen,
  allows: menuAllows,
  parent: menuBase,
  visibleChoices: visibleSalesTypes,
});
globalThis.NalvoMultiMenuPricing = multiMenuPricing;

declare global {
  var NalvoMultiMenuPricing: typeof multiMenuPricing | undefined;
}
