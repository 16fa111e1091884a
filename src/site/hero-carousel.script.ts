/*
 * Starts the hero carousel as soon as the script runs.
 */
import { startHeroCarousel } from './hero-carousel';

startHeroCarousel();
