import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { posNetworkDisconnected } from '../network-failures';
import {
  isUnheard,
  noteTaken,
  noteUndone,
  noteUnheard,
  noteUnheardRetry,
  refusalReason,
  wasRefusedFor,
} from '../refusal-notes';
import type { Entry } from '../saved-entries';
import { type Failure, isRefused } from './change-life';

/*
 * Saved work goes out in its order, so that the rest waits for what the service fails at each time, or never answers while it does
 * other work. The register's status names that then, and somebody can set it aside: from then on it is refused work like any other.
 * What may have been done already, and would be done twice under another name, can only be given up.
 */

const TRIES = 3;
/** An answer may still come, and a service that only reads for a while mustn't cost anybody their work: silence counts this seldom. */
const APART_MS = 600_000;
const PROBE_MS = 3000;
const UNKNOWN = 'The service does not know what this belongs to.';
const FAILS = 'The service fails at this each time.';

/** What the service says when it can't do this one thing. All else leaves open whether it was done. */
function reasonIn({ status, code }: Failure): string | undefined {
  if (code === 'LOCAL_DEPENDENCY_PENDING') return UNKNOWN;
  return status === 500 ? FAILS : undefined;
}

/** Sends saved work. It may have been done until an answer says otherwise: the network can go meanwhile, or the app end. */
export async function untilHeard<Reply>(entry: Entry, send: () => Promise<Reply>): Promise<Reply> {
  const { id } = entry;
  const wasUnheard = isUnheard(id);
  const comesOnce = !mayComeTwice(entry);
  noteUnheardRetry(id);
  if (!posNetworkDisconnected()) noteUnheard(id);
  try {
    return await send();
  } catch (thrown) {
    const failure = thrown as Failure;
    const isUndone = !!reasonIn(failure) || neverArrived(failure) || isTurnedAway(failure);
    if (isRefused(failure) || (isUndone && !wasUnheard)) noteUndone(id);
    // A firewall may dislike what somebody wrote: it turns away this one alone, for ever, and nothing has to wait for it.
    if (isTurnedAway(failure) && comesOnce && (await doesOtherWork()))
      throw Object.assign(new Error(failure.message), { status: 422 });
    throw failure;
  }
}

/** Counts what came of what is first in line. While the service isn't well, that says nothing about it. */
export async function noteFailedTry(id: string, failure: Failure): Promise<void> {
  const { offlineMode } = state;
  const reason = reasonIn(failure);
  const isWell = (reason || isSilence(failure)) && (await doesOtherWork());
  if (!isWell && !reason) delete offlineMode.firstInLine;
  if (!isWell) return;
  const { firstInLine: last } = offlineMode;
  // In an ordinary outage both come, and three of them say nothing yet: each is counted by itself until somebody is asked.
  const counts = last?.id === id && (!last.silentAt === !!reason || last.tries >= TRIES);
  const { tries, silentAt } = counts ? last : { tries: 0 };
  const now = performance.now();
  if (reason) offlineMode.firstInLine = { id, reason, tries: tries + 1 };
  else if (!silentAt || now - silentAt >= APART_MS)
    offlineMode.firstInLine = { id, reason: FAILS, tries: tries + 1, silentAt: now };
}

function neverArrived({ status }: Failure): boolean {
  return status === 401 || status === 429;
}

/** Somebody in between has said no. */
function isTurnedAway(failure: Failure): boolean {
  const { status } = failure;
  return status !== 401 && isRefusal({ status }) && !isRefusal(failure);
}

/** It went out, and no answer came about it. Failures on the way to other registers have codes of their own. */
function isSilence(failure: Failure): boolean {
  const { status, code } = failure;
  if (isRefused(failure) || neverArrived(failure) || code === 'ZAZAVEVO_CASHIER_REQUIRED') return false;
  return !!status || (navigator.onLine && failure instanceof TypeError && !code);
}

/** Asks for something that needs its data: a busy service may still say that it is well. */
function doesOtherWork(): Promise<boolean> {
  const address = `/api/pos-access?navigation=1&store_id=${state.storeId}&cashier_options=0`;
  const options = { offlineReplay: true, backgroundRead: true, timeoutMs: PROBE_MS };
  return api<ReplyTo<'GET /api/pos-access'>>(address, options).then(
    () => true,
    () => false,
  );
}

/** Why the rest waits for an entry, once it needs somebody to see to it. */
export function stuckReason(id = state.offlineMode.firstInLine?.id): string | undefined {
  const { firstInLine } = state.offlineMode;
  return firstInLine && firstInLine.id === id && firstInLine.tries >= TRIES ? firstInLine.reason : undefined;
}

export function maySetAside(entry: Entry): boolean {
  return !!stuckReason(entry.id) && !mayComeTwice(entry);
}

/**
 * Whether it may have been done, and would be done again under another name. The service knows orders, top-ups and gifts by an id
 * of their own, and no shift begins or ends twice.
 */
function mayComeTwice(entry: Entry): boolean {
  if (entry.kind === 'order' || !isUnheard(entry.id)) return false;
  const { path, body } = entry.change.request;
  return !body?.['request_id'] && !path.startsWith('/api/register-shifts');
}

/** Somebody has seen to it, or its bill has it. The service may know it by its name, and then takes nothing older by its old one. */
export function goOnWithout(entry: Entry): void {
  if (entry.kind === 'mutation' && isUnheard(entry.id)) noteTaken(entry.change);
  if (state.offlineMode.firstInLine?.id === entry.id) delete state.offlineMode.firstInLine;
}

export function isSetAside(id: string): boolean {
  return [UNKNOWN, FAILS].includes(refusalReason(id) ?? '');
}

/**
 * What was set aside stays there when the service fails at it once more, or has no answer for it alone: nothing waits for it again.
 * What may have been done since, and would come twice, is first in line anew.
 */
export async function answerAbout(entry: Entry, failure: Failure): Promise<Failure> {
  let reason = reasonIn(failure);
  if (!reason && wasRefusedFor(FAILS, entry.id) && isSilence(failure) && (await doesOtherWork())) reason = FAILS;
  return reason && !mayComeTwice(entry) && wasRefusedFor(reason, entry.id)
    ? Object.assign(new Error(reason), { status: 422 })
    : failure;
}
