import { draw, html } from '../../shared/page/html';

export const MAINTENANCE_MESSAGE =
  'Mohon maaf atas ketidaknyamanannya. Kami sedang meningkatkan sistem agar layanan lebih stabil. Silakan coba kembali setelah pemeliharaan selesai.';

let overlay: HTMLElement | null = null;

/** Covers the page. The notice stands in two languages, as nothing else of the page may be there to translate it. */
export function showNotice(checkAgain: () => Promise<void>): void {
  if (overlay || !document.body) return;
  overlay = document.createElement('div');
  overlay.id = 'kuvo-service-maintenance';
  overlay.lang = 'id';
  overlay.setAttribute('role', 'alertdialog');
  overlay.setAttribute('aria-modal', 'true');
  overlay.setAttribute('aria-labelledby', 'kuvo-service-maintenance-title');
  overlay.setAttribute('data-no-translate', '');
  draw(
    overlay,
    html`
      <div class="card maintenance-card">
        <p class="maintenance-brand"><img src="/assets/logo.svg" alt="" width="32" height="32">KuvoPOS</p>
        <section>
          <h1 id="kuvo-service-maintenance-title">Layanan KuvoPOS sedang dalam pemeliharaan</h1>
          <p>${MAINTENANCE_MESSAGE}</p>
        </section>
        <section lang="zh-CN">
          <h2>KuvoPOS 系统维护中</h2>
          <p>很抱歉给您带来不便。我们正在升级系统，以提供更稳定的服务。维护完成后，请重新尝试。</p>
        </section>
        <button type="button" class="button primary">Periksa kembali · 重新检查</button>
      </div>
    `,
  );
  document.body.append(overlay);
  const button = noticeButton();
  button?.addEventListener('click', async () => {
    button.disabled = true;
    await checkAgain();
    button.disabled = false;
    button.focus();
  });
  button?.focus();
}

export function removeNotice(): void {
  overlay?.remove();
  overlay = null;
}

/** Keeps clicks and keys from the page below the notice. */
export function guardInput(): void {
  const stop = (event: Event) => {
    if (!overlay || overlay.contains(event.target as Node)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    // Who works by keyboard must find the way back to the notice.
    noticeButton()?.focus();
  };
  for (const type of ['click', 'keydown', 'keypress']) document.addEventListener(type, stop, true);
}

function noticeButton(): HTMLButtonElement | null {
  return overlay?.querySelector('button') ?? null;
}
