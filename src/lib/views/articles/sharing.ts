/*
 * Shows a round button for each network that the tile options switch on, and opens that network's
 * share dialog on a click. The table of networks ties together the service to open, the flag that
 * shows the button and the code under which an article keeps its prepared message. Text and link
 * are worked out when a button's view is made, not on the click.
 */
import facebook from '@tabler/icons/outline/brand-facebook.svg?raw';
import google from '@tabler/icons/outline/brand-google.svg?raw';
import linkedin from '@tabler/icons/outline/brand-linkedin.svg?raw';
import pinterest from '@tabler/icons/outline/brand-pinterest.svg?raw';
import twitter from '@tabler/icons/outline/brand-twitter.svg?raw';
import { html } from 'lit-html';
import { openShareDialog, type ShareService } from '../../../platform/sharing';
import { serverAddress } from '../../data';
import { isOn } from '../../entity';
import { icon } from '../icon';
import { View } from '../view';
import { pathOf, type Article, type ArticleDisplay } from './article';

interface Network {
  service: ShareService;
  name: string;
  /**
   * Compared with `social_network` of an article's messages.
   */
  code: number;
  option: keyof ArticleDisplay;
  picture: string;
}

/**
 * The order here is the order of the buttons.
 */
const networks: readonly Network[] = [
  { service: 'facebook', name: 'Facebook', code: 1, option: 'display_facebook', picture: facebook },
  { service: 'twitter', name: 'Twitter', code: 6, option: 'display_twitter', picture: twitter },
  { service: 'googlePlus', name: 'Google+', code: 2, option: 'display_google', picture: google },
  { service: 'linkedin', name: 'LinkedIn', code: 4, option: 'display_linkedin', picture: linkedin },
  { service: 'pinterest', name: 'Pinterest', code: 5, option: 'display_pinterest', picture: pinterest },
];

export class ArticleViewFrontendListTileMainArticleSocial extends View<{ article: Article; tileOptions?: ArticleDisplay }> {
  static override className = 'button-group';

  override template() {
    const { article, tileOptions = {} } = this.options;
    // The message is merged into the network's own fields, so the button needs no article.
    const button = (network: Network) =>
      new ArticleViewFrontentListTileMainArticleSocialIcon({ ...network, ...messageFor(article, network) });
    return networks.filter(({ option }) => isOn(tileOptions[option])).map(network => this.place(network, () => button(network)));
  }
}

export class ArticleViewFrontentListTileMainArticleSocialIcon extends View<Network & { text: string; url: string }> {
  override template() {
    const { service, name, picture, text, url } = this.options;
    return html`<button type="button" class="round" aria-label="Share on ${name}" @click=${() => openShareDialog(service, { text, url })}>
      ${icon(picture)}
    </button>`;
  }
}

/** A prepared message is some words, a blank and a link. */
function messageFor(article: Article, { code }: Network) {
  // The last message for a network wins. Codes may arrive as "6" or 6, hence the conversion before
  // comparing.
  const message = article._social_messages?.findLast(({ social_network }) => Number(social_network) === code)?.social_message;
  // Without a message the article's own address is shared, made absolute because it is opened from
  // another site.
  if (message === undefined) return { text: 'Check out this article', url: new URL(serverAddress(pathOf(article)), location.href).href };
  // In "Have a look example.org/b" the last blank is at 11, so the text is "Have a look" and the
  // link "example.org/b". Without a blank this is -1, and the slice from 0 takes the whole message
  // as the link.
  const blank = message.lastIndexOf(' ');
  const link = message.slice(blank + 1);
  // `Math.max` turns that -1 into 0 for an empty text; a slice to -1 would keep all but the last
  // character.
  return { text: message.slice(0, Math.max(blank, 0)), url: /https?:\/\//.test(link) ? link : `http://${link}` };
}
