/*
 * Leads one import dialog through upload, check and commit. Choosing a file only stores it;
 * validating uploads it and keeps the service's job, which the commit then needs in validated
 * state. A version number, the form's presence and the outlet tell whether an answer still belongs
 * to what is on screen. Closing, resetting and validating again first let go of the job, and
 * closing after an import also reloads the session data.
 */
import { draw, html, type Markup } from '../../../shared/page/html';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo } from '../../../shared/requests/service';
import type { ImportIssue, ImportJob, ImportResult } from '../../../shared/requests/service/migration/workbooks';
import { sameId } from '../../../shared/row-by-id';
import { complaintAbout } from '../../../shared/screen/field-complaint';
import { clearFieldError, showFieldError } from '../../../shared/screen/fields';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { ApiError } from '../../../shell/request/api-error';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { bootstrap } from '../../../shell/start/bootstrap';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { uploadMigration } from './import-job';
import { corrections, type ImportTarget, importSummary, issueList, outcome } from './import-markup';

/** Importing a large workbook takes the service a while. */
const COMMIT_MS = 10 * 60_000;

type Step = 'cancel' | 'reset' | 'validate' | 'commit' | 'switch';

interface ImportOptions {
  target: ImportTarget;
  /** Chosen in another import's dialog. */
  file?: File;
  /** The workbook is another menu's; says how that is shown. */
  mismatched: (job: ImportJob) => Markup;
  /** Opens that menu's import with the same file. */
  switchTo: (job: ImportJob, file: File) => void;
}

/** One opening of the dialog: a workbook is checked, then imported. The service holds one checked workbook at a time. */
export class ImportDialog {
  /**
   * Set by a finished check, even one that found mistakes, so that the service's copy can be
   * deleted later. Emptied by discard and by a successful commit.
   */
  private job: ImportJob | undefined;
  private file: File | undefined;
  /** Whoever started under an older one is late. */
  private version = 0;
  /**
   * Guards validate, switch and commit themselves, beside the disabled buttons.
   */
  private busy = false;
  /**
   * While this is on, closing leaves the job alone; the commit cleans up after itself when it
   * ends.
   */
  private committing = false;
  /** The commit got no answer. */
  private unanswered = false;
  /**
   * Stays on through a reset, so closing still reloads after an import followed by another file.
   */
  private imported = false;
  /**
   * The outlet at opening. Uploads go to this one, and the dialog counts as out of date once
   * another is chosen.
   */
  private readonly storeId = state.storeId;
  private readonly dialog: HTMLElement;
  private readonly picker: HTMLInputElement;

  constructor(
    private readonly form: HTMLFormElement,
    private readonly options: ImportOptions,
  ) {
    this.dialog = form.closest<HTMLElement>('.modal')!;
    this.picker = form.querySelector('[type="file"]')!;
    // A file handed over from another dialog goes this way. It needs the picker, so it follows the
    // lookups.
    this.choose(options.file);
    // Who has corrected a workbook chooses the same file again, which a browser reports only for an empty field.
    this.picker.addEventListener('click', () => {
      this.picker.value = '';
    });
    this.picker.addEventListener('change', () => {
      this.choose(this.picker.files?.[0]);
      this.reset();
    });
    // One listener on the whole dialog, so buttons drawn later into the result work as well.
    this.dialog.addEventListener('click', ({ target }) => {
      const step = (target as Element).closest<HTMLElement>('[data-import]')?.dataset['import'] as Step | undefined;
      if (step) this.steps[step]();
    });
  }

  private readonly steps: Readonly<Record<Step, () => void>> = {
    cancel: () => closeModal(),
    // Emptying the form does not fire a change event, so the stored file is cleared separately.
    reset: () => {
      this.form.reset();
      this.choose(undefined);
      this.reset();
    },
    validate: () => void this.validate(),
    commit: () => void this.commit(),
    switch: () => void this.switch(),
  };

  /** After the dialog has closed, whoever closed it. What is being imported goes on, and says itself how it ended. */
  async closed(): Promise<void> {
    // Makes an upload that is still running late; when its job arrives, validate deletes it.
    this.version += 1;
    if (this.committing) return;
    // Must come before the question below: discard turns an unanswered commit into a possible
    // import, which also calls for a reload.
    await this.discard();
    if (this.imported) await bootstrap();
  }

  /**
   * Without an argument the version matches itself, and only the form and the outlet are tested.
   * Pass the version caught before a wait to notice a reset or a close in between.
   */
  private isCurrent(version = this.version): boolean {
    return this.form.isConnected && version === this.version && sameId(state.storeId, this.storeId);
  }

  /**
   * The file is held here and not read from the field, which is empty for a file handed over. So
   * the field is required only while no file is held.
   */
  private choose(file: File | undefined): void {
    this.file = file;
    this.picker.required = !file;
    clearFieldError(this.picker);
    this.form.querySelector('[data-import-name]')!.textContent = file?.name ?? '';
  }

  private part(selector: string): HTMLElement {
    return this.dialog.querySelector<HTMLElement>(selector)!;
  }

  private show(markup: Markup): void {
    draw(this.part('.import-result'), markup);
  }

  /** Offers these steps, and no others beside "Cancel". */
  private offer(...steps: Step[]): void {
    for (const step of ['reset', 'validate', 'commit'] as const) {
      const button = this.part(`.modal-foot [data-import="${step}"]`) as HTMLButtonElement;
      button.hidden = !steps.includes(step);
    }
  }

  /**
   * Without a percentage the bar stays where it was: a commit begins with the 100% left by the
   * check. The failed look is removed unless asked for again.
   */
  private progress(label: string, note: string, percent?: number, failed = false): void {
    const block = this.part('.import-progress');
    block.hidden = false;
    block.classList.toggle('failed', failed);
    this.part('[data-progress-label]').textContent = tr(label);
    this.part('[data-progress-note]').textContent = tr(note);
    if (percent === undefined) return;
    this.part('[data-progress-percent]').textContent = `${percent}%`;
    this.part('.import-progress i i').style.width = `${percent}%`;
  }

  /**
   * Puts back the button texts that a finished import changed. The deletion is not waited for,
   * since discard has already taken the job out of the field when it starts to wait.
   */
  private reset(): void {
    this.version += 1;
    this.show(html``);
    this.part('.import-progress').hidden = true;
    this.part('[data-import="reset"]').textContent = tr('Choose another file');
    this.part('[data-import="commit"]').textContent = tr('Import now');
    this.part('[data-import="cancel"]').textContent = tr('Cancel');
    this.offer('validate');
    void this.discard();
  }

  /**
   * Copies and clears both fields before any wait, so a second call finds nothing and the job is
   * not deleted twice.
   */
  private async discard(): Promise<void> {
    const { job, unanswered } = this;
    this.job = undefined;
    this.unanswered = false;
    // Its import may still run, or be done.
    if (unanswered) this.imported = true;
    else if (job) await this.forget(job);
  }

  /** Otherwise the service lets go of it in time. */
  private async forget(job: ImportJob): Promise<void> {
    // A failed deletion is swallowed, so it holds up neither a new check nor the closing.
    await api(`${this.options.target.base}/${encodeURIComponent(job.id)}`, { method: 'DELETE' }).catch(() => undefined);
  }

  /** No second step begins before this one ends. */
  private async working(step: () => Promise<void>): Promise<void> {
    this.busy = true;
    const buttons = [...this.dialog.querySelectorAll<HTMLButtonElement>('[data-import]:not([data-import="cancel"])')];
    // Remembers which buttons were usable, so one that was disabled for another reason stays
    // disabled afterwards. "Cancel" is left out and can close the dialog during a long step.
    const usable = buttons.filter(({ disabled }) => !disabled);
    for (const control of [...usable, this.picker]) control.disabled = true;
    try {
      await step();
    } finally {
      this.busy = false;
      for (const control of [...usable, this.picker]) control.disabled = false;
    }
  }

  private async validate(): Promise<void> {
    if (this.busy || !this.isCurrent()) return;
    if (!this.file) {
      showFieldError(this.picker, complaintAbout(this.picker, tr));
      return;
    }
    const file = this.file;
    // Raised first and then copied: the upload's callbacks compare with this number and fall
    // silent once it has moved on.
    this.version += 1;
    const { version } = this;
    this.show(html``);
    this.progress('Uploading workbook…', 'Large workbooks are uploaded from disk without filling server memory.', 0);
    await this.working(async () => {
      // Waited for, so the old job has been let go before the new workbook is sent.
      await this.discard();
      const body = new FormData();
      body.append('store_id', String(this.storeId));
      body.append('file', file, file.name);
      try {
        const { data: job } = await uploadMigration(
          body,
          percent => this.isCurrent(version) && this.uploaded(percent),
          `${this.options.target.base}/preview`,
        );
        // A late job was never stored in the field, so discard could not find it; it has to be
        // deleted from here.
        if (!this.isCurrent(version)) await this.forget(job);
        else this.review(job);
      } catch (failure) {
        if (this.isCurrent(version)) this.refused(failure as Error);
      }
    });
  }

  /**
   * At 100 the file has been sent but not yet answered: 99 still reads as uploading, 100 as
   * validating, until the reply comes.
   */
  private uploaded(percent: number): void {
    if (percent < 100)
      this.progress(
        'Uploading workbook…',
        'Large workbooks are uploaded from disk without filling server memory.',
        percent,
      );
    else
      this.progress(
        'Validating every row and relationship…',
        'Running a complete database dry run. No business data is being changed.',
        100,
      );
  }

  /**
   * Lists single issues only when the service's error carries them as an array. The steps on offer
   * stay as they were, so the same file can be validated again.
   */
  private refused(failure: Error): void {
    this.part('.import-progress').hidden = true;
    const details = failure instanceof ApiError ? failure.payload.error?.details : undefined;
    this.show(
      outcome('bad', tr(failure.message), '', issueList(Array.isArray(details) ? (details as ImportIssue[]) : [])),
    );
  }

  /**
   * Ends in one of three ways: a plan that can be imported, a workbook of another menu, or a list
   * of corrections. Commit is offered only for the first, which needs both the validated status
   * and a preview.
   */
  private review(job: ImportJob): void {
    this.job = job;
    const { preview, status, workbook_mismatch } = job;
    const { scoped, base } = this.options.target;
    if (status === 'validated' && preview) {
      this.progress('Validation complete', 'Review the exact create, update, and link plan below.', 100);
      const plan = tr('{rows} rows across {sheets} worksheets. The file expires in one hour.')
        .replace('{rows}', number(preview.total_rows))
        .replace('{sheets}', String(preview.sheets.length));
      this.show(outcome('good', tr('Ready to import safely'), plan, importSummary(preview.summary)));
      this.offer('reset', 'commit');
      return;
    }
    this.offer('reset');
    // Asked only for the import of one menu; for a whole business the workbook goes on to the
    // corrections.
    if (scoped && workbook_mismatch) {
      this.progress(
        'Workbook belongs to a different menu',
        'Nothing was imported. Choose the matching importer or download the correct template.',
        100,
        true,
      );
      this.show(this.options.mismatched(job));
      return;
    }
    this.progress(
      'Corrections required',
      'Nothing was imported. Correct the listed workbook cells and validate again.',
      100,
      true,
    );
    this.show(corrections(base, job));
  }

  private async switch(): Promise<void> {
    // Both are copied first, because discard empties the job that switchTo needs. The check is
    // repeated after the wait, as the dialog may have been closed during it.
    const { job, file } = this;
    if (!job || !file || this.busy || !this.isCurrent()) return;
    await this.working(() => this.discard());
    if (this.isCurrent()) this.options.switchTo(job, file);
  }

  private async commit(): Promise<void> {
    const { job } = this;
    if (this.busy || !this.isCurrent() || job?.status !== 'validated') return;
    const button = this.part('[data-import="commit"]');
    button.textContent = tr('Importing…');
    this.progress('Importing the validated workbook…', 'All rows will commit together or roll back together.');
    // Set before the first wait, so a close at any moment of the request finds it on.
    this.committing = true;
    await this.working(async () => {
      try {
        const { data } = await api<ReplyTo<'POST /api/migration/{id}/commit'>>(
          `${this.options.target.base}/${encodeURIComponent(job.id)}/commit`,
          { method: 'POST', timeoutMs: COMMIT_MS },
        );
        this.committed(data);
      } catch (failure) {
        this.notCommitted(failure as Error);
      } finally {
        // Has to be off before the call to closed below, which would otherwise return at once and
        // neither discard nor reload.
        this.committing = false;
        button.textContent = tr('Import now');
      }
    });
    // Whoever closed the dialog meanwhile works on with what is there now.
    if (!this.form.isConnected) await this.closed();
  }

  /**
   * The job is used up, so it is dropped without a deletion. The flag, the new cache generation
   * and the notice come before the check for a current dialog, because the import counts even when
   * nobody is looking at it any more.
   */
  private committed({ total_rows, summary }: ImportResult): void {
    const { scoped } = this.options.target;
    this.job = undefined;
    this.unanswered = false;
    this.imported = true;
    beginCacheGeneration();
    toast(tr(scoped ? 'Import complete' : 'Migration imported successfully.'));
    if (!this.isCurrent()) return;
    this.progress(scoped ? 'Import complete' : 'Migration complete', 'All validated records were imported atomically.');
    const title = tr(scoped ? 'Import complete' : 'Migration imported successfully');
    this.show(outcome('good', title, `${number(total_rows)} ${tr('rows processed.')}`, importSummary(summary)));
    this.part('[data-import="reset"]').textContent = tr('Import another workbook');
    this.part('[data-import="cancel"]').textContent = tr('Close');
    this.offer('reset');
  }

  /** Only an answer tells that nothing was kept. Without one, a new check does: it tells new records from known ones. */
  private notCommitted(failure: Error): void {
    // After a refusal the job stays and commit is still on offer, so it can be tried again.
    // Without an answer commit is taken away, and validating first discards the job: it is marked
    // as possibly imported and not deleted.
    this.unanswered = !isRefusal(failure);
    const message = tr(failure.message);
    const left = tr(this.unanswered ? 'It may be imported already.' : 'No partial changes were kept.');
    // The dialog is gone or belongs to another outlet, so a notice is the place left to tell of
    // the failure.
    if (!this.isCurrent()) {
      toast(`${message} ${left}`, 'error');
      return;
    }
    this.part('.import-progress').hidden = true;
    const next = tr('Validate the workbook again: the plan then says what is still new.');
    this.show(outcome('bad', message, this.unanswered ? `${left} ${next}` : left));
    if (this.unanswered) this.offer('reset', 'validate');
  }
}
