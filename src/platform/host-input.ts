/** An on-screen keyboard of the host's own, as a kiosk has. */
export interface HostKeyboard {
  open(value: string, type: string, onValue: (value: string) => void, onClose: () => void): void;
  close(): void;
}

/** The host's own pickers. Months count from 0. */
export interface HostPicker {
  showTime(hour: number, minute: number, onPick: (hour: number, minute: number) => void, onError: (problem: unknown) => void): void;
  showDate(
    year: number,
    month: number,
    day: number,
    onPick: (year: number, month: number, day: number) => void,
    onError: (problem: unknown) => void,
  ): void;
}

declare global {
  /** A host that has them puts them here. Browsers and the phone shell have neither. */
  interface Window {
    hostKeyboard?: HostKeyboard;
    hostPicker?: HostPicker;
  }
}

export const hostKeyboard = () => window.hostKeyboard;
export const hostPicker = () => window.hostPicker;
