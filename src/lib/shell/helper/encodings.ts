import { escape } from '../../text';

export const nl2br = (text: string) => text.replace(/\r\n|\r|\n/g, '<br>');

export const isAlphaNumeric = (code: number) => /[a-z0-9]/i.test(String.fromCharCode(code));

/** Every character up to 255 that is no letter or digit, written by its code. */
export const hexEscapeString = (text: unknown, format = '&#x{{hex}};') =>
  String(text ?? '').replace(/[^\u0100-\uFFFF]/g, character => {
    const code = character.charCodeAt(0);
    return isAlphaNumeric(code) ? character : format.replace('{{hex}}', code.toString(16).padStart(2, '0'));
  });

export const encodeForHTML = escape;
export const encodeForHTMLAttribute = (value: unknown) => hexEscapeString(value);
