// A driver may have several phones, and a stage run belongs to one of them. This table says what becomes of this phone's
// track, by how far its run is and by what is heard of the other phones.

/** What the live track is to a run, on this phone. */
export type Phase =
  /** Nothing: a free recording, whatever stage is looked at. */
  | 'free'
  /** A check has begun it, and the stage waits for its start. */
  | 'checked'
  | 'driven'
  /** The drive has ended; the server may lack some of it. */
  | 'over'

/** What is heard of the run. */
export type News =
  /** No other phone has it. */
  | 'alone'
  /** Another one has begun it, and not ended it. */
  | 'elsewhere'
  /** Another one has driven it to its end since this phone was checked. */
  | 'finished'
  /** Another one has it, and the driver begins it anew on this one. */
  | 'apart'
  /** Nobody could say: no network, a server in trouble, a session that has ended. */
  | 'unknown'
  /** The server has given it to another phone, which drives it or has ended it. */
  | 'taken'
  /** The server has given it to another phone before the start on this one, and the other one is silent. */
  | 'abandoned'
  /** The organiser has ended it. */
  | 'ended'

export type Step =
  | 'nothing'
  /** The server may have the track. */
  | 'create'
  /** The points wait on the phone until somebody can say. */
  | 'wait'
  /** The driver says whether it is one run. Until then the points wait. */
  | 'ask'
  /** The stage isn't this track's to start any more: the next check begins another. */
  | 'uncheck'
  | 'end'
  /** The driver is asked, and the run then goes on under a track of its own. */
  | 'part'
  /** The stage isn't done, and the driver may come back to this phone. */
  | 'note'

/** A drive that has ended without an answer is a run of its own. */
const STEPS: Record<News, Record<Phase, Step>> = {
  alone: { free: 'create', checked: 'create', driven: 'create', over: 'create' },
  elsewhere: { free: 'create', checked: 'ask', driven: 'ask', over: 'create' },
  finished: { free: 'create', checked: 'uncheck', driven: 'wait', over: 'create' },
  apart: { free: 'create', checked: 'wait', driven: 'create', over: 'create' },
  unknown: { free: 'create', checked: 'wait', driven: 'wait', over: 'create' },
  taken: { free: 'nothing', checked: 'uncheck', driven: 'end', over: 'note' },
  abandoned: { free: 'nothing', checked: 'uncheck', driven: 'part', over: 'note' },
  ended: { free: 'nothing', checked: 'uncheck', driven: 'end', over: 'nothing' },
}

export const stepOn = (news: News, phase: Phase): Step => STEPS[news][phase]

/** Whether the server has to be asked first what the driver's other phones do. */
export const needsNews = (phase: Phase): boolean => STEPS.unknown[phase] === 'wait'
