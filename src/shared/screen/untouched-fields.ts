/** What the form said before anybody touched it: until then, some go on filling themselves. */
export function untouchedFields<Fields>(form: HTMLFormElement, read: (form: HTMLFormElement) => Fields): () => Fields {
  // What can't be read yet counts as typed.
  const readSafely = () => {
    try {
      return read(form);
    } catch {
      return {} as Fields;
    }
  };
  let fields = readSafely();
  let isTouched = false;
  const note = ({ type, target }: Event) => {
    // What a browser's helper fills in comes without a press, and is there already. So is the tick of a screen reader.
    const isThere =
      type === 'input' || (type === 'click' && /^(checkbox|radio)$/.test((target as HTMLInputElement).type));
    if (!isTouched && !isThere) fields = readSafely();
    isTouched = true;
  };
  const place = form.closest('.modal') ?? form;
  for (const type of ['pointerdown', 'keydown', 'beforeinput', 'click', 'input'])
    place.addEventListener(type, note, { capture: true });
  return () => fields;
}
