import { toast } from '../../shell/dialogs/notices';

/** Nobody waits for what a control has started; its failure is told all the same. */
export function tellFailure(work: Promise<unknown>): void {
  work.catch((failure: Error) => toast(failure.message, 'error'));
}
