// For the requests that hosting pages and the operator's other features send by themselves. Code here sends with `lib/data`.
import type { Transfer } from '../../platform/http';
import { Refused, vent } from '../data';
import type { Row } from '../entity';
import { sessionHeaders } from './connection';
import { tellRefusal } from './failures';

export { requestToken } from './connection';
export { removeTokens } from './logout';
export { hasToken, tokenExpired } from './tokens';

/** Gives a request the headers of the session. */
export function ajaxBeforeSendHandler(request: Pick<XMLHttpRequest, 'setRequestHeader'>) {
  for (const [name, value] of Object.entries(sessionHeaders())) request.setRequestHeader(name, value);
}

/** Tells the person that a request has failed. */
export function xhrErrorHandler(_source: unknown, failed: { status: number; statusText?: string; responseJSON?: Row }) {
  tellRefusal(new Refused(failed.status, failed.responseJSON, failed.statusText));
}

/** The same for a failed promise, which names no source. */
export const xhrPromiseErrorHandler = (failed: Parameters<typeof xhrErrorHandler>[1]) => xhrErrorHandler(undefined, failed);

export const xhrDownloadProgressHandler = followTransfers('download');
export const xhrUploadProgressHandler = followTransfers('upload');

/** All transfers of one direction share a bar. */
function followTransfers(direction: Transfer['direction']) {
  const activity = { hasSpinner: false };
  const end = () => vent.trigger('trigger:request:end', activity);
  return ({ lengthComputable, loaded, total, target }: ProgressEvent) => {
    if (!lengthComputable) return;
    vent.trigger('trigger:request:progress', activity, { direction, loaded, total });
    if (loaded >= total) end();
    target?.addEventListener('loadend', end); // It may break off.
  };
}
