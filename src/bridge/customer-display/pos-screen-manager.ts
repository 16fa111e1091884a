export { createCustomerSession } from './customer-display-session';
export {
  CUSTOMER_PREFIX,
  channelName,
  customerKey,
  normalizeCustomerSnapshot,
  publishCustomerView,
  readCustomerView,
} from './customer-snapshot';
export { CONFIG_PREFIX, configKey, loadConfig, normalizeConfig, saveConfig } from './display-assignment';
export {
  describeScreen,
  detectScreens,
  displayUrl,
  openDisplay,
  screensFromDetails,
  screensFromNative,
} from './display-screens';
export { customerIdleSlides } from './idle-slides';
