import { packageAddress } from '../../shared/page/package-address';
import { tr } from '../../shell/texts/language';

/** A script that only some screens need, and the page-global object that it publishes. */
export interface ModuleScript {
  name: string;
  /** Under which it ships, like its style sheet. */
  file: string;
  css?: string;
  /** The operations that make the object complete. */
  methods: readonly string[];
}

const LIMIT = 8000;

const loads = new Map<string, Promise<void>>();

/** Makes sure that a module is on the page. */
export function loadResourceEditorModule(module: ModuleScript): Promise<void> {
  if (isReady(module)) return Promise.resolve();
  const running = loads.get(module.name);
  if (running) return running;
  const load = addScript(module).finally(() => loads.delete(module.name));
  loads.set(module.name, load);
  return load;
}

function isReady({ name, methods }: ModuleScript): boolean {
  const published = (globalThis as unknown as Record<string, Record<string, unknown> | undefined>)[name];
  return methods.every(method => typeof published?.[method] === 'function');
}

function addScript(module: ModuleScript): Promise<void> {
  if (module.css) addStyle(module.css);
  const script = document.createElement('script');
  script.src = packageAddress(module.file);
  return new Promise((resolve, reject) => {
    const settle = () => {
      clearTimeout(timer);
      script.onload = script.onerror = null;
      if (isReady(module)) return resolve();
      script.remove();
      reject(new Error(tr('The item editor could not load. Check your connection and try again.')));
    };
    const timer = setTimeout(settle, LIMIT);
    script.onload = script.onerror = settle;
    void renew(script.src).finally(() => document.head.append(script));
  });
}

/** While a release comes or is taken back, a browser may keep another one's script under this version: it has to ask. */
async function renew(address: string): Promise<void> {
  try {
    await (await fetch(address, { cache: 'no-cache' })).blob();
  } catch {
    // The script itself tells what is wrong.
  }
}

function addStyle(file: string): void {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"]')];
  if (links.some(({ href }) => new URL(href, location.href).pathname === `/${file}`)) return;
  const link = document.createElement('link');
  Object.assign(link, { rel: 'stylesheet', href: packageAddress(file) });
  document.head.append(link);
}
