/*
 * Finds a Chromium program for the tests and gives back its path. A setting comes first, then a
 * search through PATH, then an install with apt-get followed by the same search. When these come
 * to nothing, an error says what to do.
 */
import { execFileSync } from 'node:child_process';
import { accessSync, constants, existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The shell without windows starts in half the time. */
const NAMES = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];

/** The browser of the setting, else of PATH; on Debian as root the package is installed. */
export function findChromium(): string {
  const setting = process.env.KUVO_CHROMIUM;
  if (setting) {
    // A wrong setting ends the search: falling back would run another browser than the one asked
    // for.
    if (!executable(setting)) throw new Error(`KUVO_CHROMIUM names ${setting}, which can't be run.`);
    return setting;
  }
  return onPath() ?? installed() ?? explain();
}

function onPath(): string | undefined {
  // Folders go before names: a chromium in the first folder wins over a chromium-headless-shell in
  // the second.
  return (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(folder => NAMES.map(name => join(folder, name)))
    .find(executable);
}

function executable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function installed(): string | undefined {
  // Windows has no getuid, hence the optional call.
  if (!existsSync('/etc/debian_version') || process.getuid?.() !== 0) return undefined;
  console.log('Installing the browser that the tests need…');
  try {
    const settings = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const;
    execFileSync('apt-get', ['update'], settings);
    // The shell alone brings no fonts.
    execFileSync('apt-get', ['install', '-y', 'chromium-headless-shell', 'fonts-liberation'], settings);
  } catch {
    return undefined;
  }
  return onPath();
}

function explain(): never {
  throw new Error('The tests need Chromium. Install it, or name its program in the setting KUVO_CHROMIUM.');
}
