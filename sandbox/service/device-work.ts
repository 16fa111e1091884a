import type { Context, MiddlewareHandler } from 'hono';
import { requireStore } from './access';
import type { RequestContext, Service } from './service';
import { ServiceError } from './service-error';

/** One change that a register made while it could not reach the service. */
export interface DeviceWork {
  operationId: string;
  deviceId: string;
  /** Rises with every change of the device. */
  sequence: number;
  capturedAt: number;
}

const LAST_WORK = 'device-work';
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

/** Takes the saved changes of a register only in the order in which they were made. */
export function inDeviceOrder(service: Service): MiddlewareHandler<RequestContext> {
  return async (c, next) => {
    const work = deviceWorkOf(c);
    if (!work) return next();
    const store = requireStore(c.var.account, c.req.header('X-Nalvo-Offline-Store-Id'));
    const numbered = [work.sequence, work.capturedAt].every(value => Number.isSafeInteger(value) && value > 0);
    if (!store || !numbered || ![work.operationId, work.deviceId].every(id => UUID.test(id)))
      throw new ServiceError(400, 'INVALID_OFFLINE_OPERATION', 'This saved change does not say where it comes from.');

    const key = `${work.deviceId} ${c.var.account.user.id}`;
    const last = service.values.get<DeviceWork>(LAST_WORK, key);
    const isLate = !!last && last.operationId !== work.operationId && last.sequence >= work.sequence;
    if (isLate) throw new ServiceError(409, '', 'A later change of this register was already saved.');
    await next();
    if (c.res.ok && !isLate) service.values.set(LAST_WORK, key, work);
  };
}

/** What a device that has lost its count goes on with. */
export function nextSequence({ values }: Service, deviceId: string, userId: number): number {
  return (values.get<DeviceWork>(LAST_WORK, `${deviceId.toLowerCase()} ${userId}`)?.sequence ?? 0) + 1;
}

const MARKS = ['Operation-Id', 'Device-Id', 'Store-Id', 'Sequence', 'Captured-At'];

/** Nothing for what a person does right now: that has none of the marks. */
export function deviceWorkOf(c: Context<RequestContext>): DeviceWork | undefined {
  const header = (name: string) => c.req.header(`X-Nalvo-Offline-${name}`) ?? '';
  if (!MARKS.some(header)) return undefined;
  return {
    operationId: header('Operation-Id'),
    deviceId: header('Device-Id').toLowerCase(),
    sequence: Number(header('Sequence')),
    capturedAt: Number(header('Captured-At')),
  };
}

/** When a change was made: on a register without a network, that was before it arrived. */
export function momentOf({ now }: Service, c: Context<RequestContext>): number {
  return Math.min(deviceWorkOf(c)?.capturedAt ?? now(), now());
}

/*
 * A register numbers what it makes itself by the time: minus the milliseconds times 1000, less a random rest.
 * Later changes of such a record name it by that number.
 */

/** Remembers a new record for later changes of it; `later` are the milliseconds after the change. */
export function noteMade(service: Service, c: Context<RequestContext>, kind: string, id: number, later = 0): void {
  const work = deviceWorkOf(c);
  if (work) rememberMade(service, kind, work.deviceId, work.capturedAt + later, id);
}

export function rememberMade({ values }: Service, kind: string, deviceId: string, madeAt: number, id: number): void {
  values.set(`made-${kind}`, `${deviceId.toLowerCase()} ${madeAt}`, id);
}

/** The service's id of a record, whoever named it. */
export function serviceId({ values }: Service, c: Context<RequestContext>, kind: string, id: number): number {
  const work = deviceWorkOf(c);
  if (id > 0 || !work) return id;
  return values.get<number>(`made-${kind}`, `${work.deviceId} ${Math.floor(-id / 1000)}`) ?? id;
}
