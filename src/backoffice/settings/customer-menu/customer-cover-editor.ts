/*
 * Lets a user choose an outlet's menu cover and preview it before anything is uploaded.
 * CoverChoice keeps two things: the selected cover, and a pending new file whose object URL takes
 * precedence while it waits. Each change calls the page's onChange, after which profile() gives
 * the current state. The page has to await prepareSave before it sends that profile, because only
 * then does a pending file have a stored id and address. OutletPhotos does the requests and keeps
 * the list of stored pictures.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { CustomerMenuProfile, OutletPhoto } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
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

/**
 * In bytes, 5,242,880; a file of exactly this size still passes.
 */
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
  const cover = new CoverChoice(page);
  cover.start();
  return cover;
}

class CoverChoice implements CoverEditor {
  private readonly host: HTMLElement;
  private readonly tr: (text: string) => string;
  private readonly chooser: HTMLInputElement;
  private readonly photos: OutletPhotos;
  private selected: Required<Cover>;
  /** A new picture, which goes up when the menu is saved. */
  private pending: { file: File; url: string } | undefined;
  /**
   * True while an upload runs; the controls are disabled and changes ignored until it ends.
   */
  private busy = false;
  /** Grows with each choice: a picture that was still being read then is dropped. */
  private revision = 0;
  /**
   * Kept as a key, so that the note can be told again after a change of language.
   */
  private note: keyof typeof NOTES = 'chosen';
  /**
   * A host taken out of the page without a call of dispose is noticed at the next change in the
   * body, and the listener and object URL are released.
   */
  private readonly watch = new MutationObserver(() => {
    if (!this.host.isConnected) this.dispose();
  });

  constructor(private readonly page: CoverPage) {
    const { host, tr = text => text, profile, api, storeId, editable } = page;
    this.host = host;
    this.tr = tr;
    this.photos = new OutletPhotos(api, storeId);
    this.selected = {
      cover_photo_id: profile.cover_photo_id ?? null,
      cover_image_url: profile.cover_image_url ?? null,
    };
    // Has to come before the file input is looked up. Later redraws fill only parts of this frame,
    // so the reference to the input stays good.
    draw(host, frame(tr, editable));
    this.chooser = host.querySelector<HTMLInputElement>('input[type="file"]')!;
  }

  start(): void {
    this.host.addEventListener('change', ({ target }) => this.onChange(target as HTMLInputElement));
    this.host.querySelector('[data-choose-cover]')!.addEventListener('click', () => this.chooser.click());
    addEventListener('zavpos-language-change', this.onLanguage);
    this.watch.observe(document.body, { childList: true, subtree: true });
    // Shows the current choice at once; the outlet's pictures join when readPhotos has them.
    this.redraw();
    void this.readPhotos();
  }

  /**
   * While a file is pending, the address is a temporary one for previews, and the id is still that
   * of the earlier selection.
   */
  profile(): Required<Cover> {
    return this.pending ? { ...this.selected, cover_image_url: this.pending.url } : this.selected;
  }

  /**
   * A failed upload is passed on to the caller and leaves the file pending, so the next save tries
   * the same one again.
   */
  async prepareSave(): Promise<void> {
    if (!this.pending) return;
    this.busy = true;
    this.redraw();
    try {
      const { id, url } = await this.photos.add(this.pending.file);
      this.selected = { cover_photo_id: id, cover_image_url: url };
      this.dropPending();
      // The temporary address has just been revoked, so the page is told to take the stored one.
      if (this.host.isConnected) this.page.onChange();
    } finally {
      // Also after a failure, or the controls would stay disabled.
      this.busy = false;
      if (this.host.isConnected) this.redraw();
    }
  }

  saved(): void {
    this.tellNote('saved');
  }

  dispose(): void {
    // A picture still being decoded then finds another number and gives up its own URL.
    this.revision += 1;
    this.dropPending();
    removeEventListener('zavpos-language-change', this.onLanguage);
    this.watch.disconnect();
  }

  /**
   * A field and not a method, so that "this" is bound and dispose removes the very function that
   * start added.
   */
  private readonly onLanguage = (): void => {
    if (!this.host.isConnected) return;
    this.redraw();
    this.tellNote();
    this.page.onChange();
  };

  private async readPhotos(): Promise<void> {
    try {
      await this.photos.read();
      if (this.host.isConnected) this.redraw();
    } catch (failure) {
      if (!this.host.isConnected) return;
      this.tellNote('unread');
      this.page.toast((failure as Error).message, 'error');
    }
  }

  /**
   * Changes of the file input and of the radio buttons both bubble up to here. The file input has
   * no name and leaves at the second check; "new" stands for the file already pending, so there is
   * nothing to change.
   */
  private onChange(control: HTMLInputElement): void {
    if (!this.page.editable || this.busy) return;
    if (control === this.chooser) void this.take(control.files?.[0]);
    if (control.name !== '_cover' || control.value === 'new') return;
    this.dropPending();
    // Without this, a file still being decoded could replace the saved picture chosen after it.
    this.revision += 1;
    const photo = this.photos.all.find(({ id }) => String(id) === control.value);
    // A value that matches no picture's id gives null twice, which is the default background.
    this.selected = { cover_photo_id: photo?.id ?? null, cover_image_url: photo?.url ?? null };
    this.showChoice('chosen');
  }

  private async take(file: File | undefined): Promise<void> {
    if (!file) return;
    this.revision += 1;
    // Decoding takes time. If one file starts as revision 1 and another is chosen meanwhile, the
    // first finds 2 here and withdraws instead of replacing the newer one.
    const own = this.revision;
    if (!TYPES.includes(file.type) || file.size > LARGEST) {
      this.refuse('Choose a JPG, PNG or WebP image under 5 MB.');
      return;
    }
    const url = URL.createObjectURL(file);
    const isPicture = await opens(url);
    // An object URL keeps its file in memory until it is revoked, so a picture that is not used
    // gives it back here.
    if (!isPicture || own !== this.revision || !this.host.isConnected) {
      URL.revokeObjectURL(url);
      if (!isPicture) this.refuse('This image cannot be decoded.');
      return;
    }
    if (this.pending) URL.revokeObjectURL(this.pending.url);
    this.pending = { file, url };
    this.showChoice('added');
  }

  private refuse(message: string): void {
    // Emptied so that picking the same file again counts as a change and is reported.
    this.chooser.value = '';
    this.page.toast(this.tr(message), 'error');
  }

  private dropPending(): void {
    if (this.pending) URL.revokeObjectURL(this.pending.url);
    this.pending = undefined;
    this.chooser.value = '';
  }

  private showChoice(note: keyof typeof NOTES): void {
    this.tellNote(note);
    this.redraw();
    this.page.onChange();
  }

  private tellNote(next = this.note): void {
    this.note = next;
    this.host.querySelector('[data-cover-note]')!.textContent = this.tr(NOTES[next]);
  }

  private redraw(): void {
    const { host, pending, selected, tr } = this;
    draw(host.querySelector('[data-cover-choices]')!, this.choices());
    const chosen = selected.cover_image_url ? 'Using saved cover image' : 'No image selected';
    host.querySelector('[data-cover-file]')!.textContent = pending?.file.name ?? tr(chosen);
    // Comes last, because the radio buttons have just been drawn anew without the disabled state.
    for (const control of host.querySelectorAll<HTMLInputElement>('input, button'))
      control.disabled = !this.page.editable || this.busy;
  }

  private choices(): Markup {
    const { pending, selected, tr, photos } = this;
    // While a file is pending no saved picture is ticked, though selected still names one.
    const isSaved = (id: number | null) => !pending && (selected.cover_photo_id ?? null) === id;
    // A cover with an address but no photo id is not the default.
    const isDefault = isSaved(null) && !selected.cover_image_url;
    return html`${raw(choice('', isDefault, null, html`${tr('Default background')}`))}
      ${raw(photos.all.map(({ id, url }) => choice(String(id), isSaved(id), url, html`${tr('Outlet picture')} ${id}`)))}
      ${raw(pending && choice('new', true, pending.url, html`${tr('New upload')} <small data-no-translate>${pending.file.name}</small>`))}`;
  }
}

/** The pictures that the outlet has. */
class OutletPhotos {
  all: OutletPhoto[] = [];
  /** Went up, but no answer came. */
  private unheard: File | undefined;
  private readonly address: string;

  constructor(
    private readonly api: Services['api'],
    storeId: number,
  ) {
    this.address = `/api/online-outlets/${storeId}`;
  }

  async read(): Promise<void> {
    this.all = await this.stored();
  }

  async add(file: File): Promise<OutletPhoto> {
    const photo = await this.upload(file);
    // The next drawing then offers the picture, and arrived() no longer counts it as new.
    this.all.push(photo);
    return photo;
  }

  /** What an upload without an answer may have stored is looked for before the picture goes up again. */
  private async upload(file: File): Promise<OutletPhoto> {
    // Only the very same File object counts as the one left without an answer. If this look-up
    // fails, nothing is sent a second time.
    const earlier = this.unheard === file ? await this.arrived() : undefined;
    if (earlier) return earlier;
    const body = new FormData();
    body.set('image', file);
    try {
      return (
        await this.api<ReplyTo<'POST /api/online-outlets/{id}/photos'>>(`${this.address}/photos`, {
          method: 'POST',
          body,
        })
      ).data;
    } catch (failure) {
      // A refusal is a definite answer. After any other failure the picture may still have been
      // stored, so the list is searched for it.
      if (isRefusal(failure)) throw failure;
      this.unheard = file;
      // A failure of the search itself is dropped, so that the caller gets the one from the
      // upload.
      const photo = await this.arrived().catch(() => undefined);
      if (!photo) throw failure;
      return photo;
    }
  }

  /**
   * New is what the known list lacks: with 4 and 7 known and 4, 7 and 9 stored, 9 is returned.
   */
  private async arrived(): Promise<OutletPhoto | undefined> {
    return (await this.stored()).find(({ id }) => this.all.every(photo => photo.id !== id));
  }

  private async stored(): Promise<OutletPhoto[]> {
    return [...(await this.api<ReplyTo<'GET /api/online-outlets/{id}'>>(this.address)).data.photos];
  }
}

/**
 * The common name lets the browser keep a single choice ticked, and onChange recognizes the
 * choices by it.
 */
function choice(value: string, isOn: boolean, picture: string | null | undefined, label: Markup): Markup {
  return html`<label class="cover-choice"><input type="radio" name="_cover" value="${value}"${isOn && ' checked'}>${raw(picture ? html`<img src="${picture}" alt="">` : html`<i></i>`)}<span>${raw(label)}</span></label>`;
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

/**
 * Never rejects: a file that claims an image type but cannot be decoded gives false.
 */
function opens(url: string): Promise<boolean> {
  return new Promise(done => {
    const picture = new Image();
    picture.onload = () => done(true);
    picture.onerror = () => done(false);
    picture.src = url;
  });
}
