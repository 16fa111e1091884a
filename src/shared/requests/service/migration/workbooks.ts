/**
 * Menus from Excel workbooks: checked as a whole first, then taken over as a whole. Each menu has an importer of its own;
 * the other addresses bring in all of them at once.
 */
export interface WorkbookRequests {
  'GET /api/menu-import/{resource}/spec': Specification;
  'GET /api/migration/spec': Specification;
  'POST /api/menu-import/{resource}/preview': Preview;
  'POST /api/migration/preview': Preview;
  'POST /api/menu-import/{resource}/{id}/commit': Commit;
  'POST /api/migration/{id}/commit': Commit;
  'DELETE /api/menu-import/{resource}/{id}': { reply: object };
  'DELETE /api/migration/{id}': { reply: object };
  'GET /api/menu-import/{resource}/template': { reply: Blob };
  'GET /api/migration/template': { reply: Blob };
  'GET /api/menu-import/{resource}/{id}/errors.xlsx': { reply: Blob };
  'GET /api/migration/{id}/errors.xlsx': { reply: Blob };
}

interface Specification {
  query: 'store_id';
  reply: { data: ImportSpecification };
}

interface Preview {
  /** A form: the workbook as `file`, and the `store_id`. */
  sent: { file: File; store_id: string };
  reply: { data: ImportJob };
}

interface Commit {
  reply: { data: ImportResult };
}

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
