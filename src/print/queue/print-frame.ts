import { dropStaged, type PrintReply, receiptPageAddress, stage } from '../../shared/printing/print-hand-off';
import { newUuid } from '../../shared/uuid';
import type { LiveJob } from './print-job';

const REPLY_LIMIT = 120_000;
const NO_RESPONSE = 'No response from the print window. Check the printer before retrying.';
/** Out of sight, but of a size to draw in. */
const FRAME_STYLE = 'position: fixed; top: 0; left: -10000px; width: 720px; height: 900px; border: 0';

/** Has the receipt page print one job in a hidden frame. Answers what went wrong, or null. */
export async function printInFrame({ record, data, selection }: LiveJob): Promise<string | null> {
  const token = newUuid();
  const frame = document.createElement('iframe');
  frame.title = `Printing ${record.type}`;
  frame.style.cssText = FRAME_STYLE;

  let answer: (error: string | null) => void = () => {};
  const answered = new Promise<string | null>(resolve => {
    answer = resolve;
  });
  const listen = (event: MessageEvent<Partial<PrintReply> | null>) => {
    const fromFrame = event.origin === location.origin && event.source === frame.contentWindow;
    if (fromFrame && event.data?.printToken === token) answer(event.data.error ?? null);
  };
  addEventListener('message', listen);
  const timer = setTimeout(() => answer(NO_RESPONSE), REPLY_LIMIT);
  // What waits behind this job need not wait for a page that can't answer.
  frame.addEventListener('load', () => {
    if (!canPrint(frame)) answer(NO_RESPONSE);
  });

  try {
    if (data && !staged('data', token, data)) return 'Offline print data could not be prepared on this device.';
    if (selection && !staged('selection', token, selection))
      return 'The kitchen changes could not be prepared on this device.';
    frame.src = receiptPageAddress({
      ...record,
      offlineToken: data ? token : undefined,
      selectionToken: selection ? token : undefined,
      autoprint: true,
      printToken: token,
    });
    document.body.append(frame);
    return await answered;
  } finally {
    clearTimeout(timer);
    removeEventListener('message', listen);
    frame.remove();
    dropStaged(token);
  }
}

/** Without a network, a browser shows a page of its own in the frame. */
function canPrint({ contentWindow }: HTMLIFrameElement): boolean {
  try {
    return !!(contentWindow as (Window & typeof globalThis) | null)?.NalvoPrintRenderer;
  } catch {
    return false;
  }
}

function staged(...what: Parameters<typeof stage>): boolean {
  try {
    stage(...what);
    return true;
  } catch {
    return false;
  }
}
