import type { OrderEvent } from '../../shared/records';
import { androidPosHost } from '../android-host';
import { page } from '../state';

/** Whether an event is a customer's own order, or comes from one. */
export function isQrOrderPush({ event_type, qr_request_id, qr_request_public_id }: OrderEvent): boolean {
  return event_type === 'qr.requested' || !!qr_request_public_id || !!qr_request_id;
}

export interface QrOrderIdentity {
  storeId: number;
  /** 0 when unknown. */
  qrRequestId: number;
  qrRequestPublicId: string;
}

/** Which customer's order an event is about: its alarm is known by this. */
export function qrOrderAlarmIdentity(event: OrderEvent): QrOrderIdentity {
  const waiting = event.event_type === 'qr.requested';
  return {
    storeId: Number(event.store_id),
    qrRequestId: Number((waiting ? event.request_id : event.qr_request_id) || 0),
    qrRequestPublicId: (waiting ? event.request_public_id : event.qr_request_public_id) || '',
  };
}

/** Takes the banner of a customer's order away; others stay. */
export function clearQrOrderPushBanner(): void {
  if (!page.orderPushBannerState || !isQrOrderPush(page.orderPushBannerState.event)) return;
  page.orderPushBannerState = null;
  document.querySelector('.order-push-alert')?.remove();
}

/** What alerts sound through; nothing on the Android register, whose app has its own alarms. */
export function browserOrderPushAudio(): AudioContext | undefined {
  if (androidPosHost() || !globalThis.AudioContext) return undefined;
  if (!page.orderPushAudio || page.orderPushAudio.state === 'closed') page.orderPushAudio = new AudioContext();
  return page.orderPushAudio;
}

/** Silences every alert. */
export function closeOrderPushAudio(): void {
  const audio = page.orderPushAudio;
  page.orderPushAudio = null;
  page.orderPushSoundEnds = 0;
  page.qrOrderAlarmTones.clear();
  if (audio && audio.state !== 'closed') audio.close().catch(() => undefined);
}
