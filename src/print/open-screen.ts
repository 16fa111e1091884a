import { $ } from '../shell/dom';
import { noteOwner } from '../shell/late-replies';
import { state } from '../shell/state';

/** Notes the view, its dialog, the outlet and the user; the answer tells whether they still are the same. */
export function noteOpenScreen(): () => boolean {
  const sameOwner = noteOwner();
  const { route, posView } = state;
  const dialog = $('.modal-backdrop');
  return () => sameOwner() && state.route === route && state.posView === posView && $('.modal-backdrop') === dialog;
}
