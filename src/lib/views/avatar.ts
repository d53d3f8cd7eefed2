import { html, nothing } from 'lit-html';

/** A person's picture, or their initials in a colour that is always the same for that name. */
export function avatar(name: string, picture?: string | null) {
  return html`
    <i class="avatar" aria-hidden="true" style=${`--turn:${hueOf(name)}`}>
      ${initialsOf(name)}${picture ? html`<img src=${picture} alt="" loading="lazy">` : nothing}
    </i>`;
}

const hueOf = (name: string) => [...name].reduce((sum, letter) => sum + letter.charCodeAt(0) * 7, 0) % 360;

function initialsOf(name: string) {
  const [first = '', ...others] = name
    .trim()
    .split(/\s+/)
    .map(([letter]) => letter);
  return (first + (others.at(-1) ?? '')).toUpperCase();
}
