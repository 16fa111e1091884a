import type { TransferVerification } from '../../../../../src/shared/requests/service/migration/transfer';
import type { Upload } from './uploads';

interface Stage {
  stage: string;
  message: string;
  /** In milliseconds. */
  length: number;
  total(upload: Upload): number;
}

/** What happens to a package that is there, as long as it takes to be read. */
const STAGES: Stage[] = [
  {
    stage: 'verify_chunks',
    message: 'Checking that every chunk is there.',
    length: 1000,
    total: ({ completed }) => completed.length,
  },
  {
    stage: 'decrypt_package',
    message: 'Decrypting the package and checking its seal.',
    length: 1500,
    total: ({ bytes }) => bytes,
  },
  {
    stage: 'save_rows',
    message: 'Saving the source rows.',
    length: 2000,
    total: ({ verified }) => verified?.rows ?? 0,
  },
  {
    stage: 'save_images',
    message: 'Saving the pictures.',
    length: 1000,
    total: ({ verified }) => verified?.images ?? 0,
  },
  {
    stage: 'compare_database',
    message: 'Comparing the records with earlier migrations.',
    length: 1000,
    total: ({ verified }) => verified?.rows ?? 0,
  },
];

/** How long all of it takes. */
export const VERIFICATION_MS = STAGES.reduce((sum, { length }) => sum + length, 0);

/** How far the time since the last piece has brought the verification; "ready" once a run can be made. */
export function verificationAt(upload: Upload, now: number): TransferVerification | undefined {
  const { verified } = upload;
  if (!verified) return undefined;
  const isRefused = verified.rows === undefined;
  const stages = isRefused ? STAGES.slice(0, 2) : STAGES;
  const logs: { at: number; message: string }[] = [];
  let begin = verified.began;
  for (const { stage, message, length, total } of stages) {
    logs.unshift({ at: begin, message });
    if (now < begin + length) {
      const whole = total(upload);
      const done = Math.floor((whole * (now - begin)) / length);
      return { status: 'running', progress: { stage, message, done, total: whole }, logs };
    }
    begin += length;
  }
  if (!isRefused) return { status: 'ready', logs };
  logs.unshift({
    at: begin,
    message: 'The file is no package, was changed or cut, or has another key. Nothing was made of it.',
  });
  return { status: 'failed', error: { code: 'PACKAGE_AUTHENTICATION_FAILED' }, logs };
}
