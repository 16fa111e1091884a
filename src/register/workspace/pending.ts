import type { Markup } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { registerPlaceholder } from '../../shell/navigation/register-placeholder';

// Views that are markup from the register's data; the dispatcher puts them into the frame.
export const reservationPage = (_data: PosData): Markup => registerPlaceholder();
