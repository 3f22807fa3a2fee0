/** The tracks of stages that come before photos. Whoever drives stages keeps this true. */
export const stageTracks = {
  /** They still have waypoints to send. */
  waiting: [] as string[],
}
