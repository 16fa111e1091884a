import { androidPosHost } from './android-host';

/**
 * For what a page was doing when it went away. The tablet has one page, which may also end with the app; in a browser, the
 * other windows go on with their own.
 */
export function pageStorage(): Storage {
  return androidPosHost() ? localStorage : sessionStorage;
}
