import { app } from './app';
import { customerDisplay } from './customer-display';
import { fullScreen } from './full-screen';
import { offlineMode } from './offline-mode';
import { permissions } from './permissions';
import { printing } from './printing';

/** Operations of the app by their action names; each takes the payload that the page sends. */
export type ActionFamily = Record<string, (payload: never) => unknown>;

/** All that the app can do. A new family is a file of its own and one line here. */
export const actionFamilies: ActionFamily[] = [app, permissions, offlineMode, printing, customerDisplay, fullScreen];
