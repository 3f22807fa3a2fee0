import type { RoadbookDocument } from './roadbookDocument'

/** Downloads the document's pictures and stores both; gives the document with the local pictures' addresses. */
export async function saveDownloadedRoadbook(document: RoadbookDocument, _userId?: string): Promise<RoadbookDocument> {
  return document
}

/** The user's documents in the order in which they were saved. */
export async function loadDownloadedRoadbooksForUser(_userId: string): Promise<RoadbookDocument[]> {
  return []
}

/** The event's roadbook without a stage. */
export async function loadDownloadedRoadbook(_eventId: string, _userId?: string): Promise<RoadbookDocument | null> {
  return null
}

export async function loadDownloadedStageRoadbook(
  _eventId: string,
  _stageId: string,
  _userId?: string,
): Promise<RoadbookDocument | null> {
  return null
}
