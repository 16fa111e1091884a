import type { Answer } from './answer';

interface NativeChannel {
  postMessage(text: string): void;
  onmessage: ((message: { data: string }) => void) | null;
}

interface BridgeRequest {
  id: string;
  action: string;
  payload: Record<string, unknown>;
}

let channel: NativeChannel | undefined;

/** Puts the channel into the page; each request gets one reply with its id. */
export function connectMessages(answer: (action: string, payload: Record<string, unknown>) => Promise<Answer>): void {
  channel = {
    onmessage: null,
    async postMessage(text) {
      const { id, action, payload } = JSON.parse(text) as BridgeRequest;
      deliver({ id, ...(await answer(action, payload)) });
    },
  };
  Object.defineProperty(globalThis, '__POSNativeBridge', { value: channel });
}

/** Tells the page of something that happened on the device. */
export function sendEvent(event: string, payload: object): void {
  deliver({ event, payload });
}

function deliver(message: object): void {
  channel?.onmessage?.({ data: JSON.stringify({ v: 1, ...message }) });
}
