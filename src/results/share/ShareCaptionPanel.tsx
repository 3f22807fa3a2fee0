/*
 * Shows captions for sharing a result, lets the user copy one and has a new batch written on
 * request. The latest stored batch is loaded first; one generated here takes its place for as long
 * as the panel stays mounted. The batch in use also decides whether the panel appears and whether
 * the button may be pressed. The position of the copied caption is kept beside it and has to be
 * cleared whenever the batch changes.
 */
import { useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native'
import { copyText } from '@/platform/otherApps/clipboard'
import { ErrorText } from '@/ui/ErrorText'
import { Glyph } from '@/ui/Glyph'
import { useLoaded } from '@/ui/loading/useLoaded'
import { Panel, palette, SecondaryButton } from '@/ui/screenKit'
import { useTask } from '@/ui/useTask'
import {
  fetchLatestShareCaptions,
  generateShareCaptions,
  NO_CAPTIONS,
  quotaLine,
  type ShareCaption,
  type ShareCaptions,
} from './shareCaptions'

interface ShareCaptionPanelProps {
  accessToken: string
  eventId: string
  /** Null for the total of the event. */
  stageId: string | null
}

/**
 * The key remounts the panel for another event or stage, which drops the written batch and the
 * copied mark of the one before. A new access token alone keeps both.
 */
export const ShareCaptionPanel = (props: ShareCaptionPanelProps) => (
  <Captions key={`${props.eventId} ${props.stageId}`} {...props} />
)

function Captions({ accessToken, eventId, stageId }: ShareCaptionPanelProps) {
  const latest = useLoaded(
    `share-captions ${eventId} ${stageId}`,
    () => fetchLatestShareCaptions(accessToken, eventId, stageId),
    '',
  )
  // Null until a batch has been generated here; from then on it hides the loaded one.
  const [written, setWritten] = useState<ShareCaptions | null>(null)
  // A position in the current batch, not a caption, so it means nothing once the batch is
  // replaced.
  const [copied, setCopied] = useState<number | null>(null)
  const writing = useTask('配文生成失败，请稍后再试。')

  // A generated batch comes first, then the loaded one. Null stands for still loading, while a
  // failed load falls back to NO_CAPTIONS, so the panel doesn't wait for ever.
  const batch = written ?? latest.data ?? (latest.error === null ? null : NO_CAPTIONS)
  // Covers both cases: nothing is drawn while loading, nor when the batch says that captions are
  // not available.
  if (!batch?.available) return null
  const isEmpty = batch.captions.length === 0
  const quota = quotaLine(batch)

  const write = () => {
    // Cleared before the request: if the third caption was copied, position 2 would otherwise mark
    // the third caption of the new batch as copied.
    setCopied(null)
    // The batch on show stays until setWritten gets the new one, so a failure leaves the old
    // captions readable above the error.
    void writing.run(() => generateShareCaptions(accessToken, eventId, stageId, batch), setWritten)
  }
  // A failed copy is swallowed and sets no mark. Without the second handler it would be an
  // unhandled rejection, as the press handler drops the promise.
  const copy = (text: string, position: number) =>
    copyText(text).then(
      () => setCopied(position),
      () => {},
    )

  // The button is off while a batch is being written and when remainingToday is 0 or less. Null
  // there doesn't block it, and the label puts writing before empty, so a first batch in progress
  // doesn't still offer to fetch one.
  return (
    <Panel title="朋友圈配文" icon="chatbubble-ellipses-outline">
      {isEmpty ? (
        <Text style={styles.body}>AI 按这份成绩写 5 种风格的配文，挑一条复制，配上成绩图去发朋友圈。</Text>
      ) : null}
      {batch.captions.map((caption, position) => (
        <Caption
          key={caption.style + caption.text}
          caption={caption}
          isCopied={position === copied}
          onCopy={() => copy(caption.text, position)}
        />
      ))}
      <SecondaryButton
        icon={isEmpty ? 'sparkles-outline' : 'refresh-outline'}
        label={writing.busy ? 'AI 正在写…' : isEmpty ? '获取朋友圈配文' : '换一批'}
        disabled={writing.busy || (batch.remainingToday !== null && batch.remainingToday <= 0)}
        onPress={write}
      />
      {writing.busy ? (
        <View style={styles.busy}>
          <ActivityIndicator size="small" color={palette.accent} />
          <Text style={styles.muted}>大约需要几秒…</Text>
        </View>
      ) : null}
      <ErrorText text={writing.error} />
      {copied === null ? null : (
        <Text role="status" style={styles.done}>
          已复制，打开微信发朋友圈时粘贴即可。
        </Text>
      )}
      {quota ? <Text style={styles.muted}>{quota}</Text> : null}
    </Panel>
  )
}

/**
 * The row keeps no state of its own. The panel holds the single copied position, so copying one
 * caption takes the mark off another.
 */
interface CaptionProps {
  caption: ShareCaption
  isCopied: boolean
  onCopy: () => void
}

function Caption({ caption: { style, text }, isCopied, onCopy }: CaptionProps) {
  // Shared by glyph and label, so that both change together.
  const color = isCopied ? palette.successText : palette.accentText
  return (
    <View style={styles.caption}>
      <View style={styles.captionHead}>
        <Text style={styles.style}>{style}</Text>
        <Pressable role="button" aria-label={`复制「${style}」这条`} onPress={onCopy} style={styles.copy}>
          <Glyph name={isCopied ? 'checkmark' : 'copy-outline'} size={14} color={color} />
          <Text style={[styles.copyLabel, { color }]}>{isCopied ? '已复制' : '复制'}</Text>
        </Pressable>
      </View>
      <Text selectable style={styles.text}>
        {text}
      </Text>
    </View>
  )
}

/**
 * The copy control keeps at least 44 by 44 points, as its small glyph and text alone would be hard
 * to hit.
 */
const styles = StyleSheet.create({
  body: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
  caption: { paddingHorizontal: 12, paddingBottom: 12, borderRadius: 14, backgroundColor: palette.surfaceRaised },
  captionHead: { minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  style: {
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 6,
    fontSize: 11,
    lineHeight: 16,
    fontWeight: '700',
    color: palette.accentText,
    backgroundColor: palette.accentSoft,
  },
  copy: { minWidth: 44, minHeight: 44, flexDirection: 'row', alignItems: 'center', justifyContent: 'flex-end', gap: 4 },
  copyLabel: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
  text: { fontSize: 14, lineHeight: 22, color: palette.text },
  busy: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  muted: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  done: { fontSize: 13, lineHeight: 19, color: palette.successText },
})
