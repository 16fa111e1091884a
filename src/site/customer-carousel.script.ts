/*
 * Starts the carousel of customer photos when the script loads.
 */
import { startCustomerCarousel } from './customer-carousel';

startCustomerCarousel();
