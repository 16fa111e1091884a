import { packageAddress } from '../page/package-address';

let load: Promise<typeof globalThis.KuvoStreetMap> | undefined;

/** The street map; undefined when it can't be had now, for fields that do without it. */
export function loadMap(): Promise<typeof globalThis.KuvoStreetMap> {
  load ??= new Promise(done => {
    if (globalThis.KuvoStreetMap) return done(globalThis.KuvoStreetMap);
    const script = document.createElement('script');
    script.src = packageAddress('street-map.js');
    script.onload = () => done(globalThis.KuvoStreetMap);
    script.onerror = () => {
      script.remove();
      load = undefined;
      done(undefined);
    };
    document.head.append(script);
  });
  return load;
}
