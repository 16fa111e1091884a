import { demoPictures } from './families/demo-pictures';
import { health } from './families/health';
import { publicLibrary } from './families/public-library';
import { resources } from './families/resources';
import { session } from './families/session';
import { signIn } from './families/sign-in';
import type { Family } from './service';

// A new family of requests is a file in families/ and its name in one of these lists.

/** Answer everybody, or check by themselves who asks. */
export const openFamilies: Family[] = [health, signIn, demoPictures, publicLibrary];

/** Answer people who are signed in. */
export const signedInFamilies: Family[] = [session, resources];
