/*
 * Joins the time zone field to its clock preview and to two buttons that fill it, one from the
 * browser's settings and one from the device's position. Both buttons go through `choose`, whose
 * `input` event also runs `show`, so preview and validity follow without a call of their own.
 */
import type { ReplyTo, SentTo } from '../../../../shared/requests/service';
import { fieldIn } from '../../../../shared/screen/fields';
import { DEFAULT_TIME_ZONE, isTimeZone } from '../../../../shared/time/wall-clock';
import { toast } from '../../../../shell/dialogs/notices';
import { api } from '../../../../shell/request/request';
import { tr } from '../../../../shell/texts/language';
import { timeZoneSummary } from '../../../../shell/texts/time-zones';
import { withDevicePosition } from './device-position';

/** Shows what time it is in the zone that somebody types, and finds the zone by itself. */
export function bindTimeZone(form: HTMLFormElement): void {
  const zone = fieldIn(form, 'timezone');
  const preview = form.querySelector('[data-zone-preview]')!;
  const show = () => {
    preview.textContent = `${zone.value} · ${timeZoneSummary(zone.value)}`;
    // An empty text clears the error, and another one blocks the form from being submitted. An
    // empty box isn't reported here as a wrong zone.
    zone.setCustomValidity(!zone.value || isTimeZone(zone.value) ? '' : tr('Choose a valid time zone.'));
  };
  const choose = (name: string, done: string) => {
    zone.value = name;
    // The form notices that it has changed.
    zone.dispatchEvent(new Event('input', { bubbles: true }));
    toast(tr(done));
  };
  zone.addEventListener('input', show);
  show();

  form.querySelector('#use-device-timezone')!.addEventListener('click', () => {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
    choose(timeZone || DEFAULT_TIME_ZONE, 'Device time zone selected. Save changes to apply it.');
  });
  const detect = form.querySelector<HTMLButtonElement>('#detect-gps-timezone')!;
  // A zone is wide, so a rough position up to five minutes old will do, and the wait ends after 12
  // seconds.
  const roughly = { enableHighAccuracy: false, timeout: 12_000, maximumAge: 300_000 };
  detect.addEventListener(
    'click',
    () =>
      void withDevicePosition(detect, 'Detecting location…', roughly, async ({ latitude, longitude }) => {
        // withDevicePosition awaits this function, so a failed request ends in its error message
        // and the button is freed again.
        const { data } = await api<ReplyTo<'POST /api/timezone/resolve'>>('/api/timezone/resolve', {
          method: 'POST',
          body: JSON.stringify({ latitude, longitude } satisfies SentTo<'POST /api/timezone/resolve'>),
        });
        // The dialog was last checked before the request and may have closed during it.
        if (form.isConnected) choose(data.timezone, 'Time zone detected. Save changes to apply it.');
      }),
  );
}
