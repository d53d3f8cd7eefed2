export interface Transfer {
  direction: 'upload' | 'download';
  loaded: number;
  /** 0 where nobody can tell, as of a compressed answer. */
  total: number;
}

export interface Outgoing {
  method: string;
  headers: { [name: string]: string };
  body?: string | FormData | Blob;
  signal?: AbortSignal;
  /** For an answer that is only handed on: copying megabytes into this thread would hold up the screen. */
  asBlob?: boolean;
}

/** In ms: the longest that a request may take. */
const timeout = 600_000;

/** Answers like `fetch`, which cannot tell how far an upload has come. */
export function sendWithProgress(address: string, outgoing: Outgoing, report?: (transfer: Transfer) => void) {
  const { method, headers, body, signal, asBlob } = outgoing;
  return new Promise<Response>((resolve, reject) => {
    const request = new XMLHttpRequest();
    const abort = () => request.abort();
    const follow =
      (direction: Transfer['direction']) =>
      ({ loaded, total }: ProgressEvent) =>
        report?.({ direction, loaded, total });
    request.open(method, address);
    request.timeout = timeout;
    request.responseType = asBlob ? 'blob' : 'arraybuffer';
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    if (body) request.upload.onprogress = follow('upload');
    request.onprogress = follow('download');
    request.onloadend = () => {
      signal?.removeEventListener('abort', abort);
      if (request.status) resolve(responseOf(request));
      else reject(new Error('The server was not reached'));
    };
    signal?.addEventListener('abort', abort);
    request.send(body);
  });
}

function responseOf(request: XMLHttpRequest) {
  const { status, statusText, response } = request;
  const lines = request.getAllResponseHeaders().matchAll(/^([^:\r\n]+): (.*)$/gm);
  const about = { status, statusText, headers: [...lines].map(([, name, value]): [string, string] => [name!, value!]) };
  if (response instanceof Blob) return new Response(response.size ? response : null, about);
  // Read where they are: a `Response` copies the bytes twice before, and of ten drawings that takes longer than all else here.
  const text = async () => new TextDecoder().decode(response);
  return Object.assign(new Response(null, about), { text, json: async () => JSON.parse(await text()) });
}
