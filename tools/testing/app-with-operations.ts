import { buildScripts } from '../build/scripts';

const FOLDER = 'build/app-with-operations';

/** Where the main page's script stands whose operations tests can call. */
export const APP_WITH_OPERATIONS = `${FOLDER}/app.js`;

/** Builds it once for all pages that tests open, in the same way as the one that ships. */
export function buildAppWithOperations(): Promise<void> {
  return buildScripts(new Map([['app.js', 'test/app-with-operations.ts']]), FOLDER);
}
