import { actions } from './actions';
import { DeviceFault } from './device-fault';
import { takeFault } from './faults';

export type Answer = { ok: true; result: object } | { ok: false; error: object };

/** Carries out one action of the app. What the app doesn't know, it says so. */
export async function answer(name: string, payload: Record<string, unknown>): Promise<Answer> {
  try {
    const action = (actions as Record<string, ((payload: unknown) => unknown) | undefined>)[name];
    if (!action) throw new DeviceFault('UNKNOWN_ACTION', `This app has no action "${name}".`, { recoverable: false });
    await takeFault(name);
    return { ok: true, result: ((await action(payload)) as object | undefined) ?? {} };
  } catch (fault) {
    const { code, message, details, recoverable } = fault as Partial<DeviceFault>;
    // The browser's own failures, such as a transaction that it gave up, have a number there.
    return {
      ok: false,
      error: { code: typeof code === 'string' ? code : 'DEVICE_ERROR', message, details, recoverable },
    };
  }
}
