import { bindPasswords } from './admin/zorim-passwords';

bindPasswords();
