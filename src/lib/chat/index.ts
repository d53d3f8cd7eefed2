export { ChatComponent } from './component';
export type { ChatHost, Conversation } from './host';
export type { Channel, Membership, Message, Messages, Participant } from './records';
export { isPerson } from './records';
export { WebsocketClient } from './websocket-client';
