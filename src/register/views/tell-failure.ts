import { toast } from '../../shell/dialogs/notices';

/** Nobody waits for what a control has started; its failure is told all the same, but not that something newer took its place. */
export function tellFailure(work: Promise<unknown>): void {
  work.catch(({ name, message }: Error) => {
    if (name !== 'AbortError') toast(message, 'error');
  });
}
