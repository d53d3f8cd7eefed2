import type { TileAdminExtension } from '../../../../lib/admin/tiles';
import type { RecordOf } from '../../../../lib/data';
import { reportFailure } from '../../../../lib/views';
import { orderRedirects } from '../../../people/redirect-administration';

export default {
  /** The form adds each new redirect at the end of its list. */
  afterEdit: tile => void orderRedirects(tile).catch(reportFailure),
} satisfies TileAdminExtension<RecordOf<'Core.LoginTile'>>;
