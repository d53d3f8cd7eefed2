/*
 * Shows one page of a document's submissions as a table with a pager below. The columns are chosen
 * from the questions of the document's current version, and each row looks up its answers to them,
 * also where an older version asked the question. Creating, editing, e-mailing and going back are
 * raised as events, with the submission where a row's button was pressed; only paging is carried
 * out here.
 */
import clipboard from '@tabler/icons/outline/clipboard-text.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing } from 'lit-html';
import { config } from '../../config';
import { serverAddress, type PagedList } from '../../data';
import { isOn, kindOfQuestion, wordsOf, type Row } from '../../entity';
import { shortened } from '../../text';
import { avatar, emptyState, icon, NoActionPaginationView, reportFailure, View, wayBack } from '../../views';
import { fetchPage } from '../reading';
import { answerIn, questionsOf, versionWith, type Document, type Submission } from '../versions';

interface Options {
  document: Document;
  collection: PagedList<'Core.Submission'>;
  offersEmail: boolean;
  /**
   * Without this function every submission gets an Edit button.
   */
  mayEdit?(submission: Submission): boolean;
}

/** What has been submitted of one document, under the columns of its current version. */
export class DocumentSubmissionsLayout extends View<Options> {
  static override className = 'veska-documents';

  /**
   * Worked out once, when the view is made, and it needs the options that the base constructor has
   * set by then. Versions that arrive later do not change the columns.
   */
  private readonly columns = columnsOf(this.options.document);

  override template() {
    const { document, collection } = this.options;
    // An empty partial collection does not prove that nothing was submitted, so the text then
    // speaks of this device only.
    const nothingYet = collection.isPartial ? 'Nothing that was submitted is on this device.' : 'Nothing has been submitted yet.';
    return html`
      ${config.isApp ? nothing : wayBack(() => this.trigger('trigger:backDocumentSubmissionEvent'))}
      <header>
        <h1>${document.displayText}</h1>
        <button type="button" class="button veska-create-button" @click=${() => this.trigger('trigger:createDocumentSubmissionEvent')}>
          ${icon(plus)}Create new Document
        </button>
      </header>
      ${collection.length ? this.table() : emptyState({ text: nothingYet, picture: clipboard })}
      ${this.place('pager', () => this.pager())}`;
  }

  private pager() {
    const { collection } = this;
    const pager = new NoActionPaginationView({ collection, className: 'veska-document-management-pagination' });
    // Loads into the same collection that the table reads. Nothing awaits the press, so a failure
    // is reported here.
    return pager.on('veska:pagination:go', (page: number) => fetchPage(collection, page).catch(reportFailure));
  }

  private table() {
    return html`<div class="table-frame veska-document-management-list"><table class="veska-table">
      <thead><tr>
        ${this.columns.map(({ _question }) => html`<th scope="col">${_question.name}</th>`)}
        <th scope="col" class="commands">Commands</th>
      </tr></thead>
      <tbody>${this.collection.models.map(submission => this.row(submission))}</tbody>
    </table></div>`;
  }

  private row(submission: Submission) {
    const { document, offersEmail, mayEdit = () => true } = this.options;
    // Stays in step with the columns: a question without an answer leaves undefined in its place,
    // because the cells below are matched by index.
    const answers = this.columns.map(column => displayedAnswer(column, submission, document));
    const words = answers.flatMap(answer => (answer?.isGiven ? answer.words : []));
    // Tells apart buttons that look alike in every row. With the words "Kitchen" and "Room 4" the
    // label is "Edit Kitchen, Room 4"; where no answer has words, submission 12 gets "Edit
    // submission 12".
    const name = shortened(words.join(', '), 80) || `submission ${submission.id}`;
    const button = (text: string, className: string, event: string) => html`
      <button type="button" class="button small quiet ${className}" aria-label="${text} ${name}" data-id=${submission.id!}
        @click=${() => this.trigger(event, submission)}>${text}</button>`;
    return html`<tr>
      ${this.columns.map(({ _question }, at) => html`<td data-label="${_question.name}: ">${cellOf(answers[at])}</td>`)}
      <td class="commands">
        ${offersEmail ? button('Email', 'veska-email-button', 'trigger:emailDocumentSubmission') : nothing}
        ${mayEdit(submission) ? button('Edit', 'veska-edit-button', 'trigger:editDocumentSubmission') : nothing}
      </td>
    </tr>`;
  }
}

/**
 * Returns nothing where the submission has no answer to the question, and isGiven as false where
 * one is stored but empty.
 */
function displayedAnswer(column: Row, submission: Submission, document: Document) {
  const answer = answerIn(submission, column, document);
  if (!answer) return;
  // The kind is certain to be found, as columnsOf lets through only questions that have one.
  const { codec } = kindOfQuestion(column)!.question;
  const data = answer.get('data');
  const question = column._question;
  return { ...codec.getDisplayData(data, question), words: wordsOf(codec, data, question), isGiven: codec.checkAnswered(data) };
}

function cellOf(answer: ReturnType<typeof displayedAnswer>) {
  // An empty answer shows the text its codec has for that, and "N/A" stands where there is no
  // answer or no text.
  if (!answer?.isGiven) return html`<span class="quiet">${answer?.text ?? 'N/A'}</span>`;
  const { text, portrait } = answer;
  // A portrait of true asks for an avatar without a picture; any other value is a path to be made
  // into a server address.
  return portrait
    ? html`<span class="signer-name">${avatar(text, portrait === true ? null : serverAddress(portrait))}${text}</span>`
    : text;
}

/** The questions marked as columns, signatures first: they say whose submission it is. With none marked, the first questions tell the rows apart. */
function columnsOf(document: Document) {
  // If no version has the document's content area, there are no questions, and the table keeps
  // only its Commands column.
  const questions = questionsOf(versionWith(document, document.get('content_area_id'))).filter(one => one._question && kindOfQuestion(one));
  const marked = questions.filter(one => isOn(one._question.column));
  if (!marked.length) return questions.slice(0, 3);
  const isSignature = ({ _tile_type_id }: Row) => Number(_tile_type_id.type === 'CoreSignatureQuestionTile');
  // The sort is stable and works on a filtered copy, so the version's own order is untouched:
  // room, signature, date becomes signature, room, date.
  return marked.sort((one, other) => isSignature(other) - isSignature(one));
}
