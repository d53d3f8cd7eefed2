import { device } from '../../../platform/device';
import { hostKeyboard, hostPicker, type HostKeyboard, type HostPicker } from '../../../platform/host-input';
import { dayOf, momentOf, timestampOf } from '../../entity';

interface Entry {
  input: HTMLInputElement;
  keyboardType?: string;
  enter(text: string): void;
}

/** The inputs that a keyboard or a picker of the host is open for, each with the way to close it. */
const open = /* @__PURE__ */ new WeakMap<HTMLInputElement, () => void>();

/** Opens what the host has for this kind of input. Without such a host the device's own keyboard serves. */
export function showKeyboard(entry: Entry) {
  if (open.has(entry.input)) return;
  const [keyboard, picker] = [hostKeyboard(), device.isNative ? undefined : hostPicker()];
  if (keyboard && entry.keyboardType) type(keyboard, entry, entry.keyboardType);
  else if (picker && entry.input.type === 'time') pickTime(picker, entry);
  else if (picker && entry.input.type === 'date') pickDate(picker, entry);
}

export function hideKeyboard(input: HTMLInputElement) {
  const close = open.get(input);
  open.delete(input);
  close?.();
}

function type(keyboard: HostKeyboard, { input, enter }: Entry, keyboardType: string) {
  open.set(input, () => {
    input.blur();
    keyboard.close();
  });
  // Such a keyboard marks its cursor with a bar.
  keyboard.open(input.value.replaceAll('|', ''), keyboardType, enter, () => hideKeyboard(input));
}

function pickTime(picker: HostPicker, entry: Entry) {
  const [hour = 0, minute = 0] = entry.input.value.split(':').map(Number);
  const { take, fail } = awaitPick(entry, picked => timestampOf(picked).slice(11, 16), 'TimePicker Error');
  picker.showTime(hour, minute, (...time) => take(new Date(2001, 0, 15, ...time)), fail);
}

function pickDate(picker: HostPicker, entry: Entry) {
  const start = momentOf(entry.input.value) ?? new Date();
  const { take, fail } = awaitPick(entry, dayOf, 'DatePicker Error');
  picker.showDate(start.getFullYear(), start.getMonth(), start.getDate(), (...day) => take(new Date(...day)), fail);
}

function awaitPick({ input, enter }: Entry, write: (picked: Date) => string, failure: string) {
  open.set(input, () => {});
  return {
    take(picked: Date) {
      enter(write(picked));
      open.delete(input);
    },
    fail(problem: unknown) {
      console.error(failure, problem);
      open.delete(input);
    },
  };
}
