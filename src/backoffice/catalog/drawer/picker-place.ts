import { html, type Markup, raw } from '../../../shared/page/html';
import { type Layer, openDialogLayer } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import type { Translate } from '../../../shared/screen/services';

interface PickerOptions {
  /** What the button that applies says. */
  apply?: string;
  wide?: boolean;
  /** Only × and Escape cancel. */
  reference?: boolean;
  className?: string;
  /** What was typed in it is only thrown away after a question. */
  isForm?: boolean;
  /** Stands at the left of the buttons. */
  aside?: Markup | false;
  onCancel?: () => void;
  /** After it has closed. */
  onApplied?: () => void;
}

/** The dialogs above the drawer in which something is chosen: one at a time. */
export class PickerPlace {
  private current: Layer | null = null;

  constructor(
    private readonly text: Translate,
    private readonly emit: () => void,
    private readonly onError: (message: string) => void,
  ) {}

  open(title: string, body: Markup, apply: (root: HTMLElement) => unknown, options: PickerOptions = {}): HTMLElement {
    this.close();
    const { text } = this;
    let isDone = false;
    const cancel = html`<button type="button" class="button" data-layer-close>${text('Cancel')}</button>`;
    const layer = openDialogLayer({
      host: dialogRoot(),
      tr: text,
      title,
      body,
      footer: html`${raw(options.aside)}${raw(!options.reference && cancel)}<button type="button" class="button primary" data-apply>${options.apply ?? text('Yes')}</button>`,
      className: `item-picker ${options.className ?? ''}`,
      wide: !!options.wide,
      isForm: !!options.isForm,
      focus: 'input',
      onClose: () => {
        const wasCurrent = this.current === layer;
        if (wasCurrent) this.current = null;
        if (wasCurrent && !isDone) options.onCancel?.();
      },
    });
    this.current = layer;
    const run = async () => {
      if (layer.isLocked()) return;
      try {
        // What is disabled can't be read any more: the work begins before the lock.
        const done = Promise.resolve(apply(layer.root));
        await done.finally(layer.lock());
        isDone = true;
        layer.close();
        this.emit();
        options.onApplied?.();
      } catch (failure) {
        this.onError((failure as Error).message);
      }
    };
    layer.root.querySelector('[data-apply]')!.addEventListener('click', () => void run());
    layer.root.addEventListener('submit', event => {
      event.preventDefault();
      void run();
    });
    return layer.root;
  }

  /** Whatever is open goes, as if it had never been there. */
  close(): void {
    const layer = this.current;
    this.current = null;
    layer?.close();
  }
}
