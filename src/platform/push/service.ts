export interface PushPayload {
  title?: string;
  message?: string;
  icon?: string;
  additionalData: {
    /** The name of an event, or what the product should open. */
    trigger?: string;
    url?: string;
    /** The app was in front when it came; otherwise somebody opened it from the tray. */
    foreground?: boolean;
    coldstart?: boolean;
  };
  /** Android may send the notification as JSON under "default.GCM" instead. */
  default?: string;
  'default.GCM'?: string;
}

export interface PushListeners {
  registration(data: { registrationId: string }): void;
  notification(payload: PushPayload): void;
  /** A person who allows no notifications is a "NotAllowedError", as in browsers. */
  error(problem: unknown): void;
}

export interface Push {
  /** Tells the system that a notification has been handled, where it wants to know. */
  finish?(): void;
  /** Shows a notification although the app is in front. */
  showLocally?(notification: { title: string; text: string; data: object }): Promise<void>;
  unregister(): Promise<void>;
}

/** Answers once the person has been asked for permission. The outcome goes to the listeners. */
export type PushService = (listeners: PushListeners) => Promise<Push>;
