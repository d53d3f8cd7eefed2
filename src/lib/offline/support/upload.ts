/*
 * Packs a database from the device into a form, together with facts about the app, device and
 * user, and posts it. All checks and the export come before the device is kept awake, so a refusal
 * leaves nothing to release. A request that fails rejects to the caller.
 */
import { device } from '../../../platform/device';
import type { Transfer } from '../../../platform/http';
import { config } from '../../config';
import { Refused, respond } from '../../data';
import { timestampOf } from '../../entity';
import { getLogger } from '../../log';
import { session } from '../../session';
import type { Tables } from '../remote';

export interface Upload {
  /** "logs", or the site. */
  name: string;
  /** The name of its file on the device. */
  file: string;
  tables?: Tables;
  reasonForUpload?: string;
  onProgress?: ((transfer: Transfer) => void) | null;
}

export const onlyOnDevice = "Can't upload database from browser. Must be a device.";

/** Sends a database to the support team. Answers the address that it was passed on to, if the server names one. */
export async function uploadDatabase({ name, file, tables, reasonForUpload, onProgress }: Upload): Promise<string | null> {
  if (!device.isNative) throw new Refused(400, { message: onlyOnDevice });
  // A failed export is logged here instead of thrown. Missing `tables` and an empty export lead to
  // the 404 below.
  const content = await tables?.export().catch(problem => getLogger('VESKA.Database').warn(`${file} could not be read`, problem));
  if (!content) throw new Refused(404, { message: `Could not locate database ${file}` });

  const basic = { site: session.site, database: name, version: `${config.version} (${config.build})`, databaseLocation: `/${file}` };
  const form = new FormData();
  form.set('file', new Blob([content], { type: 'application/octet-stream' }), sentNameOf(file));
  form.set('info', JSON.stringify({ reasonForUpload, basic, device: device.info, user: session.user.toJSON() }));

  getLogger('VESKA.Database').trace(`Uploading ${name} database`);
  const letSleep = await device.keepAwake();
  // The response is a transfer too; only the sending half reaches `onProgress`.
  const options = { suppressSpinner: true, onProgress: (transfer: Transfer) => transfer.direction === 'upload' && onProgress?.(transfer) };
  // `finally` lets the device sleep again after a failed request as well.
  const response = await respond('POST', '/feature/core/core/uploadMobileAppDatabase', form, options).finally(letSleep);
  // An answer that is not JSON gives null, since the upload itself has succeeded by then.
  return response.json().then(
    answer => answer?.to ?? null,
    () => null,
  );
}

/**
 * For "main.db" on iOS at site "demo", without an email: `main_ios_demo__`, then the time and
 * `.sqlite`. The empty part keeps its underscore.
 */
const sentNameOf = (file: string) =>
  `${[
    file.replace(/\.db$/, ''),
    device.info.platform.toLowerCase(),
    session.site,
    session.user.get('email') ?? '',
    timestampOf().replace(' ', '_'),
  ].join('_')}.sqlite`;
