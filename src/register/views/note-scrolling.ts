import { $, $$ } from '../../shell/dom';

/** Notes how far the lists of a view are scrolled: they return there when it is drawn anew under the cashier's eyes. */
export function noteScrolling(): () => void {
  const host = $('#main-content')!;
  const scrolled = $$('*', host).filter(({ scrollTop, className }) => scrollTop > 0 && className);
  const places = scrolled.map(list => {
    const alike = host.getElementsByClassName(list.className);
    return { alike, place: [...alike].indexOf(list), top: list.scrollTop };
  });
  return () => {
    for (const { alike, place, top } of places) if (alike[place]) alike[place].scrollTop = top;
  };
}
