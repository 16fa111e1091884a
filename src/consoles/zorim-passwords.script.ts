import { bindPasswords } from './admin/passwords';

bindPasswords();
