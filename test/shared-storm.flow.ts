/*
 * Runs `storm` with 100 over two registers opened by `openLocalRegister`.
 */
import { describe } from 'node:test';
import { openLocalRegister } from './register';
import { storm } from './storm';

describe('a storm over two registers that share their bills', () => storm([openLocalRegister, openLocalRegister], 100));
