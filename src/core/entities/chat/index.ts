export * from './chat-channel';
export * from './chat-channel-participant';
export * from './chat-device';
export * from './chat-message';
export * from './chat-participant';
