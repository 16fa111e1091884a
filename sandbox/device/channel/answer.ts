import { actionFamilies } from './actions';
import { DeviceFault } from './device-fault';

export type Answer = { ok: true; result: object } | { ok: false; error: object };

type Action = (payload: Record<string, unknown>) => unknown;

const actions = new Map(actionFamilies.flatMap(family => Object.entries(family) as [string, Action][]));

/** Carries out one action of the app. What the app doesn't know, it says so. */
export async function answer(name: string, payload: Record<string, unknown>): Promise<Answer> {
  try {
    const action = actions.get(name);
    if (!action) throw new DeviceFault('UNKNOWN_ACTION', `This app has no action "${name}".`, { recoverable: false });
    return { ok: true, result: (await action(payload)) ?? {} };
  } catch (fault) {
    const { code = 'DEVICE_ERROR', message, details, recoverable } = fault as Partial<DeviceFault>;
    return { ok: false, error: { code, message, details, recoverable } };
  }
}
