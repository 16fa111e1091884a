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
  // Tablets have kept both lists of unheard entries by these names.
  /** Refused ones that were sent again since, without an answer. */
  unsure: string[];
  /** Those that may have reached the service, without an answer. */
  unanswered: string[];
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
  const notes = readNotes();
  const newest = Object.entries({ ...notes.reasons, [entryId]: reason }).slice(-MOST);
  keep({ ...notes, reasons: Object.fromEntries(newest), unsure: notes.unsure.filter(id => id !== entryId) });
}

/** No answer came to an entry: one that was refused before may have been taken this time. */
export function noteUnheardRetry(entryId: string): void {
  const notes = readNotes();
  if (entryId in notes.reasons && !isRetryUnheard(entryId))
    keep({ ...notes, unsure: [...notes.unsure, entryId].slice(-MOST) });
}

export function isRetryUnheard(entryId: string): boolean {
  return readNotes().unsure.includes(entryId);
}

/** No answer came to an entry, which may have been done. */
export function noteUnheard(entryId: string): void {
  const notes = readNotes();
  if (!isUnheard(entryId)) keep({ ...notes, unanswered: [...notes.unanswered, entryId].slice(-MOST) });
}

/** Whatever the entry was called then. */
export function isUnheard(entryId: string): boolean {
  return readNotes().unanswered.some(id => isSameChange(id, entryId));
}

/** Somebody could tell that it wasn't done. */
export function noteUndone(entryId: string): void {
  if (!isUnheard(entryId)) return;
  const notes = readNotes();
  keep({ ...notes, unanswered: notes.unanswered.filter(id => !isSameChange(id, entryId)) });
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
  const none: Notes = { reasons: {}, last: 0, unsure: [], unanswered: [] };
  try {
    return { ...none, ...JSON.parse(localStorage.getItem(KEY) ?? '{}') };
  } catch {
    return none;
  }
}

function keep(notes: Notes): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(notes));
  } catch {
    // Without storage, what was refused is sent again, and says so then.
  }
}
