/*
 * Runs the operation that the page names in the request's action and passes on the remaining
 * members as its request. The operations of the saved copy, the orders, the service state and the
 * link between registers lie in one table.
 */
import type { LocalPosActions, LocalPosReply } from '../../../../../src/bridge/bridge-records';
import { DeviceFault } from '../../device-fault';
import { offlineStatus } from '../offline-mode';
import { lanLink } from './lan-link';
import { orderReads } from './order-reads';
import { savedCopy } from './saved-copy';
import { serviceState } from './service-state';

type Reply<Action extends keyof LocalPosActions> = LocalPosReply<Action> | undefined;

/** The register's own database and its link to other registers, by the operation's name. */
const operations = {
  ...savedCopy,
  // Has to stand after the spread of savedCopy, whose own commit it replaces: the page gets the
  // offline status as it is once the copy is in place.
  async commit(request: LocalPosActions['commit'][0]) {
    await savedCopy.commit(request);
    return offlineStatus();
  },
  ...orderReads,
  ...serviceState,
  ...lanLink,
} satisfies {
  [Action in keyof LocalPosActions]: (request: never) => Reply<Action> | Promise<Reply<Action> | undefined>;
};

export const localRegister = {
  async localPosData({ action, ...request }: { action: string }): Promise<object> {
    const operation = (operations as Record<string, ((request: unknown) => unknown) | undefined>)[action];
    if (!operation)
      throw new DeviceFault('UNKNOWN_ACTION', `The register's database has no "${action}".`, { recoverable: false });
    return ((await operation(request)) as object | undefined) ?? {};
  },
};
