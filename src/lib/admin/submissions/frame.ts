/*
 * Draws the top that the submission screens share: the way back, the title with its line below,
 * and the caller's commands, if there are any.
 */
import { html, nothing } from 'lit-html';
import { wayBack } from '../../views';
import '../admin.css';
import './submissions.css';

export interface Titled {
  title: string;
  /** The line under the title: whose submissions these are. */
  about?: string;
  back(): void;
}

export const titleBar = ({ title, about, back }: Titled, commands: unknown = nothing) => html`
  ${wayBack(back)}
  <header class="submissions-title">
    <div><h1>${title}</h1><p>${about}</p></div>
    ${commands}
  </header>`;
