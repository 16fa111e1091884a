/*
 * Supplies the missing browser features as soon as it is loaded.
 */
import { supplyMissingFeatures } from './web-view-compat';

supplyMissingFeatures();
