/** So long must a button have stood under a finger before it takes a press: a double tap is one press. */
export const SETTLED_AFTER_MS = 600;
/** The page may never hear that a finger was lifted, such as where the browser's own menu opened under it. */
const LONGEST_PRESS_MS = 3000;
/** A touch becomes a click a little after the finger left. */
const CLICK_FOLLOWS_WITHIN_MS = 60;

/** For a list that others change, and whose buttons can't be taken back. */
export interface SteadyList {
  /** Changes the list, or a `part` of it, as soon as no finger is down; of several changes that wait, the last one counts. */
  change(work: () => void, part?: Element): void;
  /** Whether a press counts: not while its button has only just taken another one's place. */
  takes(button: Element): boolean;
}

/** `buttons` selects what acts at once in `host`; their data attributes, or `nameOf`, tell one from another. */
export function steadyList(
  host: Element,
  buttons: string,
  nameOf: (button: HTMLElement) => string = ({ dataset }) => JSON.stringify(dataset),
): SteadyList {
  followFingers();
  /** What stood last in each place, and since when. */
  const places: { name: string; since: number }[] = [];
  const shown = () => [...host.querySelectorAll<HTMLElement>(buttons)];
  const notePlaces = () => {
    const now = Date.now();
    shown().forEach((button, index) => {
      const name = nameOf(button);
      const before = places[index];
      // Where nothing was, nobody can have meant something else.
      if (before?.name !== name) places[index] = { name, since: before ? now : 0 };
    });
  };
  return {
    change(work, part = host) {
      const change = () => {
        work();
        notePlaces();
      };
      if (touchedSince) waiting.set(part, change);
      else change();
    },
    takes(button) {
      const place = places[shown().indexOf(button as HTMLElement)];
      return !place || (touchedSince || Date.now()) - place.since >= SETTLED_AFTER_MS;
    },
  };
}

const waiting = new Map<Element, () => void>();
let touchedSince = 0;
let forgotten: ReturnType<typeof setTimeout> | undefined;
let isFollowing = false;

/** Whether a press has begun and isn't over yet, since `followFingers` was called. */
export function isFingerDown(): boolean {
  return touchedSince > 0;
}

/** So far apart, two taps mean two things, however quickly one follows the other. */
const SAME_PLACE_PX = 40;

/** Phones and tablets call nearly every tap a first one, so fingers are timed. */
const QUICK_TAP_MS = 400;

declare global {
  /** The newest first, for all scripts of the page: only some follow fingers, and any may open a dialog under one. */
  var NalvoPresses: PointerEvent[] | undefined;
}
/** On a slow tablet, the next taps have begun by the time of a tap's click. */
const KEPT_PRESSES = 10;

/**
 * Whether this click and the press before it were one double tap: browsers count some quick ones as such that weren't, at
 * another place. With `firsts`, the press before it has to be one of them.
 */
export function isDoubleTap({ detail, timeStamp }: MouseEvent, firsts = globalThis.NalvoPresses): boolean {
  const presses = globalThis.NalvoPresses ?? [];
  const own = presses.findIndex(press => press.timeStamp <= timeStamp);
  const [last, before] = presses.slice(Math.max(own, 0));
  if (!last || !before) return detail > 1;
  if (!firsts?.includes(before)) return false;
  const isQuickTap = last.pointerType !== 'mouse' && last.timeStamp - before.timeStamp < QUICK_TAP_MS;
  if (detail < 2 && !(detail && isQuickTap)) return false;
  return Math.hypot(last.clientX - before.clientX, last.clientY - before.clientY) < SAME_PLACE_PX;
}

export function followFingers(): void {
  if (isFollowing) return;
  isFollowing = true;
  document.addEventListener('pointerdown', hold, true);
  document.addEventListener('pointerup', () => setTimeout(letGo, CLICK_FOLLOWS_WITHIN_MS), true);
  document.addEventListener('pointercancel', giveUp, true);
}

function hold(press: PointerEvent): void {
  if (press.button) return;
  const others = (globalThis.NalvoPresses ?? []).filter(other => other !== press);
  globalThis.NalvoPresses = [press, ...others].slice(0, KEPT_PRESSES);
  touchedSince = Date.now();
  clearTimeout(forgotten);
  forgotten = setTimeout(letGo, LONGEST_PRESS_MS);
}

/** A finger that scrolls or zooms has tapped nothing: the tap after it may be meant. */
function giveUp({ pointerId }: PointerEvent): void {
  globalThis.NalvoPresses = globalThis.NalvoPresses?.filter(press => press.pointerId !== pointerId);
  letGo();
}

function letGo(): void {
  clearTimeout(forgotten);
  touchedSince = 0;
  const changes = [...waiting.values()];
  waiting.clear();
  for (const change of changes) change();
}
