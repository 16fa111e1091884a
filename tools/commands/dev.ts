/*
 * Starts the sandbox once, then rebuilds on changes below src: a burst of events becomes one
 * build, and builds queue up rather than overlap.
 */
import { watch } from 'node:fs';
import { buildPackage } from '../build/build-package';
import start from './start';

/** `npm start`, and the package is built again whenever a source changes. */
export default async function dev(words: string[]): Promise<void> {
  await start(words);
  let waiting: NodeJS.Timeout | undefined;
  let building = Promise.resolve();
  watch('src', { recursive: true }, () => {
    clearTimeout(waiting);
    waiting = setTimeout(() => {
      // Later builds still run after a failed one because rebuild catches its error.
      building = building.then(rebuild);
    }, 100);
  });
}

async function rebuild(): Promise<void> {
  try {
    const { version } = await buildPackage();
    console.log(`${new Date().toLocaleTimeString()}  built ${version}`);
  } catch (error) {
    console.error((error as Error).message);
  }
}
