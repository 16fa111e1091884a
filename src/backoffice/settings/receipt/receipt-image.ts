/*
 * Turns a chosen file into a PNG data address by reading it, opening it as a picture and drawing
 * it on a canvas. A wrong type, an unreadable file and a result that is too long each reject with
 * a translated message that the caller can show as it is.
 */
import { tr } from '../../../shell/texts/language';

const TYPES = ['image/png', 'image/jpeg', 'image/webp'];
/**
 * Counts the characters of the finished address. Base64 takes four for three bytes, so this allows
 * a PNG of about 860,000 bytes.
 */
const LONGEST = 1_150_000;

/** A picture as receipts carry it: a PNG in a data address, no larger than it prints. */
export async function imageFileToReceiptDataUrl(file: File | null | undefined, largestSide = 720): Promise<string> {
  if (!file || !TYPES.includes(file.type.toLowerCase())) throw new Error(tr('Choose a PNG, JPG, or WebP image.'));
  const picture = await openPicture(await readFile(file));
  // Never above 1, so small pictures are not enlarged. 2880 by 1440 gives 0.25 and becomes 720 by
  // 360; 300 by 200 stays.
  const scale = Math.min(1, largestSide / Math.max(picture.width, picture.height));
  const canvas = document.createElement('canvas');
  // A very thin picture could round to 0, and an empty canvas yields no PNG: 3000 by 1 would give
  // a height of 0.24, which is raised to 1.
  canvas.width = Math.max(1, Math.round(picture.width * scale));
  canvas.height = Math.max(1, Math.round(picture.height * scale));
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const address = canvas.toDataURL('image/png');
  if (address.length > LONGEST) throw new Error(tr('The image is still too large. Please choose a simpler image.'));
  return address;
}

function readFile(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error(tr('The image could not be read.')));
    reader.readAsDataURL(file);
  });
}

function openPicture(address: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    picture.onload = () => resolve(picture);
    picture.onerror = () => reject(new Error(tr('The image could not be opened.')));
    picture.src = address;
  });
}
