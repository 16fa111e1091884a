/*
 * Runs the shared outage tests with a register opened on a tablet.
 */
import { describe } from 'node:test';
import { outage } from './outage';
import { openRegister } from './register';

describe('an outage, on a tablet', () => outage(openRegister));
