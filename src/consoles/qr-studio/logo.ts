/*
 * Finds the picture for a card's logo and keeps the logo fields in step with the studio. Fetched
 * pictures are shared through logoImages, a map from address to the promise of the picture. An
 * uploaded one lives in uploadedLogo, uploadedUrl and uploadFault, which clearUploadedLogo resets
 * together.
 */
import type { Target } from '../../shared/requests/service/consoles/qr-studio';
import type { Logo } from '../qr-artwork/qr-artwork';
import type { Design } from '../qr-artwork/qr-design';
import { field } from './design';
import { part, type Studio, write } from './studio';

const OWN_LOGO = '/marketing-assets/kuvo-pos-logo.webp';

/** The picture for one card, or none where it shows none. */
export async function artworkLogo(studio: Studio, { logos }: Target, design: Design): Promise<Logo | null> {
  const { show_logo, qr_only, logo_source: source } = design;
  // Comes before the source is looked at, so a missing logo can't fail a card that shows none.
  if (!show_logo || qr_only) return null;
  if (source === 'kuvo')
    return loaded(studio, OWN_LOGO, 'The Kuvo POS logo could not be loaded. Choose another logo, or try again.');
  if (source === 'upload') {
    // If the last upload failed, its own reason is told instead of the general request.
    if (!studio.uploadedLogo) throw new Error(studio.uploadFault || 'Choose a logo file for this artwork.');
    return studio.uploadedLogo;
  }
  // Only "company" and "outlet" are left here, and they are looked up in the target's logos, not
  // in those of the studio's source.
  const saved = logos[source];
  if (!saved) throw new Error(noSavedLogo(source));
  return loaded(studio, saved.url, 'The saved logo could not be loaded. Refresh the outlet or choose another logo.');
}

/** Each picture is fetched once, unless that failed. */
async function loaded({ logoImages }: Studio, url: string, failure: string): Promise<Logo> {
  const loading = logoImages.get(url) ?? decoded(url);
  // The promise is stored before it is awaited, so a second card that asks meanwhile joins the
  // same load.
  logoImages.set(url, loading);
  try {
    return await loading;
  } catch {
    // Left in the map, the rejected promise would fail each later try without a new fetch.
    logoImages.delete(url);
    throw new Error(failure);
  }
}

export async function decoded(url: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = url;
  // Waits until the picture can be drawn and its natural size is known; a file that is no readable
  // image rejects here.
  await image.decode();
  return image;
}

/** Offers the logos that there are, and says how it stands with the chosen one. */
export function updateLogoControls(studio: Studio): void {
  const source = field<HTMLSelectElement>(studio, 'logo_source');
  const isVisible = isOn(studio, 'show_logo') && !isOn(studio, 'qr_only');
  const logos = studio.source?.logos;
  source.disabled = !isVisible || studio.busy;
  // Only saved logos can be lacking. Without a source both are disabled, while "kuvo" and "upload"
  // stay open.
  for (const option of source.options) if (isSaved(option.value)) option.disabled = !logos?.[option.value];
  const isUpload = source.value === 'upload' && isVisible;
  part(studio, 'logo-chooser').hidden = !isUpload;
  field<HTMLInputElement>(studio, 'logo_file').disabled = !studio.source || !isUpload || studio.busy;
  write(studio, 'logo-status', isVisible ? statusOf(studio, source.value) : 'Logo is hidden.');
}

function statusOf({ uploadedLogo, source }: Studio, choice: string): string {
  if (choice === 'upload')
    return uploadedLogo
      ? 'Uploaded logo is ready.'
      : 'Choose a logo file for this artwork. Re-select it when restoring an uploaded-logo style.';
  if (!isSaved(choice)) return 'Kuvo POS branding is selected.';
  return source?.logos[choice] ? `Saved ${choice} logo is ready.` : noSavedLogo(choice);
}

const noSavedLogo = (choice: string) => `No saved ${choice} logo is available. Choose another source or upload one.`;

function isSaved(choice: string): choice is 'company' | 'outlet' {
  return choice === 'company' || choice === 'outlet';
}

function isOn(studio: Studio, name: string): boolean {
  return field<HTMLInputElement>(studio, name).checked;
}

/** An uploaded logo belongs to one choice of an outlet. */
export function clearUploadedLogo(studio: Studio, keepChooser = false): void {
  // Tells an upload still under way that its result is no longer wanted.
  studio.uploadRevision++;
  studio.uploadedLogo = null;
  studio.uploadFault = '';
  release(studio, studio.uploadedUrl);
  studio.uploadedUrl = '';
  // Emptied, the input reports a change even if the same file is chosen again. uploadLogo keeps
  // it, so the name of the new file stays visible.
  if (!keepChooser) field<HTMLInputElement>(studio, 'logo_file').value = '';
}

export function release({ objectUrls }: Studio, url: string): void {
  // delete is true only for an address still in the set, so a second release does nothing.
  if (objectUrls.delete(url)) URL.revokeObjectURL(url);
}
