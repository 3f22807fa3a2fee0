/** Photos come after the waypoints of their track. `execution/run/trackOwnership.ts` keeps this up to date. */
export const stageTracks = {
  waiting: [] as string[],
}
