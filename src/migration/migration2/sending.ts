import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { TransferJob } from '../../shared/requests/service/migration/direct';
import { api } from './request';
import { productionOrigin } from './screen';
import { element, message, state, tell } from './view-state';

const BARE_ID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const WHOLE_CODE = /^MIG2\.[0-9a-f-]{36}\.[\w-]{43}$/;
const THIS_PC = ['localhost', '127.0.0.1', '[::1]'];
const SEND = 'Start sending chunks';

export function updateSendControls(): void {
  const chosen = element<HTMLSelectElement>('source').value;
  const isReady = state.capture?.ready(chosen) ?? true;
  const button = element<HTMLButtonElement>('send');
  button.disabled = state.sending || !state.configured || !isReady;
  button.textContent = state.sending ? 'Queueing transfer…' : SEND;
}

/** Fails with what is missing of the code. */
export function checkPairingCode(code: string): void {
  if (BARE_ID.test(code))
    throw new Error(
      'This is a pairing ID. On production, click Refresh code and copy the full pairing code beginning with MIG2.',
    );
  if (!WHOLE_CODE.test(code))
    throw new Error(
      'Paste the full pairing code beginning with MIG2. On production, use Create receiver pairing code or Refresh code, then copy the complete code.',
    );
}

/** Only an origin, and only a safe one: what is sent there is a merchant's whole business. */
export function receiverOrigin(typed: string): string {
  let url: URL;
  try {
    url = new URL(typed);
  } catch {
    throw new Error(`Enter the receiver’s HTTPS origin, for example ${productionOrigin()}.`);
  }
  const isSafe = url.protocol === 'https:' || (url.protocol === 'http:' && THIS_PC.includes(url.hostname));
  // An empty query or fragment leaves only its sign behind.
  const isBare = url.pathname === '/' && !url.username && !url.password && !/[?#]/.test(typed);
  if (!isSafe || !isBare) throw new Error('Use the receiver’s HTTPS origin, without a path, query or credentials.');
  return url.origin;
}

function sendFeedback(text: string, isBad = false): void {
  message(text, isBad);
  tell('send-message', text, isBad ? 'mig2-error' : 'mig2-ok');
  if (isBad) element('send-message').scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

/** What was sent without an answer, and which transfers there were before. */
let unheard: (Pick<TransferJob, 'source_run_id' | 'receiver'> & { known: Set<string>; failure: unknown }) | undefined;

async function queueTransfer(reload: () => Promise<void>): Promise<void> {
  const code = element<HTMLInputElement>('code');
  const [source_run_id, pairing_code] = [element<HTMLSelectElement>('source').value, code.value.trim()];
  if (!source_run_id) throw new Error('Choose a captured company / outlet first.');
  if (state.capture && !state.capture.ready(source_run_id))
    throw new Error('Wait until Preserve source data reaches 100% before sending.');
  checkPairingCode(pairing_code);
  const receiver_url = receiverOrigin(element<HTMLInputElement>('url').value.trim());
  state.sending = true;
  updateSendControls();
  sendFeedback('Queueing the transfer on this PC…');
  const isSame = unheard?.source_run_id === source_run_id && unheard.receiver === receiver_url;
  // Whoever sees it complete, and presses again, wants another one.
  const isKnown = ({ id, status }: TransferJob) => !isSame || unheard!.known.has(id) || status.startsWith('completed');
  const known = new Set(state.jobs.filter(isKnown).map(({ id }) => id));
  /** Another press would bring the merchant over twice. */
  const hasBegun = async (failure: unknown) => {
    await reload();
    if (state.lastStatusError) throw failure;
    return state.jobs.some(
      job =>
        !known.has(job.id) &&
        job.source_run_id === source_run_id &&
        job.receiver === receiver_url &&
        job.status !== 'failed',
    );
  };
  if (!isSame || !(await hasBegun(unheard!.failure)))
    try {
      await api('/jobs', {
        method: 'POST',
        body: { source_run_id, receiver_url, pairing_code } satisfies SentTo<'POST /api/zorim/migration2/jobs'>,
      });
    } catch (failure) {
      if (isRefusal(failure)) throw failure;
      unheard = { source_run_id, receiver: receiver_url, known, failure };
      if (!(await hasBegun(failure))) throw failure;
    }
  unheard = undefined;
  code.value = '';
  await reload();
  sendFeedback(
    'Transfer queued. Progress and detailed activity appear below. Keep the local server running until it finishes.',
  );
  element('jobs').scrollIntoView({ behavior: 'smooth', block: 'start' });
}

export function bindSending(reload: () => Promise<void>): void {
  element('giver').addEventListener('submit', async event => {
    event.preventDefault();
    if (state.sending) return;
    try {
      await queueTransfer(reload);
    } catch (error) {
      sendFeedback((error as Error).message, true);
    } finally {
      state.sending = false;
      updateSendControls();
    }
  });
  element('prepare').addEventListener('click', () =>
    element('source-preparation').scrollIntoView({ behavior: 'smooth', block: 'start' }),
  );
}
