import type { Context, MiddlewareHandler } from 'hono';
import { requireStore } from './access';
import type { Row } from './demo/demo-business';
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

const OPERATION = 'X-Nalvo-Offline-Operation-Id';
const LAST_WORK = 'device-work';
const MADE_CONNECTED = 'made-connected';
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

/** Nothing for what a person does right now: that has a name at most, in case that it is sent again. */
export function deviceWorkOf(c: Context<RequestContext>): DeviceWork | undefined {
  const header = (name: string) => c.req.header(`X-Nalvo-Offline-${name}`) ?? '';
  if (!header('Operation-Id') || !header('Device-Id')) return undefined;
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

interface Made {
  kind: string;
  id: number;
  /** Milliseconds after the change. */
  later: number;
}

/** Remembers a new record for later changes of it. */
export function noteMade(service: Service, c: Context<RequestContext>, kind: string, id: number, later = 0): void {
  const { values } = service;
  const work = deviceWorkOf(c);
  const operation = c.req.header(OPERATION);
  if (work) rememberMade(service, kind, work.deviceId, work.capturedAt + later, id);
  else if (operation) {
    const made = values.get<Made[]>(MADE_CONNECTED, operation) ?? [];
    values.set(MADE_CONNECTED, operation, [...made, { kind, id, later }]);
  }
}

/** By what a register knows the version of a bill that it has just made. */
export function versionMarks(c: Context<RequestContext>): object {
  return {
    last_operation_id: c.req.header(OPERATION) ?? null,
    device_update_time: deviceWorkOf(c)?.capturedAt ?? null,
  };
}

/** A register that sent this while it was connected, and heard no reply, went on by itself: now it tells by what names. */
export function adoptWork(service: Service, { operationId, deviceId, capturedAt }: DeviceWork): void {
  const { records, values } = service;
  for (const { kind, id, later } of values.get<Made[]>(MADE_CONNECTED, operationId) ?? [])
    rememberMade(service, kind, deviceId, capturedAt + later, id);
  for (const bill of records.list<Row>('orders', { where: { last_operation_id: operationId } }))
    records.change('orders', bill, { device_update_time: capturedAt });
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
