/*
 * Runs the outage tests with registers that openLocalRegister opens.
 */
import { describe } from 'node:test';
import { outage } from './outage';
import { openLocalRegister } from './register';

describe('an outage, on a tablet with a register database', () => outage(openLocalRegister));
