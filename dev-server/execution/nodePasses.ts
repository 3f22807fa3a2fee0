/*
 * Keeps in memory, for each track, the passes that were taken in, and answers each new pass with a
 * status. A pass goes through the roadbook check first and is then looked for among those held, so
 * a rejected one is neither kept nor noted as a conflict.
 */
import { itemIdOf } from '../events/roadbookRecord'
import type { Roadbook } from '../events/roadbooks'

export interface NodePass {
  roadbook_item_id: number
  seq_no: number
  waypoint_type: string | null
  pass_device_time: number
  lat: number
  lng: number
  accuracy_m: number | null
  distance_m: number | null
  match_source: string
  client_created_at: string
}

interface PassResult {
  roadbook_item_id: number
  status: 'accepted' | 'duplicate' | 'rejected'
  reason: string | null
}

/** The waypoints that phones have validated, by track. */
export class NodePasses {
  private byTrack = new Map<string, NodePass[]>()
  /** Passes that came again with another time: a fault of the app. */
  conflicts: NodePass[] = []

  /** In the order in which they came, each waypoint once. */
  of(trackId: string): NodePass[] {
    return this.byTrack.get(trackId) ?? []
  }

  store(trackId: string, passes: NodePass[], roadbook: Roadbook | undefined): PassResult[] {
    const held = this.of(trackId)
    // For a new track, of gives a fresh array that the map does not hold; without this line the
    // pushes below would be lost.
    this.byTrack.set(trackId, held)
    return passes.map((pass) => {
      const result = (status: PassResult['status'], reason: string | null = null) => ({
        roadbook_item_id: pass.roadbook_item_id,
        status,
        reason,
      })
      if (roadbook && pass.roadbook_item_id !== itemIdOf(roadbook, pass.seq_no)) {
        return result('rejected', '路书中没有这个航点。')
      }
      // Looked up before the push, so a first pass is accepted and a second in the same batch is a
      // duplicate. The pass held first stays as it is, even when the later one has another time.
      const known = held.find((one) => one.roadbook_item_id === pass.roadbook_item_id)
      if (!known) held.push(pass)
      else if (known.pass_device_time !== pass.pass_device_time) this.conflicts.push(pass)
      return result(known ? 'duplicate' : 'accepted')
    })
  }
}
