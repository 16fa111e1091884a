import { newUuid } from '../../shared/uuid';
import { $ } from '../dom';
import { keeper, keepRows, keptRows } from '../kept-rows';
import { state } from '../state';
import { pressAgainText, saysNothing } from './send-change';

/** Something sent under an id of its own, of which nobody has heard yet. */
interface UnheardRequest {
  id: string;
  /** What it asks, and of what. */
  subject: string;
  text: string;
  sentAt: number;
}

/** How long an unheard one keeps its id once its form is closed. */
export const SAME_FOR_MS = 600_000;
/** The open forms from which requests went out: whoever sends one again means the same, however long the line was cut. */
const forms = new Map<string, Element>();
/** By person and outlet; a page reads what it left behind once. */
const known = new Map<string, UnheardRequest[]>();

/**
 * Sends what the service counts once by its `request_id`. Without an answer it goes out once more, and it keeps its id until one
 * comes: also when its dialog was opened again, or the page loaded anew.
 */
export async function underRequestId<Reply>(
  subject: string,
  text: string,
  send: (id: string) => Promise<Reply>,
): Promise<Reply> {
  const scope = `kuvo.unanswered.v1.${keeper()}`;
  const mark = textMark(text);
  const isSame = (request: UnheardRequest) => request.subject === subject && request.text === mark;
  // What begins and ends on the tablet has never reached the service.
  const mayBeThere = !state.offlineMode.active || readRequests(scope).some(request => request.subject === subject);
  const id = readRequests(scope).find(isSame)?.id ?? newUuid();
  const others = () => readRequests(scope).filter(request => request.id !== id);
  keepRequests(scope, [{ id, subject, text: mark, sentAt: Date.now() }, ...others()]);
  const form = $('#modal-root')?.firstElementChild;
  if (form) forms.set(id, form);
  const reply = await send(id)
    .catch(failure => {
      if (!saysNothing(failure)) throw failure;
      return send(id);
    })
    .catch(failure => {
      if (!isRefusedByCopy(failure)) throw failure;
      if (mayBeThere) throw new Error(pressAgainText());
      keepRequests(scope, others());
      throw failure;
    });
  // With its answer, what was asked of the subject before is out of date.
  keepRequests(
    scope,
    others().filter(request => request.subject !== subject),
  );
  return reply;
}

/** The saved copy may not know yet what the service does, and can't tell whether that has done it. */
function isRefusedByCopy({ status, code }: { status?: number; code?: string }): boolean {
  return state.offlineMode.active && !status && !!code;
}

function readRequests(scope: string): UnheardRequest[] {
  if (!known.has(scope)) known.set(scope, keptRows(scope));
  const isRecent = ({ sentAt }: UnheardRequest) => Math.abs(Date.now() - sentAt) < SAME_FOR_MS;
  return known.get(scope)!.filter(request => isRecent(request) || !!forms.get(request.id)?.isConnected);
}

function keepRequests(scope: string, requests: UnheardRequest[]): void {
  for (const id of forms.keys()) if (!requests.some(request => request.id === id)) forms.delete(id);
  known.set(scope, requests);
  keepRows(scope, requests);
}

/** Tells texts apart without keeping them: they name customers. */
function textMark(text: string): string {
  let [one, other] = [0xdeadbeef, 0x41c6ce57];
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place);
    one = Math.imul(one ^ code, 2654435761);
    other = Math.imul(other ^ code, 1597334677);
  }
  return `${text.length}.${(one >>> 0).toString(36)}${(other >>> 0).toString(36)}`;
}
