import { toBase64 } from '../../shared/base64';
import { withinTime } from '../../shared/requests/time-limit';

/** A receipt without its logo is better than none. */
const GIVE_UP_AFTER_MS = 5000;
const IMAGE_TYPES = ['png', 'jpeg', 'webp', 'gif', 'avif', 'svg+xml'].map(type => `image/${type}`);

const loads = new Map<string, Promise<string>>();

/** A picture as part of the document itself, as drawings load nothing from elsewhere. Empty when it can't be had. */
export function assetDataUrl(url: string | null | undefined): Promise<string> {
  if (!url) return Promise.resolve('');
  if (url.startsWith('data:')) return Promise.resolve(plainHeader(url));
  const load = loads.get(url) ?? loadPicture(url).catch(() => '');
  loads.set(url, load);
  return load;
}

function loadPicture(url: string): Promise<string> {
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch(url, { credentials: 'same-origin', signal });
    const type = imageType(reply.headers.get('Content-Type') ?? '');
    if (!reply.ok || !type) return '';
    return `data:${type};base64,${toBase64(new Uint8Array(await reply.arrayBuffer()))}`;
  });
}

/** Drawings don't load when the type carries more than its name. */
function plainHeader(url: string): string {
  const [, header = '', data = ''] = /^data:([^,]*;base64),(.*)$/is.exec(url) ?? [];
  const type = imageType(header);
  return type ? `data:${type};base64,${data}` : url;
}

function imageType(name: string): string | undefined {
  const type = name.split(/[;,]/)[0]!.trim().toLowerCase();
  return IMAGE_TYPES.find(known => known === type);
}
