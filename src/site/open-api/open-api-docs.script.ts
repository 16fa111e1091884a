/*
 * Starts the open API's page on loading, which leaves open-api-docs importable without side
 * effects.
 */
import { start } from './open-api-docs';

start();
