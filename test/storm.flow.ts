/*
 * Runs the storm with one register, for the default 200 sales.
 */
import { describe } from 'node:test';
import { openRegister } from './register';
import { storm } from './storm';

describe('a storm over the register', () => storm([openRegister]));
