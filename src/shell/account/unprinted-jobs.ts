import { toast } from '../dialogs/notices';
import { tr } from '../texts/language';

/** As long as some drinks take at a slow printer; one that hangs takes longer, and somebody has to see to it. */
const PATIENCE_MS = 15_000;
const LOOK_AGAIN_MS = 200;

/** What this person has sent to the printers here, and is not printed yet. */
export function unprintedJobs(): number {
  const isUnderWay = ({ status }: { status: string }) => status === 'pending' || status === 'printing';
  return globalThis.NalvoPrint?.list().filter(isUnderWay).length ?? 0;
}

/** Nothing prints for somebody who has left: lets the printers finish first, and says what they didn't. */
export async function finishPrinting(): Promise<void> {
  if (!unprintedJobs()) return;
  toast(tr('Waiting for the printers…'), 'notice');
  const begun = performance.now();
  while (unprintedJobs() && performance.now() - begun < PATIENCE_MS)
    await new Promise(done => setTimeout(done, LOOK_AGAIN_MS));
  const left = unprintedJobs();
  const text = 'Not printed: {count}. Whoever sent it finds it in Print tasks at this outlet.';
  if (left) toast(tr(text).replace('{count}', String(left)), 'error');
}
