/*
 * Checks a chosen file and decodes it into the picture that artworkLogo gives out for "upload".
 * Each call raises uploadRevision, and a run that finds it changed after a wait drops its result,
 * so a slow older file can't replace a newer one.
 */
import { clearUploadedLogo, decoded, release, updateLogoControls } from './logo';
import { schedule } from './preview';
import { type Studio, sameSource, say } from './studio';

const MOST_BYTES = 5 * 1024 * 1024;
/**
 * Known only after decoding: 5000 × 5000 just passes.
 */
const MOST_PIXELS = 25_000_000;
const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
/** How a PNG, a JPEG and a WebP begin, each byte as one letter. */
const BEGINNINGS = [/^\x89PNG/, /^\xff\xd8/, /^RIFF.{4}WEBP/s];

/** Takes the file that somebody chose as the logo of this artwork. */
export async function uploadLogo(studio: Studio, file: File | undefined): Promise<void> {
  // Must come before uploadRevision is read, as it raises that number.
  clearUploadedLogo(studio, true);
  const { uploadRevision } = studio;
  const isSameSource = sameSource(studio);
  const isCurrent = () => isSameSource() && studio.uploadRevision === uploadRevision;
  schedule(studio);
  updateLogoControls(studio);
  if (!file) return;
  try {
    await check(file);
    const url = URL.createObjectURL(file);
    studio.objectUrls.add(url);
    const logo = await decoded(url).catch(() => null);
    if (!isCurrent()) return release(studio, url);
    // Set before the checks that follow, so that clearUploadedLogo can release the address if one
    // fails.
    studio.uploadedUrl = url;
    if (!logo) throw new Error('Choose a valid PNG, JPEG or WebP logo.');
    if (logo.naturalWidth * logo.naturalHeight > MOST_PIXELS)
      throw new Error('Use a logo image no larger than 25 megapixels.');
    studio.uploadedLogo = logo;
  } catch (error) {
    if (!isCurrent()) return;
    clearUploadedLogo(studio);
    studio.uploadFault = (error as Error).message;
  }
  updateLogoControls(studio);
  schedule(studio);
  // Comes last, because schedule empties the message.
  say(studio, studio.uploadFault, true);
}

async function check(file: File): Promise<void> {
  if (file.size > MOST_BYTES || !TYPES.includes(file.type))
    throw new Error('Choose a PNG, JPEG or WebP logo up to 5 MB.');
  // Twelve bytes reach to the end of the longest beginning: RIFF, four bytes of any value, WEBP.
  const start = String.fromCharCode(...new Uint8Array(await file.slice(0, 12).arrayBuffer()));
  if (!BEGINNINGS.some(beginning => beginning.test(start))) throw new Error('Choose a valid PNG, JPEG or WebP logo.');
}
