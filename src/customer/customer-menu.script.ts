/*
 * Starts the menu page as soon as the script is loaded.
 */
import { startMenuPage } from './frame/menu-page';

startMenuPage();
