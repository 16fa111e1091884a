/*
 * Starts the customer's screen as soon as this script is loaded.
 */
import { startCustomerDisplay } from './customer-display';

startCustomerDisplay();
