/*
 * Draws the public view of one race from a single event object, top to bottom: the phase, the
 * organizer, pinned notices, key facts, then sections for the basics, stages, groups, story and
 * remaining notices. No state is held here, and the one input besides the event is the clock, read
 * while rendering to tell the phase. Sections without content return null, so no empty frame
 * appears. Single facts without a value are handed to FactGrid and InfoRows as empty strings
 * instead.
 */
import { Fragment } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { compactSpan, dateRange, seatsLabel, shortDate } from '@/events/eventFormats'
import { raceTiming } from '@/events/eventGroups'
import type { PublicEventDetail } from '@/events/publicEvents'
import { now } from '@/platform/clock'
import { Banner, DetailSection, detailStyles, FactGrid, InfoRows } from '@/ui/detailKit'
import { CARD, palette } from '@/ui/theme'
import { OrganizerCard } from './OrganizerCard'

/**
 * Empty parts go before the joining, so a separator stands only between two parts that exist. With
 * a start and no end, the route is just the start; with neither it is '', which callers can test
 * as false.
 */
const joined = (parts: (string | null | undefined | false)[], separator = ' · ') =>
  parts.filter(Boolean).join(separator)

/** Everything that the public catalogue tells of a race, for the pages that show one. */
export function RaceIntro({ event }: { event: PublicEventDetail }) {
  // The two filters are exact opposites, so a notice shows once: pinned ones as banners above the
  // facts, the rest in the last section.
  const pinned = event.notices.filter((notice) => notice.pinned)
  const others = event.notices.filter((notice) => !notice.pinned)
  return (
    <>
      <PhaseBanner event={event} />
      {event.organizer ? <OrganizerCard organizer={event.organizer} /> : null}
      {pinned.map(({ title, content }) => (
        <Banner key={`${title}:${content}`} glyph="pin" title={title} body={content} />
      ))}
      <FactGrid items={factsOf(event)} />
      <DetailSection title="基本信息">
        <InfoRows
          rows={[
            { label: '地点', value: event.location ?? '' },
            { label: '起终点', value: joined([event.startLocation, event.endLocation], ' → ') },
            { label: '报名时间', value: dateRange(event.registrationStartTime, event.registrationEndTime) ?? '' },
          ]}
        />
      </DetailSection>
      <Stages event={event} />
      {event.groups.length > 0 ? (
        <DetailSection title="组别">
          {event.groups.map(({ groupName, description }) => (
            <TextBox key={groupName} title={groupName} text={description} />
          ))}
        </DetailSection>
      ) : null}
      <Story event={event} />
      {others.length > 0 ? (
        <DetailSection title="公告">
          {others.map(({ title, content }) => (
            <TextBox key={`${title}:${content}`} title={title} text={content} />
          ))}
        </DetailSection>
      ) : null}
    </>
  )
}

function PhaseBanner({ event }: { event: PublicEventDetail }) {
  // The phase is judged at the moment of rendering. No timer runs here, so an open page keeps its
  // banner until something renders it again.
  const { phase, daysLeft } = raceTiming(event, now())
  if (phase === 'ended') return <Banner tone="muted" title="已结束" body="成绩以组织方公布为准" />
  // Besides the end, handled above, registration is the one phase with a banner; any other phase
  // shows none.
  if (phase !== 'registering') return null
  const closes = shortDate(event.registrationEndTime)
  // Boolean(limit) below turns a limit of 0 or null into false, which joined drops. A bare "limit
  // &&" could yield the number 0, which joined's parameter type doesn't admit.
  const { participantLimit: limit } = event
  return (
    <Banner
      title={daysLeft === null ? '报名中' : `报名中 · 还剩 ${daysLeft} 天`}
      body={joined([closes && `截止 ${closes}`, Boolean(limit) && `限 ${limit} 人`])}
    />
  )
}

function factsOf(event: PublicEventDetail) {
  // The text of compactSpan is cut at ' · ': the first part becomes the value, the second the
  // label. 'A – B · 3 天' gives the label '3 天' and the value 'A–B'. Without a span the defaults
  // apply: an empty value under '日期'.
  const [span = '', days = '日期'] = compactSpan(event.startTime, event.endTime)?.split(' · ') ?? []
  // A stage of unknown length counts as 0, so the total covers the known ones: 12.4, null and 30.3
  // add up to 42.7, shown as '43 km'. A sum of 0 gives an empty value rather than '0 km'.
  const km = event.stages.reduce((sum, { distanceKm }) => sum + (distanceKm ?? 0), 0)
  return [
    { label: days, value: span.replace(' – ', '–') },
    { label: '赛段', value: event.stages.length > 0 ? `${event.stages.length} 段` : '' },
    { label: '总里程', value: km > 0 ? `${Math.round(km)} km` : '' },
    { label: '已加入', value: seatsLabel(event.participantCount, event.participantLimit) },
  ]
}

function Stages({ event: { stages } }: { event: PublicEventDetail }) {
  if (stages.length === 0) return null
  return (
    <DetailSection title="赛程" trailing={`${stages.length} 个赛段`}>
      <View style={styles.box}>
        {stages.map((stage, index) => {
          // Day and date are each optional. When both are missing the text is '', and the line
          // below the stage's name isn't drawn.
          const when = joined([Boolean(stage.stageDay) && `第 ${stage.stageDay} 天`, shortDate(stage.startTime)])
          return (
            <View key={`${stage.stageNo}:${stage.stageName}`} style={[styles.stage, index > 0 && styles.divided]}>
              <Text style={styles.code}>{stage.stageCode ?? `SS${stage.stageNo}`}</Text>
              <View style={styles.texts}>
                <Text style={styles.title}>{stage.stageName}</Text>
                {when ? <Text style={styles.line}>{when}</Text> : null}
              </View>
              {stage.distanceKm ? <Text style={styles.line}>{`${stage.distanceKm} km`}</Text> : null}
            </View>
          )
        })}
      </View>
    </DetailSection>
  )
}

/**
 * Shared by groups and notices. Without a text the box holds its title alone.
 */
const TextBox = ({ title, text }: { title: string; text: string | null }) => (
  <View style={[styles.box, styles.textBox]}>
    <Text style={styles.title}>{title}</Text>
    {text ? <Text style={styles.line}>{text}</Text> : null}
  </View>
)

function Story({ event: { introBlocks, description } }: { event: PublicEventDetail }) {
  // The plain description stands in for the blocks and is shown only when there are none, so the
  // two never appear together.
  if (introBlocks.length === 0 && !description) return null
  return (
    <DetailSection title="活动介绍">
      {introBlocks.length === 0 ? <Text style={detailStyles.paragraph}>{description}</Text> : null}
      {introBlocks.map(({ type, text, imageUrl, caption }, index) => {
        // The blocks have no ids, and never change their order.
        const key = `${type}:${index}`
        if (type === 'heading') {
          return (
            <Text key={key} role="heading" aria-level={3} style={styles.heading}>
              {text}
            </Text>
          )
        }
        if (type === 'text') {
          return (
            <Text key={key} style={detailStyles.paragraph}>
              {text}
            </Text>
          )
        }
        // Whatever is neither heading nor text is drawn as a picture, so a block of an unknown
        // type needs an imageUrl to be seen. The caption serves both as alternative text and as
        // the line below.
        if (!imageUrl) return null
        return (
          <Fragment key={key}>
            <Image source={{ uri: imageUrl }} alt={caption ?? ''} resizeMode="cover" style={styles.picture} />
            {caption ? <Text style={detailStyles.muted}>{caption}</Text> : null}
          </Fragment>
        )
      })}
    </DetailSection>
  )
}

/**
 * The flex of texts takes the width left between the code and the distance, and its minWidth of 0
 * lets a long stage name wrap instead of pushing the distance out.
 */
const styles = StyleSheet.create({
  box: { borderRadius: 16, ...CARD },
  textBox: { gap: 4, padding: 14 },
  stage: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 14, paddingVertical: 12 },
  divided: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: palette.border },
  code: { minWidth: 34, fontSize: 14, lineHeight: 20, fontWeight: '800', color: palette.accentText },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  line: { fontSize: 13.5, lineHeight: 20, color: palette.textMuted },
  heading: { marginTop: 4, fontSize: 16, lineHeight: 23, fontWeight: '800', color: palette.text },
  picture: { width: '100%', aspectRatio: 3 / 2, borderRadius: 14, backgroundColor: palette.surfaceRaised },
})
