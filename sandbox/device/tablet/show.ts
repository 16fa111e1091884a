import type { DeviceRecord } from '../device-record';

/** Draws a record now and whenever it changes. */
export function show<Value>(record: DeviceRecord<Value>, view: (value: Value) => void): void {
  record.follow(view);
  void record.read().then(view);
}

/** A switch of the tray and what it stands for. */
export function connectSwitch<Value>(
  id: string,
  record: DeviceRecord<Value>,
  isOn: (value: Value) => boolean,
  change: (value: Value, on: boolean) => Value,
): void {
  const input = document.querySelector<HTMLInputElement>(`#${id}`)!;
  show(record, value => {
    input.checked = isOn(value);
  });
  input.addEventListener('change', () => record.change(value => change(value, input.checked)));
}
