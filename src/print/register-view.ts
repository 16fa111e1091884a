import { noteOwner } from '../shell/late-replies';
import { state } from '../shell/state';

/** Notes the register's view, outlet and user; the answer tells whether they still hold. */
export function noteRegisterView(): () => boolean {
  const sameOwner = noteOwner();
  const { route, posView } = state;
  return () => sameOwner() && state.route === route && state.posView === posView;
}
