import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import type { TransferChunkEvent, TransferImport } from '../../../../../src/shared/requests/service/migration/transfer';
import type { Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { openPackage, type PackageContent } from './package-file';
import { transferKey } from './transfer-key';
import { newUploadFile, removeOldUploadFiles, removeUploadFile, writePiece } from './upload-files';

const KIND = 'transfer-upload';
const CHUNK = 4 * 1024 ** 2;
const GIB = 1024 ** 3;
const HOUR = 3_600_000;
/** What is sealed here is small: of anything longer, no more needs to be read. */
const LONGEST_PACKAGE = 1024 ** 2;

export interface Upload {
  upload_id: string;
  create_time: number;
  filename: string;
  bytes: number;
  file: string;
  completed: number[];
  events: TransferChunkEvent[];
  /** When the last piece was there, and how much the package holds; nothing when it was refused. */
  verified?: { began: number; rows?: number; images?: number };
  import?: TransferImport;
}

export function largestPackage(): number {
  return Number(process.env['NALVO_MIGRATION_TRANSFER_MAX_PACKAGE_BYTES']) || 20 * GIB;
}

/** Packages that arrive in pieces, each in a file that goes after its import or a day later. */
export class Uploads {
  constructor(private readonly service: Service) {
    const clear = () => removeOldUploadFiles(service.now());
    clear();
    setInterval(clear, HOUR).unref();
  }

  begin(bytes: unknown, filename: unknown): Upload {
    if (!Number.isSafeInteger(bytes) || Number(bytes) < 1)
      throw new ServiceError(400, 'TRANSFER_PACKAGE_EMPTY', 'This file is empty.');
    if (Number(bytes) > largestPackage())
      throw new ServiceError(413, 'TRANSFER_PACKAGE_TOO_LARGE', 'This package is larger than this server allows.');
    return this.keep({
      upload_id: randomUUID(),
      create_time: this.service.now(),
      filename: String(filename),
      bytes: Number(bytes),
      file: newUploadFile(),
      completed: [],
      events: [],
    });
  }

  find(id: string): Upload {
    const upload = this.service.values.get<Upload>(KIND, id);
    if (upload && (upload.import || existsSync(upload.file))) return upload;
    throw notFound('This upload');
  }

  keep(upload: Upload): Upload {
    this.service.values.set(KIND, upload.upload_id, upload);
    return upload;
  }

  /** How long a piece has to be; the last one is shorter. */
  lengthOf({ bytes }: Upload, index: number): number {
    const length = Math.min(CHUNK, bytes - index * CHUNK);
    if (Number.isSafeInteger(index) && index >= 0 && length > 0) return length;
    throw new ServiceError(400, 'UPLOAD_CHUNK_INVALID', 'This upload has no such piece.');
  }

  async take(id: string, index: number, piece: Buffer): Promise<void> {
    await writePiece(this.find(id).file, piece, index * CHUNK);
    // Another piece may have come meanwhile.
    const upload = this.find(id);
    if (!upload.completed.includes(index)) this.keep({ ...upload, completed: [...upload.completed, index] });
  }

  /** What the page reads of it. */
  standing(upload: Upload) {
    const { upload_id, completed: completed_chunks, import: installed } = upload;
    const received_bytes = completed_chunks.reduce((sum, index) => sum + this.lengthOf(upload, index), 0);
    return { upload_id, chunk_bytes: CHUNK, completed_chunks, received_bytes, import: installed };
  }

  /** An event whose reply was lost comes again. */
  note(id: string, events: TransferChunkEvent[]): void {
    const upload = this.find(id);
    const known = new Set(upload.events.map(({ event_id }) => event_id));
    this.keep({ ...upload, events: [...upload.events, ...events.filter(({ event_id }) => !known.has(event_id))] });
  }

  async open({ bytes, file }: Upload): Promise<PackageContent | undefined> {
    const secret = transferKey();
    if (!secret || bytes > LONGEST_PACKAGE) return undefined;
    // Whoever was quicker has made a run of it, and removed the file.
    const sealed = await readFile(file).catch(() => undefined);
    return sealed && openPackage(sealed, secret);
  }

  finish(upload: Upload, installed: TransferImport): Upload {
    removeUploadFile(upload.file);
    return this.keep({ ...upload, import: installed });
  }
}
