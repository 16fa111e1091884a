import type { Subsystem } from '../../subsystem';
import { contexts } from './contexts';
import { passwords } from './passwords';
import { session } from './session';
import { signIn } from './sign-in';
import { signUp } from './sign-up';

/** Who is signed in, as whom, and the help that each person wants. */
export const accounts: Subsystem = {
  open: [signIn, signUp, passwords, contexts],
  families: [session],
  documents: { help: { path: '/api/tutorial', of: 'user', initial: {} } },
};
