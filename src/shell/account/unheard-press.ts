import { isRefusal } from '../../shared/requests/refusal';
import { tr } from '../texts/language';

/** What was sent and got no answer. */
const unheard = new Set<string>();

/** A press that is refused after one like it got no answer also says, by `hint`, that the first may have worked. */
export async function hintAfterUnheard<Reply>(request: Promise<Reply>, sent: string, hint: string): Promise<Reply> {
  try {
    return await request;
  } catch (failure) {
    if (!isRefusal(failure)) unheard.add(sent);
    else if (unheard.has(sent)) throw new Error(`${tr((failure as Error).message)} ${tr(hint)}`);
    throw failure;
  }
}
