export { ChatComponent } from './component';
export type { Conversation } from './host';
export type { Channel, Membership, Message, Participant } from './records';
export { isPerson } from './records';
export { WebsocketClient } from './websocket-client';
