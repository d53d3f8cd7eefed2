import chevronLeft from '@tabler/icons/outline/chevron-left.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../../views';
import '../admin.css';
import './submissions.css';

export interface Titled {
  title: string;
  /** The line under the title: whose submissions these are. */
  about?: string;
  back(): void;
}

export const titleBar = ({ title, about, back }: Titled, commands: unknown = nothing) => html`
  <header class="submissions-title">
    <div><h1>${title}</h1><p>${about}</p></div>
    ${commands}
    <button type="button" class="button quiet veska-back-button" @click=${() => back()}>${icon(chevronLeft)}Back</button>
  </header>`;
