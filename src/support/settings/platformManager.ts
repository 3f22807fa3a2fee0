/** Platforms hand out devices of their own; those who look after them see the devices' pages. */
export const isPlatformManager = (role: string | null | undefined): boolean =>
  role === 'platform_admin' || role === 'event_organizer'
