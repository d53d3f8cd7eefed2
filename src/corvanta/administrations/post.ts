import type { AdminExtension } from '../../lib/admin';
import { shrinkFeatureImage } from '../posts';
import { problemsOf } from '../posts/composer';
import type { Post } from '../records';

export default {
  /** The same picture and schedule will do as in the composer of staff. */
  async beforeCheck(post, stored) {
    await shrinkFeatureImage(post);
    post.checks = () => problemsOf(post, stored);
  },
} satisfies AdminExtension<Post>;
