import { closeSync, mkdtempSync, openSync, readdirSync, rmSync, statSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

const PREFIX = 'kuvo-transfer-';
const NAME = 'package';
const DAY = 24 * 3_600_000;

/** An empty file in a folder of its own, under a name that nobody else chooses. */
export function newUploadFile(): string {
  const file = join(mkdtempSync(join(tmpdir(), PREFIX)), NAME);
  closeSync(openSync(file, 'wx', 0o600));
  return file;
}

export async function writePiece(file: string, piece: Buffer, position: number): Promise<void> {
  const handle = await open(file, 'r+');
  try {
    await handle.write(piece, 0, piece.length, position);
  } finally {
    await handle.close();
  }
}

export function removeUploadFile(file: string): void {
  rmSync(dirname(file), { recursive: true, force: true });
}

/** Those that nobody has added to for a day. */
export function removeOldUploadFiles(now: number): void {
  for (const folder of readdirSync(tmpdir()).filter(name => name.startsWith(PREFIX))) {
    const file = join(tmpdir(), folder, NAME);
    try {
      if (statSync(file).mtimeMs < now - DAY) removeUploadFile(file);
    } catch {
      // Gone meanwhile, or somebody else's.
    }
  }
}
