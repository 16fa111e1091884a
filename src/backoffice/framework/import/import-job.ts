import { ApiError, type ErrorReply } from '../../../shell/request/api-error';
import { language } from '../../../shell/texts/language';

/** What the service can read from a workbook. */
export interface ImportSpecification {
  import_resource: string;
  sheets?: ImportWorksheet[];
}

export interface ImportWorksheet {
  name: string;
  /** False: the worksheet is locked for this person. */
  allowed: boolean;
  description?: string;
}

/** A workbook that the service has checked, and keeps until it is committed or given up. */
export interface ImportJob {
  id: string;
  /** "validated", or the workbook needs corrections. */
  status: string;
  preview?: { total_rows: number; sheets: unknown[]; summary: ImportSummary };
  workbook_mismatch?: WorkbookMismatch;
  errors?: ImportIssue[];
  error_count?: number;
}

export interface WorkbookMismatch {
  suggested_resource?: string;
  expected_sheet: string;
  found_sheets: string[];
}

export interface ImportIssue {
  sheet: string;
  row: number;
  column?: string;
  message: string;
}

/** By the kind of record. */
export type ImportSummary = Readonly<Record<string, { created?: number; updated?: number; linked?: number }>>;

export interface ImportResult {
  total_rows: number;
  summary: ImportSummary;
}

const INTERRUPTED = 'Upload interrupted. Check the connection and try again.';

/**
 * Sends a workbook and tells how much of it is there, in whole percent. Checking a large one may take minutes: there is no
 * time limit.
 */
export function uploadMigration(
  body: FormData,
  onProgress: (percent: number) => void,
  endpoint = '/api/migration/preview',
): Promise<{ data: ImportJob }> {
  return new Promise((done, fail) => {
    const request = new XMLHttpRequest();
    request.open('POST', endpoint);
    request.responseType = 'json';
    request.setRequestHeader('Accept', 'application/json');
    request.setRequestHeader('Accept-Language', language());
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onProgress(Math.round((loaded / total) * 100));
    };
    request.onerror = () => fail(new Error(INTERRUPTED));
    request.onabort = request.onerror;
    request.onload = () => {
      const reply = request.response as ({ data: ImportJob } & ErrorReply) | null;
      if (request.status >= 200 && request.status < 300 && reply) done(reply);
      else
        fail(
          new ApiError(request.status, {
            ...reply,
            error: { ...reply?.error, message: reply?.error?.message || 'Workbook validation failed.' },
          }),
        );
    };
    request.send(body);
  });
}
