import { noteOwner } from '../../shell/late-replies';
import { state } from '../../shell/state';

/** Tells whether the person still looks at the report that is being opened. */
export function noteReport(): () => boolean {
  const { hash } = location;
  const sameOwner = noteOwner();
  return () => state.route === 'reports' && sameOwner() && location.hash === hash;
}
