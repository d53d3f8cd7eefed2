// Answers that carry their content: files, drawings, signatures. It is stored percent-encoded, once.
import { isOn, type Id, type Row } from '../../../lib/entity';
import { codec, decoded, demand, encoded, noData, rowsIn } from './codec';

const noFile = { id: null, file: null, name: null, type: null, size: null };
const filesIn = (stored: unknown) => rowsIn(stored).filter(({ file, data }) => file || data);

export const files = codec<Row[]>({
  getData: stored => filesIn(stored).map(file => ({ ...file, data: decoded(file.data) ?? null })),
  setData(picked, { multiple }) {
    const storedForm = (file: Row) => ({ ...file, data: encoded(file.data) ?? false });
    // Several may have been picked before the question was made one for a single file.
    return isOn(multiple) || picked.length > 1 ? picked.map(storedForm) : storedForm(picked[0] ?? noFile);
  },
  getAttachments: stored => filesIn(stored).map(({ name, file, data }) => ({ name: name || file, file, data: decoded(data) })),
  checkAnswered: stored => filesIn(stored).length > 0,
});

/** The strokes as text, and the finished picture. */
export interface Strokes {
  json?: string | null;
  toUrl?: string | null;
}

function strokesIn(stored: unknown): Strokes {
  const { json, toUrl } = rowsIn(stored)[0] ?? {};
  return { json: decoded(json), toUrl: decoded(toUrl) };
}

/** A drawing's picture is stored as the markup of an image. Nothing of it is trusted but a PNG. */
function pictureOf(stored: unknown) {
  const data = decoded(rowsIn(stored)[0]?.toUrl)?.match(/data:image\/png;base64,[\w+/=]+/)?.[0];
  return data ? [{ data }] : [];
}

/** The bare background is stored as a drawing too, with an empty list of strokes. It is an answer only where somebody has left it so. */
const isDrawn = (stored: unknown) => /"strokes"\s*:\s*\[\s*\{|"unmarked"\s*:\s*true/.test(decoded(rowsIn(stored)[0]?.json) ?? '');

export const drawing = codec<Strokes>({
  getData: strokesIn,
  setData: ({ json, toUrl }) => ({ json: encoded(json) ?? {}, toUrl: encoded(toUrl) ?? {} }),
  getAttachments: stored => (isDrawn(stored) ? pictureOf(stored) : []),
  checkAnswered: isDrawn,
});

/** Somebody who signs. `entity` is the id of their record, which `_entity` holds, or their name as it was typed. */
export interface Signer {
  entity: Id;
  _entity?: Row;
  signature: Strokes;
}

/** With their signatures as they are stored: decoding megabytes takes long, and who only reads the names needs none. */
const storedSigners = (stored: unknown) =>
  rowsIn(stored)
    .filter(({ entity }) => entity && entity !== '0')
    .map(({ entity, _entity, signature }) => ({ entity, _entity: rowsIn(_entity)[0], signature }));

const signersIn = (stored: unknown): Signer[] =>
  storedSigners(stored).map(signer => ({ ...signer, signature: strokesIn(signer.signature) }));

function storedSigner({ entity, _entity, signature: { json, toUrl } }: Signer) {
  return { entity, ...(_entity && { _entity }), signature: { json: encoded(json) ?? null, toUrl: encoded(toUrl) ?? null } };
}

export const nameOfSigner = ({ entity, _entity }: Omit<Signer, 'signature'>) => String((_entity ? _entity.member_name : entity) || '-');

/** None of a name that was typed. */
function portraitOf({ _entity }: Omit<Signer, 'signature'>) {
  if (!_entity) return;
  const { file } = _entity?._member_id?._image_id ?? _entity?._member_id?._image ?? {};
  return file ? `/site/img/thumb_${encodeURIComponent(file)}` : true;
}

export const signatures = codec<Signer[]>({
  getData: signersIn,
  setData(given, { multiple }) {
    const signers = [given].flat(); // The record of a question for one signer holds that one.
    if (isOn(multiple)) return signers.map(storedSigner);
    return signers[0] ? storedSigner(signers[0]) : { entity: 0, _entity: [] };
  },
  validate: (signers, question) =>
    !(signers.length && signers.every(({ signature }) => signature.json || signature.toUrl)) && demand(question),
  getDisplayData(stored) {
    const signers = storedSigners(stored);
    if (!signers.length) return stored ? { text: '-' } : noData;
    const text = signers.map(nameOfSigner).join(', ');
    return Array.isArray(stored) ? { text } : { text, portrait: portraitOf(signers[0]!) };
  },
  getAttachments: stored =>
    storedSigners(stored).flatMap(signer =>
      pictureOf(signer.signature).map(picture => ({ ...picture, name: `Signature: ${nameOfSigner(signer)}` })),
    ),
  checkAnswered: stored => storedSigners(stored).length > 0,
});
