/*
 * Gathers the action groups into one table, keyed by action name, while the compiler checks it
 * against the bridge's own list. A bridge action without a function here, or one whose reply has
 * the wrong shape, fails to compile. Where two groups share a name, the later spread wins.
 */
import type { bridgeActions } from '../../../../src/bridge/android/bridge-actions';
import type { ReadyJson } from '../../../../src/shared/ready-json';
import { app } from './app';
import { appUpdates } from './app-updates';
import { customerDisplay } from './customer-display';
import { hardware } from './hardware';
import { localRegister } from './local-register';
import { nearbyRegisters } from './nearby-registers';
import { offlineMode } from './offline-mode';
import { orderAlerts } from './order-alerts';
import { permissions } from './permissions';
import { pictures } from './pictures';
import { printing } from './printing';
import { savedWork } from './saved-work';
import { scanners } from './scanners';
import { screen } from './screen';
import { uiPackage } from './ui-package';

type BridgeActions = typeof bridgeActions;
type Reply<Name extends keyof BridgeActions> = OrAsText<NonNullable<BridgeActions[Name]['reply']>>;
/**
 * Lets each member of a reply be a ReadyJson in place of its typed value. This reaches only the
 * top level: members nested deeper keep their types.
 */
type OrAsText<Result> = { [Member in keyof Result]: Result[Member] | ReadyJson };

/** All that the app can do, by action name; each takes the payload that the page sends. */
export const actions = {
  ...app,
  ...appUpdates,
  ...customerDisplay,
  ...hardware,
  ...localRegister,
  ...nearbyRegisters,
  ...offlineMode,
  ...orderAlerts,
  ...permissions,
  ...pictures,
  ...printing,
  ...savedWork,
  ...scanners,
  ...screen,
  ...uiPackage,
} satisfies { [Name in keyof BridgeActions]: (payload: never) => Reply<Name> | Promise<Reply<Name>> };
