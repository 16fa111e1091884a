const TIMES = 'input[type="time"], input[type="datetime-local"]';
/** Hours that clocks with AM and PM don't have, and the minutes behind them. */
const LATE = /^(00|2[0-3])([0-5]\d)$/;

/**
 * "20:30" is typed as four digits. A browser whose clock has AM and PM takes the 2 for the whole hour and makes 02:03 of
 * them; with the last one, the field holds what was typed.
 */
export function takeTypedTimes(): void {
  let typed = '';
  /** The time before these digits. */
  let former: string | undefined;
  for (const turn of ['focusin', 'pointerdown']) document.addEventListener(turn, () => (typed = ''), true);
  document.addEventListener(
    'keydown',
    event => {
      const { key } = event;
      const field = event.target as HTMLInputElement;
      if (!field.matches(TIMES) || /^[:.]$/.test(key)) return;
      typed = /^\d$/.test(key) ? typed + key : '';
      const [, hour, minute] = LATE.exec(typed) ?? [];
      const [, day = '', made] = /^(.+T)?(..:..)/.exec(field.value) ?? [];
      if (typed.length === 1) former = made;
      // Years and minutes have such digits, too. Only those of an hour have changed the time: "203" made 02:03 or 14:03.
      const isHour =
        made && (made !== former || !day)
          ? `${Number(made.slice(0, 2)) % 12}${made.slice(3)}` === typed.slice(0, 3)
          : field.type === 'time';
      if (!hour || !isHour) return;
      event.preventDefault();
      field.value = `${day}${hour}:${minute}`;
      for (const name of ['input', 'change']) field.dispatchEvent(new Event(name, { bubbles: true }));
    },
    true,
  );
}
