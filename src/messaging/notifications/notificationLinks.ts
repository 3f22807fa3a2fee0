const LINKED = /[?&]notification_id=([0-9a-f-]{36})/i

/** The notice that a link names, as those in text messages do. */
export const linkedNotification = (url: string): string | null => LINKED.exec(url)?.[1] ?? null
