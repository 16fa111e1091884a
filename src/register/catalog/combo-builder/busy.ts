import { type Builder, fail } from './builder';
import { refreshFooter } from './panel-footer';

/** While the builder waits for somebody's answer, it takes no presses and no keys. */
export async function whileBusy(builder: Builder, work: () => unknown): Promise<void> {
  builder.busy = true;
  refreshFooter(builder);
  try {
    await work();
  } catch (failure) {
    const { code, message } = failure as Error & { code?: string };
    if (code !== 'ADMIN_APPROVAL_CANCELLED') fail(builder, message);
  } finally {
    builder.busy = false;
    refreshFooter(builder);
  }
}
