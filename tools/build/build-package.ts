import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { type Zippable, zipSync } from 'fflate';
import {
  allowMapTiles,
  contentTag,
  linkedStyles,
  markPage,
  nameServiceOrigin,
  nameSiteOwner,
  pageForms,
  requireCompatibility,
  versionAddresses,
} from './pages';
import { buildScripts } from './scripts';
import { signingKey } from './signing';
import { byShippedName, filesBelow } from './source-files';
import { buildStyles } from './styles';
import { type UiManifest, uiManifest } from './ui-manifest';

export const PACKAGE_ROOT = 'ui-bootstrap';
export const UI_FOLDER = join(PACKAGE_ROOT, 'ui');
export const ARCHIVE = 'build/ui-package.zip';

/** Folders whose files ship below the flat folder, under the same name. */
const SHIPPED_FOLDERS = ['fonts', 'assets', 'marketing-assets'];

/** By the names of their packages. */
const FONTS = ['plus-jakarta-sans', 'roboto'];

/** Linked by pages that the service itself writes, or once a screen opens. */
const STYLES_ON_DEMAND = [
  'console.css',
  'database-viewer.css',
  'credit-sales-reference.css',
  'signup.css',
  'support-pages.css',
];

/** Builds the whole package: pages, styles, scripts, data, archive and signed manifest. */
export async function buildPackage(): Promise<UiManifest> {
  const sources = filesBelow('src');
  const pages = byShippedName(endingWith(sources, '.html'), name => name);
  const scripts = byShippedName(endingWith(sources, '.script.ts'), name => name.replace('.script.ts', '.js'));
  const styles = byShippedName(endingWith(sources, '.css'), name => name);
  const data = byShippedName(endingWith(sources, '.data.json'), name => name.replace('.data.json', '.json'));

  rmSync(UI_FOLDER, { recursive: true, force: true });
  mkdirSync(UI_FOLDER, { recursive: true });
  const pageSources = new Map([...pages].map(([name, file]) => [name, readFileSync(file, 'utf8')]));
  await Promise.all([buildScripts(scripts, UI_FOLDER), buildStyles(pickLinked(styles, pageSources), UI_FOLDER)]);
  for (const name of scripts.keys()) {
    const script = readFileSync(join(UI_FOLDER, name), 'utf8');
    const named = nameSiteOwner(script, process.env);
    if (named !== script) writeFileSync(join(UI_FOLDER, name), named);
  }
  for (const [name, file] of data) cpSync(file, join(UI_FOLDER, name));
  copyShippedFolders(sources);
  // What a page loads later stands in none: the page says by which version to ask for it.
  const version = contentTag(...filesBelow(UI_FOLDER).filter(file => /\.(js|css)$/.test(file)));
  for (const [name, source] of pageSources) {
    requireCompatibility(name, source);
    for (const [form, text] of pageForms(name, source)) {
      const page = nameServiceOrigin(
        allowMapTiles(nameSiteOwner(text, process.env), process.env.KUVO_MAP_TILE_ORIGIN),
        process.env.KUVO_SERVICE_ORIGIN,
      );
      writeFileSync(join(UI_FOLDER, form), markPage(versionAddresses(form, page, UI_FOLDER), 'version', version));
    }
  }
  return packUp();
}

function endingWith(files: string[], ending: string): string[] {
  return files.filter(file => file.endsWith(ending));
}

/** Style sheets that are only imported by others don't ship by themselves. */
function pickLinked(styles: Map<string, string>, pages: Map<string, string>): Map<string, string> {
  const linked = new Set([...STYLES_ON_DEMAND, ...[...pages.values()].flatMap(linkedStyles)]);
  return new Map([...styles].filter(([name]) => linked.has(name)));
}

function copyShippedFolders(sources: string[]): void {
  for (const file of sources) {
    const parts = file.split('/');
    const folder = parts.findIndex(part => SHIPPED_FOLDERS.includes(part));
    if (folder < 0) continue;
    const target = join(UI_FOLDER, ...parts.slice(folder));
    mkdirSync(dirname(target), { recursive: true });
    cpSync(file, target);
  }
  for (const font of FONTS) {
    const files = `node_modules/@fontsource-variable/${font}/files`;
    for (const file of filesBelow(files).filter(name => /(latin|latin-ext)-wght-normal\.woff2$/.test(name)))
      cpSync(file, join(UI_FOLDER, 'fonts', relative(files, file)));
  }
}

function packUp(): UiManifest {
  const files = filesBelow(UI_FOLDER);
  const entries: Zippable = {};
  // A fixed time keeps the archive's bytes, and so the version, the same for the same sources.
  for (const file of files) entries[relative(UI_FOLDER, file)] = [readFileSync(file), { mtime: '2020-01-01T00:00:00' }];
  const archive = zipSync(entries, { level: 6 });
  mkdirSync(dirname(ARCHIVE), { recursive: true });
  writeFileSync(ARCHIVE, archive);
  const manifest = uiManifest(archive, files.length, signingKey(process.env.KUVO_SIGNING_KEY), new Date());
  writeFileSync(join(PACKAGE_ROOT, 'manifest.json'), `${JSON.stringify(manifest, null, 2)}\n`);
  return manifest;
}
