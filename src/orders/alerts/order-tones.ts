import type { OrderEvent } from '../../shared/records';
import { browserOrderPushAudio, isQrOrderPush } from '../../shell/alerts/order-alarm-audio';
import { orderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { androidPosHost } from '../../shell/android-host';
import { page, state } from '../../shell/state';
import { offline } from '../../subsystems';

/** Customers' orders that are older are no longer urgent. */
const URGENT_MS = 300_000;
/** How far the service's clock may be ahead. */
const AHEAD_MS = 30_000;
const EDGE_S = 0.015;
const PAUSE_S = 0.02;

/** Seconds after the start, pitch in Hz, seconds. */
type Note = readonly [offset: number, frequency: number, duration: number];

const ALARM: Note[] = [0, 1, 2, 3, 4, 5, 6].flatMap((time): Note[] => [
  [0.68 * time, 1000, 0.25],
  [0.68 * time + 0.28, 1470, 0.34],
]);
const CHIME: Note[] = [
  [0, 660, 0.13],
  [0.16, 880, 0.13],
];

/** Whether an order may be heard. A customer's order that a cashier approved was heard before. */
export function orderPushSoundEnabled(event: OrderEvent): boolean {
  if (!orderPushPreference('sound')) return false;
  if (!isQrOrderPush(event)) return true;
  const isWaiting = event.event_type === 'qr.requested';
  if (!isWaiting && event.qr_auto_approved !== true) return false;
  const submitted = Number(isWaiting ? event.create_time : event.qr_submitted_time) || 0;
  const age = offline.trustedClockNow() - submitted;
  return submitted > 0 && age >= -AHEAD_MS && age <= URGENT_MS;
}

interface Sound {
  audio: AudioContext;
  event: OrderEvent;
  /** Of the audio clock. */
  start: number;
  end: number;
  tones: OscillatorNode[];
}

/** What still sounds, or waits for that. */
let sounds: Sound[] = [];

/** Plays an order's tone after those that still sound; false when it can't be heard. */
export function playOrderPushSound(event: OrderEvent): boolean {
  if (!orderPushSoundEnabled(event)) return false;
  try {
    const audio = browserOrderPushAudio();
    if (audio?.state !== 'running') return false;
    sounds = sounds.filter(sound => sound.audio === audio && sound.end > audio.currentTime);
    queue(audio, event);
    return true;
  } catch {
    return false;
  }
}

function queue(audio: AudioContext, event: OrderEvent): void {
  const isQr = isQrOrderPush(event);
  const isAlarm = isQr || event.event_type === 'order.test';
  const notes = isAlarm ? ALARM : CHIME;
  const start = Math.max(audio.currentTime, page.orderPushSoundEnds);
  const tones = notes.map(note => playNote(audio, start, note, isAlarm ? 1 : 0.16));
  if (isQr) {
    page.qrOrderAlarmTones.set(event, tones);
    tones.at(-1)!.onended = () => void page.qrOrderAlarmTones.delete(event);
  }
  const [offset, , duration] = notes.at(-1)!;
  const end = start + offset + duration + PAUSE_S;
  page.orderPushSoundEnds = end;
  sounds.push({ audio, event, start, end, tones });
}

/** Ends the alarms of these orders. Those that waited for them move up: the next guest's would come much too late. */
export function endAlarms(isMeant: (event: OrderEvent) => boolean): void {
  const audio = page.orderPushAudio;
  const ended = [...page.qrOrderAlarmTones.keys()].filter(isMeant);
  if (!audio || !ended.length) return;
  const { currentTime } = audio;
  const left = sounds.filter(({ event, end }) => end > currentTime && !ended.includes(event));
  const waiting = left.filter(({ start }) => start > currentTime);
  for (const { event, tones } of sounds) {
    if (!ended.includes(event) && !waiting.some(sound => sound.event === event)) continue;
    page.qrOrderAlarmTones.delete(event);
    for (const tone of tones) silence(tone);
  }
  sounds = left.filter(sound => !waiting.includes(sound));
  page.orderPushSoundEnds = Math.max(0, ...sounds.map(({ end }) => end));
  for (const { event } of waiting) queue(audio, event);
}

function silence(tone: OscillatorNode): void {
  tone.onended = null;
  try {
    tone.stop();
  } catch {
    // It has ended already.
  }
}

function playNote(audio: AudioContext, start: number, note: Note, volume: number): OscillatorNode {
  const [offset, frequency, duration] = note;
  const [from, to] = [start + offset, start + offset + duration];
  const envelope = audio.createGain();
  envelope.gain.setValueAtTime(0, from);
  envelope.gain.linearRampToValueAtTime(volume, from + EDGE_S);
  envelope.gain.setValueAtTime(volume, to - 0.02);
  envelope.gain.linearRampToValueAtTime(0, to);
  const tone = audio.createOscillator();
  tone.type = 'sine';
  tone.frequency.value = frequency;
  tone.connect(envelope);
  envelope.connect(audio.destination);
  tone.start(from);
  tone.stop(to);
  return tone;
}

/** Browsers let a page sound only after a press: each one on the register readies the alerts to come. */
export function primeOrderPushAudio(): void {
  const isWanted = orderPushPreference('enabled') && orderPushPreference('sound');
  if (state.route !== 'pos' || !state.boot || androidPosHost() || !isWanted) return;
  if (page.orderPushAudio?.state === 'running') return;
  browserOrderPushAudio()
    ?.resume()
    .catch(() => undefined);
}
