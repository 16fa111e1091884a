import { offline } from '../../subsystems';
import { orSignIn } from '../account/session-renewal';
import { toast } from '../dialogs/notices';
import { BACKOFFICE_CLICKS } from './backoffice-clicks';
import type { ClickAction } from './click-action';
import { REGISTER_CLICKS } from './register-clicks';

const ACTIONS: ClickAction[] = [...REGISTER_CLICKS, ...BACKOFFICE_CLICKS];

/** Does what the pressed button or link asks for: its actions, one after the other, in the order of the tables. */
export function dispatchClick(event: Event): Promise<void> {
  return orSignIn(() => performAll(event as UIEvent));
}

async function performAll({ target, detail }: Pick<UIEvent, 'target' | 'detail'>): Promise<void> {
  const pressed = target as Element;
  if (!pressed.closest('.cashier-offline-status')) offline.closeOfflineStatusPopover();
  const control = pressed.closest<HTMLButtonElement>('button, a');
  // Only a finger or a mouse counts its presses; both keep away by themselves from what is out of reach.
  if (!control || control.disabled || (!detail && isOutOfReach(control))) return;
  // An action may change the marks of the control; what was pressed is what it said then.
  for (const action of ACTIONS.filter(({ selector }) => control.matches(selector))) {
    const running = perform(action, control);
    const result = action.rule === 'background' ? undefined : await running;
    if (action.rule === 'last' || (action.rule === 'last if refused' && result === false)) return;
  }
}

/** Where the style keeps the pointer away, as from "Order" while a product is open, a key presses nothing either. */
function isOutOfReach(control: Element): boolean {
  return getComputedStyle(control).pointerEvents === 'none';
}

/** Whatever fails is said; a press that does nothing would leave people wondering. */
async function perform({ run }: ClickAction, control: HTMLButtonElement): Promise<unknown> {
  try {
    return await run(control);
  } catch (failure) {
    const { name, message } = failure as Error;
    if (name !== 'AbortError') toast(message, 'error');
    return undefined;
  }
}
