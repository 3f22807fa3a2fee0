/** The tracks of stages that come before photos. Whoever drives stages keeps this true. */
export const stageTracks = {
  /** Its stage is being driven; nothing else may use the network then. */
  driven: null as string | null,
  /** They still have waypoints to send. */
  waiting: [] as string[],
}
