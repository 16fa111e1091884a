import { every } from '../../../shared/page/every';
import { CLICK_ACTIONS, marksOf } from './click-actions';
import { tellFailure } from './operation-parts';
import { isConnected } from './operations-context';
import { refreshInbox } from './register-inbox';
import { refreshRunningFigures } from './running-figures';
import { ADDITIONS_TO_ALL, type PaintedView, VIEW_ADDITIONS } from './view-additions';

const REFRESH_MS = 15_000;

/** Adds the operations to a register view that has just been painted. */
export function mount(painted: PaintedView): void {
  if (!isConnected()) return;
  VIEW_ADDITIONS[painted.view]?.(painted);
  for (const add of ADDITIONS_TO_ALL) add(painted);
}

/** Lets the controls of the operations act, and keeps running figures fresh, as long as the page lives. */
export function followPage(): void {
  document.addEventListener('click', ({ target }) => {
    const control = (target as Element).closest<HTMLElement>('[data-pos-operation]');
    const action = control && isConnected() && CLICK_ACTIONS[control.dataset['posOperation']!];
    // Others may still have to do with the same press.
    if (action) setTimeout(() => void perform(() => action(marksOf(control))), 0);
  });
  every(REFRESH_MS, null, () => {
    if (!isConnected()) return;
    if (!document.hidden) refreshRunningFigures();
    refreshInbox();
  });
}

async function perform(action: () => unknown): Promise<void> {
  try {
    await action();
  } catch (failure) {
    tellFailure(failure);
  }
}
