/*
 * Binds one choice of person for temporary passwords and support sign-ins together.
 */
import { bindPersonChoice } from './admin/person-choice';
import { supportSignIns } from './admin/support-sign-ins';
import { temporaryPasswords } from './admin/temporary-passwords';

bindPersonChoice([temporaryPasswords, supportSignIns]);
