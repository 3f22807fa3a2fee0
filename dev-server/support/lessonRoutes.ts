/*
 * Serves the tutorials: a list, one lesson in detail, and the media both point to. itemOf shapes a
 * lesson the same way for the list, the detail and the related lessons. Addresses are built from
 * the origin of the request, so they lead back to the server the app has reached. Pictures and
 * sounds are generated on request, while the video is read from disk.
 */
import { readFileSync } from 'node:fs'
import { picture, Refusal } from '../wire/answers'
import { open, openOrSignedIn } from '../wire/routes'
import { drawLesson, LESSON_PICTURES } from './lessonPictures'
import { LESSON_GROUPS, LESSONS, type Lesson } from './lessons'
import { lengthOf, soundLesson } from './soundLesson'

/**
 * Falls back to __dirname where import.meta.dirname is not available. The file is read anew on
 * each call.
 */
const video = () => readFileSync(`${import.meta.dirname ?? __dirname}/media/first-boxes.webm`)
/**
 * Stated by hand and not read from the file, so it has to change together with the video.
 */
const VIDEO_S = 14

const MEDIA = '/media/lessons'

function itemOf(lesson: Lesson, origin: string) {
  const { id, kind, group, title, summary, placements, cover, minutes, images = [] } = lesson
  // Built only for audio lessons, since both the duration and the size are measured on the
  // finished sound. For other kinds it stays null and the values below fall through to the video
  // or to null.
  const sound = kind === 'audio' ? soundLesson() : null
  return {
    id,
    kind,
    title,
    summary,
    group_id: group,
    group_name: LESSON_GROUPS[group],
    placements,
    cover_url: cover ? `${origin}${MEDIA}/${cover}.png` : null,
    duration_s: sound ? Math.round(lengthOf(sound)) : kind === 'video' ? VIDEO_S : null,
    size_bytes: sound?.length ?? (kind === 'video' ? video().length : null),
    image_count: images.length,
    reading_minutes: minutes ?? null,
    revision: 1,
    published_at: '2026-11-02T10:00:00+08:00',
  }
}

export const lessonRoutes = [
  openOrSignedIn('GET /api/v1/mobile/materials', { query: ['placement'] }, ({ query, origin }) => {
    const placement = query.get('placement')
    // Without a placement in the query every lesson is listed.
    const lessons = LESSONS.filter(({ placements }) => placement === null || placements.includes(placement))
    const items = lessons.map((lesson) => itemOf(lesson, origin))
    // A group stays in the answer even when the placement leaves it without items.
    const groups = Object.entries(LESSON_GROUPS).map(([id, name]) => ({
      id,
      name,
      items: items.filter((item) => item.group_id === id),
    }))
    return { groups, items }
  }),
  openOrSignedIn('GET /api/v1/mobile/materials/{id}', {}, ({ params, origin }) => {
    const lesson = LESSONS.find(({ id }) => id === params.id)
    if (!lesson) throw new Refusal(404, 'no such material')
    // In the article text, IMAGE:before-check becomes the full address of before-check.png through
    // this.
    const url = (name: string) => `${origin}${MEDIA}/${name}`
    return {
      ...itemOf(lesson, origin),
      body_md: lesson.body?.replace(/IMAGE:([\w-]+)/g, (_, name) => url(`${name}.png`)) ?? null,
      video_url: lesson.kind === 'video' ? url('first-boxes.webm') : null,
      audio_url: lesson.kind === 'audio' ? url('sounds.wav') : null,
      images: lesson.images?.map((name) => {
        // A name without a drawing yields an undefined width and height and does not throw.
        const { width, height } = LESSON_PICTURES[name] ?? {}
        return { url: url(`${name}.png`), thumb_url: null, width, height }
      }),
      related: LESSONS.filter((one) => one !== lesson && one.group === lesson.group).map((one) => itemOf(one, origin)),
    }
  }),
  open(`GET ${MEDIA}/first-boxes.webm`, {}, () => picture(video(), 'video/webm')),
  open(`GET ${MEDIA}/sounds.wav`, {}, () => picture(soundLesson(), 'audio/wav')),
  open(`GET ${MEDIA}/{name}.png`, {}, ({ params }) => {
    const drawing = drawLesson(params.name ?? '')
    if (!drawing) throw new Refusal(404, 'no such picture')
    return picture(drawing, 'image/png')
  }),
]
