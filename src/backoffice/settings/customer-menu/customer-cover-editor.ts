import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { CustomerMenuProfile, OnlineOutletRecord, OutletPhoto } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { Services } from '../../../shared/screen/services';

type Cover = Pick<CustomerMenuProfile, 'cover_photo_id' | 'cover_image_url'>;

export interface CoverPage extends Pick<Services, 'api' | 'toast'> {
  host: HTMLElement;
  storeId: number;
  profile: Partial<Cover>;
  editable: boolean;
  onChange: () => void;
  tr?: (text: string) => string;
}

export interface CoverEditor {
  profile(): Required<Cover>;
  /** Uploads a new picture before the profile names it. */
  prepareSave(): Promise<void>;
  saved(): void;
  dispose(): void;
}

const LARGEST = 5 * 1024 * 1024;
const TYPES = ['image/jpeg', 'image/png', 'image/webp'];
const NOTES = {
  chosen: 'Changes are previewed now. Save customer menu to publish them.',
  added: 'New image is previewed only. Save customer menu to upload and publish it.',
  saved: 'Cover background saved.',
  unread: 'Unable to load outlet pictures. Reload this page to try again.',
};

/** The picture behind the outlet's logo on its menu: none, one of the outlet's, or a new one. */
export function mount(page: CoverPage): CoverEditor {
  const { host, storeId, api, toast, editable, onChange, tr = text => text } = page;
  const address = `/api/online-outlets/${storeId}`;
  let photos: OutletPhoto[] = [];
  let selected: Required<Cover> = {
    cover_photo_id: page.profile.cover_photo_id ?? null,
    cover_image_url: page.profile.cover_image_url ?? null,
  };
  let pending: { file: File; url: string } | undefined;
  let unheard: File | undefined;
  let busy = false;
  let revision = 0;
  let note: keyof typeof NOTES = 'chosen';

  draw(host, frame(tr, editable));
  const chooser = host.querySelector<HTMLInputElement>('input[type="file"]')!;
  const tellNote = (next = note) => {
    note = next;
    host.querySelector('[data-cover-note]')!.textContent = tr(NOTES[note]);
  };
  const redraw = () => {
    draw(host.querySelector('[data-cover-choices]')!, choices());
    const chosen = selected.cover_image_url ? 'Using saved cover image' : 'No image selected';
    host.querySelector('[data-cover-file]')!.textContent = pending?.file.name ?? tr(chosen);
    for (const control of host.querySelectorAll<HTMLInputElement>('input, button'))
      control.disabled = !editable || busy;
  };
  const choices = (): Markup => {
    const choice = (value: string, isOn: boolean, picture: string | null | undefined, label: Markup) =>
      html`<label class="cover-choice"><input type="radio" name="_cover" value="${value}"${isOn && ' checked'}>${raw(picture ? html`<img src="${picture}" alt="">` : html`<i></i>`)}<span>${raw(label)}</span></label>`;
    const isSaved = (id: number | null) => !pending && (selected.cover_photo_id ?? null) === id;
    const isDefault = isSaved(null) && !selected.cover_image_url;
    return html`${raw(choice('', isDefault, null, html`${tr('Default background')}`))}
      ${raw(photos.map(({ id, url }) => choice(String(id), isSaved(id), url, html`${tr('Outlet picture')} ${id}`)))}
      ${raw(pending && choice('new', true, pending.url, html`${tr('New upload')} <small data-no-translate>${pending.file.name}</small>`))}`;
  };
  const drop = () => {
    if (pending) URL.revokeObjectURL(pending.url);
    pending = undefined;
    chooser.value = '';
  };

  host.addEventListener('change', ({ target }) => {
    const control = target as HTMLInputElement;
    if (!editable || busy) return;
    if (control === chooser) void take(chooser.files?.[0]);
    if (control.name !== '_cover' || control.value === 'new') return;
    drop();
    revision += 1;
    const photo = photos.find(({ id }) => String(id) === control.value);
    selected = { cover_photo_id: photo?.id ?? null, cover_image_url: photo?.url ?? null };
    tellNote('chosen');
    redraw();
    onChange();
  });
  host.querySelector('[data-choose-cover]')!.addEventListener('click', () => chooser.click());

  const take = async (file: File | undefined) => {
    if (!file) return;
    revision += 1;
    const own = revision;
    const refuse = (message: string) => {
      chooser.value = '';
      toast(tr(message), 'error');
    };
    if (!TYPES.includes(file.type) || file.size > LARGEST) {
      refuse('Choose a JPG, PNG or WebP image under 5 MB.');
      return;
    }
    const url = URL.createObjectURL(file);
    const isPicture = await opens(url);
    if (!isPicture || own !== revision || !host.isConnected) {
      URL.revokeObjectURL(url);
      if (!isPicture) refuse('This image cannot be decoded.');
      return;
    }
    if (pending) URL.revokeObjectURL(pending.url);
    pending = { file, url };
    tellNote('added');
    redraw();
    onChange();
  };

  const onLanguage = () => {
    if (!host.isConnected) return;
    redraw();
    tellNote();
    onChange();
  };
  const watch = new MutationObserver(() => {
    if (!host.isConnected) dispose();
  });
  const dispose = () => {
    revision += 1;
    drop();
    removeEventListener('zavpos-language-change', onLanguage);
    watch.disconnect();
  };
  addEventListener('zavpos-language-change', onLanguage);
  watch.observe(document.body, { childList: true, subtree: true });
  redraw();
  api<{ data: OnlineOutletRecord }>(address).then(
    ({ data }) => {
      if (!host.isConnected) return;
      photos = [...data.photos];
      redraw();
    },
    (failure: Error) => {
      if (!host.isConnected) return;
      tellNote('unread');
      toast(failure.message, 'error');
    },
  );

  /** What an upload without an answer may have stored is looked for before the picture goes up again. */
  const upload = async (body: FormData): Promise<OutletPhoto> => {
    const arrived = async () => {
      const { data } = await api<{ data: OnlineOutletRecord }>(address);
      return data.photos.find(({ id }) => photos.every(photo => photo.id !== id));
    };
    const earlier = unheard === pending?.file ? await arrived() : undefined;
    if (earlier) return earlier;
    try {
      return (await api<{ data: OutletPhoto }>(`${address}/photos`, { method: 'POST', body })).data;
    } catch (failure) {
      if (isRefusal(failure)) throw failure;
      unheard = pending?.file;
      const photo = await arrived().catch(() => undefined);
      if (!photo) throw failure;
      return photo;
    }
  };

  return {
    profile: () => (pending ? { ...selected, cover_image_url: pending.url } : selected),
    async prepareSave() {
      if (!pending) return;
      busy = true;
      redraw();
      const body = new FormData();
      body.set('image', pending.file);
      try {
        const photo = await upload(body);
        photos.push(photo);
        selected = { cover_photo_id: photo.id, cover_image_url: photo.url };
        drop();
        if (host.isConnected) onChange();
      } finally {
        busy = false;
        if (host.isConnected) redraw();
      }
    },
    saved: () => tellNote('saved'),
    dispose,
  };
}

function frame(tr: (text: string) => string, editable: boolean): Markup {
  return html`<h2>${tr('Cover background image')}</h2>
    <p class="quiet">${tr('Change the banner behind your outlet logo on the online menu and table QR pages.')}</p>
    <div class="cover-choices" role="radiogroup" aria-label="${tr('Cover background image')}" data-cover-choices></div>
    <p><strong>${tr('Upload a cover image')}</strong></p>
    <p class="role-tools"><button type="button" class="button" data-choose-cover>${tr('Choose image')}</button><span data-cover-file role="status"></span></p>
    <input type="file" hidden accept="${TYPES.join()}"${!editable && ' disabled'}>
    <p class="quiet">${tr('JPG, PNG or WebP · up to 5 MB. A wide landscape picture works best.')}</p>
    <p role="status" data-cover-note>${tr(NOTES.chosen)}</p>
    <p class="quiet">${tr('Uploaded covers are kept in Outlet pictures, with a maximum of 10 pictures per outlet.')}</p>`;
}

function opens(url: string): Promise<boolean> {
  return new Promise(done => {
    const picture = new Image();
    picture.onload = () => done(true);
    picture.onerror = () => done(false);
    picture.src = url;
  });
}
