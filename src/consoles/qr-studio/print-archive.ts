import { strToU8, Zip, ZipPassThrough } from 'fflate';
import type { TableFacts, Target, TargetSet } from '../../shared/requests/service/consoles/qr-studio';
import type { Design } from '../qr-artwork/qr-design';

interface ListedFile {
  filename: string;
  table: TableFacts | null;
  url: string;
}

/** Pictures of tables in one file, with a list of them and a word for the printer. */
export class PrintArchive {
  /** What is written leaves the script's memory: the browser keeps it, on the disk if need be. */
  private readonly parts: Blob[] = [];
  private readonly files: ListedFile[] = [];
  private readonly names = new Set<string>();
  private readonly created_at = new Date().toISOString();
  private readonly zip = new Zip((_, chunk) => this.parts.push(new Blob([chunk as Uint8Array<ArrayBuffer>])));

  constructor(
    private readonly source: TargetSet,
    private readonly design: Design,
    private readonly format: 'png' | 'jpeg',
  ) {}

  async add(target: Target, picture: Blob): Promise<void> {
    const filename = this.ownName(globalThis.KuvoQrArtwork!.filename(target, this.design, this.format));
    this.write(filename, new Uint8Array(await picture.arrayBuffer()));
    this.files.push({ filename, table: target.table, url: target.url });
  }

  finish(): Blob {
    const { created_at, files, design } = this;
    const { company, outlet } = this.source;
    const print = globalThis.KuvoQrArtwork!.dimensions(design);
    const manifest = { created_at, company, outlet, print, design, files };
    this.write('Print manifest.json', strToU8(JSON.stringify(manifest, null, 2)));
    this.write('Print notes.txt', strToU8(this.notes()));
    this.zip.end();
    return new Blob(this.parts, { type: 'application/zip' });
  }

  private notes(): string {
    const { width_mm, height_mm, bleed_mm, dpi, width_px, height_px } = this.design;
    const lines = [
      'Kuvo POS QR Print Studio',
      `${this.source.company.name} / ${this.source.outlet.name}`,
      `Finished size: ${width_mm} x ${height_mm} mm`,
      `Bleed: ${bleed_mm} mm each side`,
      `Resolution: ${dpi} DPI`,
      `Download pixels: ${width_px} x ${height_px}`,
      `Files: ${this.format.toUpperCase()}`,
      'Artwork is flat, without the preview surface. Preserve aspect ratio and the white QR margin. Scan one printed sample before the full run. Confirm material and cut size with your printer.',
    ];
    return lines.map(line => `${line}\n`).join('');
  }

  /** Long names are cut, and two may then be the same: one picture would cover the other. */
  private ownName(wanted: string): string {
    let name = wanted;
    for (let copy = 2; this.names.has(name); copy++) name = wanted.replace(/\.\w+$/, `-${copy}$&`);
    this.names.add(name);
    return name;
  }

  private write(name: string, bytes: Uint8Array): void {
    // The list at the end says of each file, as the file itself does, that its size stands behind it: strict readers compare.
    const entry = Object.assign(new ZipPassThrough(name), { flag: 4 });
    this.zip.add(entry);
    entry.push(bytes, true);
  }
}
