/*
 * Loading this module starts the hall screen; importing public-library-screen alone doesn't.
 */
import { startPublicScreen } from './public-library-screen';

startPublicScreen();
