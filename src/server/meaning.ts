import { isNetworkRequestError } from './apiRequest'
import { fieldsOf } from './readers'

/** What an answer of the server means for the request. What follows from it is the caller's. */
export type Meaning =
  /** The request has worked. */
  | 'done'
  /** Nobody has judged the request: the server wasn't reached, is in trouble, or said nothing. The same may work soon. */
  | 'later'
  /** Nobody has judged the request, and only a new sign-in helps. */
  | 'sign in'
  /** What was sent can't be taken, though perhaps a part of it can. */
  | 'faulty'
  /** What the request is about is over, or stands differently. */
  | 'closed'
  /** The server won't. Only the caller knows what a 403 or a 404 says there. */
  | 'refused'

const REFUSALS: Readonly<Record<number, Meaning>> = {
  400: 'faulty',
  401: 'sign in',
  408: 'later',
  409: 'closed',
  410: 'closed',
  413: 'faulty',
  422: 'faulty',
  425: 'later',
  429: 'later',
}

/** Takes an answer, or the failure that was made of one. */
export function meaningOf(answer: unknown): Meaning {
  const { ok, status } = fieldsOf(answer)
  if (ok === true) return 'done'
  if (isNetworkRequestError(answer)) return 'later'
  if (typeof status !== 'number') return 'refused'
  // A success that isn't what was asked for says nothing either.
  return status < 400 || status >= 500 ? 'later' : (REFUSALS[status] ?? 'refused')
}

/** Whether nobody has judged the request: it waits as without network, until the server or a new sign-in helps. */
export const isUnjudged = (answer: unknown): boolean => ['later', 'sign in'].includes(meaningOf(answer))

/** The status of what is closed for good. */
export const GONE = 410

/** For the calls to which the server says something of its own with one of these. */
export const isForbidden = (answer: unknown): boolean => fieldsOf(answer).status === 403
export const isConflict = (answer: unknown): boolean => fieldsOf(answer).status === 409
export const isNotFound = (answer: unknown): boolean => fieldsOf(answer).status === 404
/** Whether there is nothing, or nothing any more. */
export const isGone = (answer: unknown): boolean => isNotFound(answer) || fieldsOf(answer).status === GONE
