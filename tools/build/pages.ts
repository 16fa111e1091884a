import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SUPPORT_ADDRESS } from '../../src/shared/support-address';

const ANDROID_MARK = ' data-pos-bridge-host="android"';

/** The main page ships with the mark for the device and without it for browsers; other pages ship once. */
export function pageForms(name: string, source: string): Map<string, string> {
  if (name !== 'index.html') return new Map([[name, source]]);
  if (!source.includes(ANDROID_MARK)) throw new Error('index.html has lost its data-pos-bridge-host mark.');
  return new Map([
    ['index.html', source],
    ['app.html', source.replace(ANDROID_MARK, '')],
  ]);
}

/** What old browsers lack is there before any script asks for it; only what loads ahead by itself does without. */
export function requireCompatibility(page: string, source: string): void {
  const [first] = [...source.matchAll(/<script\b(?![^>]* async)[^>]*src="([^"]+)"/g)].map(match => match[1]!);
  if (first && first !== '/web-view-compat.js')
    throw new Error(`${page} must load /web-view-compat.js before ${first}.`);
}

/** Names of the style sheets that a page links. */
export function linkedStyles(source: string): string[] {
  return [...source.matchAll(/<link[^>]+href="\/([\w-]+\.css)"/g)].map(match => match[1]!);
}

/**
 * Adds the version query to the package's own addresses; a name without a file stops the build. Style sheets name
 * fonts without one, and a font that a page loads ahead must be the same.
 */
export function versionAddresses(page: string, source: string, folder: string): string {
  const asset = /(<(?:script|link|img)\b[^>]*?\b(?:src|href)=")\/(?!fonts\/)([^"?#]+\.\w+)(")/g;
  return source.replace(asset, (_all, before: string, path: string, after: string) => {
    const file = join(folder, path);
    if (!existsSync(file)) throw new Error(`${page} names /${path}, but no file ships under that name.`);
    return `${before}/${path}?v=${contentTag(file)}${after}`;
  });
}

/** Says something to the page's scripts. It comes last: a service finds the home page's language by `<html lang="en"`. */
export function markPage(source: string, name: string, value: string): string {
  return source.replace(/<html[^>]*/, `$& data-${name}="${value}"`);
}

export function contentTag(...files: string[]): string {
  const hash = createHash('sha256');
  for (const file of files) hash.update(readFileSync(file));
  return hash.digest('hex').slice(0, 10);
}

/** Outside map tiles are the only pictures from another origin; their origin is a setting. */
export function allowMapTiles(source: string, origin: string | undefined): string {
  if (!origin) return source;
  if (!/^https:\/\/[\w.*-]+(:\d+)?$/.test(origin))
    throw new Error('KUVO_MAP_TILE_ORIGIN must be an https origin such as https://tiles.example.com.');
  return markPage(source.replace(/img-src ([^;"]+)/, `img-src $1 ${origin}`), 'map-tiles', origin);
}

/** The register shares its reads with the Android app only on pages of this origin. */
export function nameServiceOrigin(source: string, origin: string | undefined): string {
  if (!origin) return source;
  if (!/^https?:\/\/[\w.-]+(:\d+)?$/.test(origin))
    throw new Error('KUVO_SERVICE_ORIGIN must be an origin such as https://pos.example.com.');
  return source.replace(/ data-service-origin="[^"]*"/, ` data-service-origin="${origin}"`);
}

/** What the public pages say of whoever runs the service, and the setting that says otherwise. */
const SITE_SETTINGS = [
  { setting: 'KUVO_SUPPORT_ADDRESS', written: SUPPORT_ADDRESS, form: /^[\w.+-]+@[\w.-]+$/ },
  { setting: 'KUVO_DEMO_BUSINESS', written: '/landing-page/kopi-nusantara', form: /^\/landing-page\/[\w-]+$/ },
];

/** In a page or a script that ships. */
export function nameSiteOwner(source: string, settings: Record<string, string | undefined>): string {
  return SITE_SETTINGS.reduce((text, { setting, written, form }) => {
    const value = settings[setting];
    if (!value) return text;
    if (!form.test(value)) throw new Error(`${setting} must look like ${written}.`);
    return text.replaceAll(written, value);
  }, source);
}
