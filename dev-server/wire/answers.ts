/** A refusal: the status and the reason that the app gets as `detail`. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly detail: string,
  ) {
    super(detail)
  }
}

/** An answer that isn't plain JSON with status 200. */
export class Answer {
  constructor(
    readonly status: number,
    readonly body: unknown,
    readonly headers: Record<string, string> = {},
  ) {}
}

export const picture = (bytes: Buffer | string, type: string): Answer =>
  new Answer(200, typeof bytes === 'string' ? Buffer.from(bytes) : bytes, {
    'content-type': type,
    'cache-control': 'public, max-age=3600',
  })
