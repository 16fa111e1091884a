/*
 * Starts the mascot as soon as the script runs.
 */
import { startMascot } from './kuvo-landing-mascot';

startMascot();
