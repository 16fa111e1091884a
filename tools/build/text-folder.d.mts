/*
 * Types the esbuild plugin of the module beside it for TypeScript callers.
 */
import type { Plugin } from 'esbuild';

export const textFolder: Plugin;
