/*
 * Runs the storm with one register, opened by openLocalRegister.
 */
import { describe } from 'node:test';
import { openLocalRegister } from './register';
import { storm } from './storm';

describe('a storm over a register that works from its own database', () => storm([openLocalRegister], 100));
