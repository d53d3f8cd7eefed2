/*
 * Shows the signature pad and the drawing canvas empty, filled and read-only. `answer` makes a new
 * record per example with a JSON field for each control, and the strokes are computed here instead
 * of being recorded.
 */
import '../../entities';
import { DrawingCanvas, SignaturePad } from '../../lib/controls';
import { draft, recordOf } from '../../lib/data';
import { json } from '../../lib/entity';
import { group } from '../example';
import { posters } from '../posters';

const answer = (values = {}) => draft('Answer', { fields: { signature: json(), data: json({ label: 'Where is the leak?' }) } }, values);

/**
 * Loops that move right while their height shrinks, from a swing of 32 down to 9.75 at the last of
 * 90 points. The points are 12 apart in time.
 */
const scribble = Array.from({ length: 90 }, (_, step) => ({
  x: 40 + step * 3 + 14 * Math.cos(step / 2),
  y: 85 + (32 - step / 4) * Math.sin(step / 2),
  time: step * 12,
  pressure: 0.5,
}));
const pen = { penColor: 'black', dotSize: 0, minWidth: 0.5, maxWidth: 2.5, velocityFilterWeight: 0.7, compositeOperation: 'source-over' };
const signed = { json: JSON.stringify([{ ...pen, points: scribble }]) };

/**
 * 41 steps of 1/6 radian reach 6.67, a little past a full turn, so the ring closes. Its radii suit
 * the 600 by 300 plan: 0.09 × 600 and 0.18 × 300 are both 54.
 */
const ring = Array.from({ length: 41 }, (_, step) => ({ x: 0.7 + 0.09 * Math.cos(step / 6), y: 0.5 + 0.18 * Math.sin(step / 6) }));
const marker = { tool: 'marker', color: '#cb3594', size: 0.012, cap: 'round', join: 'round', miterLimit: 10 };
/**
 * A drawing is an object in percent-encoded JSON, whereas a signature is a plain JSON array. The
 * two values can't be swapped.
 */
const ringed = { json: encodeURIComponent(JSON.stringify({ aspectRatio: 2, strokes: [{ stroke: ring, ...marker }] })) };

const floorPlan = () => recordOf('Core.Image', { id: 4, file: 'floor.png', width: 600, height: 300, url: posters.floorPlan });

export const signatures = group({
  title: 'Signatures',
  note: 'SignaturePad',
  examples: {
    empty: () => new SignaturePad({ model: answer(), name: 'signature', signer: 'Leila Haddad', required: true }),
    signed: () => new SignaturePad({ model: answer({ signature: signed }), name: 'signature' }),
    'read-only': () => new SignaturePad({ model: answer(), name: 'signature', readonly: true }),
  },
});

export const drawings = group({
  title: 'Drawings',
  note: 'DrawingCanvas',
  examples: {
    'on a picture': () => new DrawingCanvas({ model: answer({ data: ringed }), name: 'data', background: floorPlan() }),
    empty: () => new DrawingCanvas({ model: answer(), name: 'data', label: 'Sketch', canvasHeight: 300 }),
    'read-only': () => new DrawingCanvas({ model: answer({ data: ringed }), name: 'data', background: floorPlan(), readonly: true }),
  },
});
