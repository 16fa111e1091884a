import { toast } from '../../shell/dialogs/notices';
import { renderPOS } from '../views/render-pos';

/** Leads to a view of the register; one that is open already is drawn again. */
export function openRegisterView(view: string): void {
  const address = `#pos/${view}`;
  if (location.hash === address) repaintRegister();
  else location.hash = address;
}

/** Draws the register again, by default without a forced load. */
export function repaintRegister(draw: () => Promise<unknown> = renderPOS): void {
  draw().catch((failure: Error) => toast(failure.message, 'error'));
}
