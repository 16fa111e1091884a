import { isSameChange } from './device-ids';

/*
 * The app only counts what the service has refused. Which it was, and why, the register keeps for itself, over a restart too:
 * nobody could see to it otherwise.
 */

interface Notes {
  /** By the entry's id in the device's queue. */
  reasons: Record<string, string>;
  /** The number of the last change that the service has taken from this device. */
  last: number;
  /** Unconfirmed: refused entries that were sent again since, without an answer. Tablets have kept them by this name. */
  unsure: string[];
}

const KEY = 'nalvo.pos.refused-work.v1';
/** What was settled since goes with time. */
const MOST = 500;

/** Why the service has refused an entry; nothing where it hasn't. */
export function refusalReason(entryId: string): string | undefined {
  return readNotes().reasons[entryId];
}

/** Whether that was ever the reason, whatever the change was called then. */
export function wasRefusedFor(reason: string, entryId: string): boolean {
  return Object.entries(readNotes().reasons).some(([id, noted]) => noted === reason && isSameChange(id, entryId));
}

export function noteRefusalReason(entryId: string, reason: string): void {
  const { reasons, last, unsure } = readNotes();
  const newest = Object.entries({ ...reasons, [entryId]: reason }).slice(-MOST);
  keep({ reasons: Object.fromEntries(newest), last, unsure: unsure.filter(id => id !== entryId) });
}

/** No answer came to an entry: one that was refused before may have been taken this time. */
export function noteUnconfirmed(entryId: string): void {
  const notes = readNotes();
  if (entryId in notes.reasons && !isUnconfirmed(entryId))
    keep({ ...notes, unsure: [...notes.unsure, entryId].slice(-MOST) });
}

export function isUnconfirmed(entryId: string): boolean {
  return readNotes().unsure.includes(entryId);
}

export function noteTaken({ sequence }: { sequence: number }): void {
  const notes = readNotes();
  if (sequence > notes.last) keep({ ...notes, last: sequence });
}

/** Whether the service has taken a later change of this device, after which it may take this one no more. */
export function isPassed({ sequence }: { sequence: number }): boolean {
  return sequence < readNotes().last;
}

function readNotes(): Notes {
  try {
    return { reasons: {}, last: 0, unsure: [], ...JSON.parse(localStorage.getItem(KEY) ?? '{}') };
  } catch {
    return { reasons: {}, last: 0, unsure: [] };
  }
}

function keep(notes: Notes): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(notes));
  } catch {
    // Without storage, what was refused is sent again, and says so then.
  }
}
