/*
 * Shows a signed-in user which data has reached the server and which is still on the phone. The
 * phone's own state and the server's list of tracks meet in buildSyncOverview, whose groups become
 * one card each. judgeSync draws the verdict for the summary on top from that overview and the
 * explore state, which has a card of its own. The server's list is fetched again whenever the set
 * of unsent journeys changes.
 */
import { useEffect, useRef } from 'react'
import { Text } from 'react-native'
import { fetchServerTracks } from '@/capture/serverTracks'
import { useMyEvents } from '@/events/useMyEvents'
import { now } from '@/platform/clock'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { SignedInOnly } from '@/ui/SignedInOnly'
import { SectionLabel } from '@/ui/screenKit'
import { listStyles, SettingsPage } from '@/ui/settingsKit'
import { useTask } from '@/ui/useTask'
import type { ExploreSync } from './localSync'
import { SyncSummary } from './SyncSummary'
import { buildSyncOverview, leftoverNote, type SyncGroup, type SyncTrackRow } from './syncOverview'
import { type Mark, SyncCard, SyncItem } from './syncPieces'
import { judgeSync } from './syncVerdict'
import { useLocalSync } from './useLocalSync'

/** Per event: what the server has, and what is still on the phone. */
export const DataSyncScreen = () => (
  <SignedInOnly notice="登录后查看你的数据是否都已到服务器。">{(user) => <DataSync user={user} />}</SignedInOnly>
)

function DataSync({ user }: { user: SignedInUser }) {
  // Empty until the phone's data has been read. Until then there is no overview, and the summary
  // gets a null verdict.
  const local = useLocalSync(user.userId)
  // The phone may have none yet, and everything here stands under its event.
  useMyEvents(user)
  const server = useLoaded('tracks', () => fetchServerTracks(user.accessToken), '服务器那边的同步情况没取到。')
  const { busy: isSending, run } = useTask('')
  // Doesn't wait for the server: the overview is built from the phone's data even while the list
  // of tracks is loading or couldn't be fetched.
  const overview = local && buildSyncOverview({ ...local, now: now(), serverTracks: server.data })
  const explore = local?.explore

  // What has arrived by itself meanwhile is on the server's list only now.
  const { reload } = server
  // Joined to a string so that the effect compares contents: a new array with the same ids causes
  // no reload, while "a b" turning into "b" does.
  const unsent = local?.journeys.map(({ trackId }) => trackId).join(' ')
  const unsentBefore = useRef(unsent)
  useEffect(() => {
    // Undefined means the phone hadn't been read before, so its first answer is no change. An
    // empty string is a real value: going from "a" to nothing unsent must reload.
    if (unsentBefore.current !== undefined && unsentBefore.current !== unsent) reload()
    unsentBefore.current = unsent
  }, [unsent, reload])

  // The sending code is loaded only when it is asked for.
  const send = () => run(async () => (await import('./sendEverything')).sendEverything(user))

  return (
    <SettingsPage title="数据同步" back="我的">
      <SyncSummary
        verdict={overview && local ? judgeSync(overview, local.explore) : null}
        isSending={isSending}
        onSend={send}
      />
      {explore?.routeName ? <ExploreCard explore={explore} /> : null}
      {server.error ? <Text style={listStyles.note}>{server.error}</Text> : null}
      {overview && overview.groups.length > 0 ? <SectionLabel>按行程</SectionLabel> : null}
      {overview?.groups.map((group) => (
        <GroupCard key={group.key} group={group} />
      ))}
      <Text style={listStyles.note}>只列最近 90 天的行程；已同步的数据以服务器收到的为准。</Text>
    </SettingsPage>
  )
}

const JOURNEY_LABELS = { finished: '旅程已结束', paused: '旅程已暂停', running: '旅程进行中' }

function ExploreCard({ explore }: { explore: ExploreSync }) {
  const { routeName, status, lastError, waiting, failed } = explore
  // Refused records are named apart from the waiting ones, and only if there are some.
  const refused = failed > 0 ? `；${failed} 条需处理，原始数据仍保留在手机` : ''
  // Without a status the journey is labelled as finished and the roadbook line is left out. The
  // mark counts refused records as well: nothing waiting but one refused is still `pending`.
  return (
    <SyncCard title={`${routeName} · 探索`}>
      {status ? <SyncItem mark="done" label="离线路书" note="出发时的路书与规则已保存在手机" /> : null}
      <SyncItem
        mark={waiting.total + failed > 0 ? 'pending' : 'done'}
        label={JOURNEY_LABELS[status ?? 'finished']}
        note={`${waiting.points} 条轨迹、${waiting.photos} 张照片、${waiting.records} 条记录待补传${refused}`}
      />
      {lastError ? <Text style={listStyles.note}>{lastError}</Text> : null}
    </SyncCard>
  )
}

/**
 * A Record over the states, so each of them must have both a mark and a word.
 */
const TRACK_STATES: Record<SyncTrackRow['state'], { mark: Mark; word: string }> = {
  synced: { mark: 'done', word: '已同步' },
  pending: { mark: 'pending', word: '待补传' },
  running: { mark: 'running', word: '进行中' },
  incomplete: { mark: 'warning', word: '没有收全' },
}

function GroupCard({ group }: { group: SyncGroup }) {
  const { name, span, roadbooks, tracks, refused } = group
  const leftover = leftoverNote(group)
  // `roadbooks` is either the word `missing`, which brings a warning, or a list; an empty list
  // adds no line. Refused items come last, each with its reason and help.
  return (
    <SyncCard title={name} span={span}>
      {roadbooks === 'missing' ? (
        <SyncItem mark="warning" label="离线路书 · 未下载" note="出发前在有信号的地方打开一次活动，会自动下载" />
      ) : (
        roadbooks.map(({ label, note }) => <SyncItem key={label + note} mark="done" label={label} note={note} />)
      )}
      {tracks.map(({ key, label, date, state, note }) => (
        <SyncItem key={key} {...TRACK_STATES[state]} label={label} note={date ? `${date} · ${note}` : note} />
      ))}
      {leftover ? <SyncItem mark="pending" label="过点记录 · 照片" note={leftover} word="待补传" /> : null}
      {refused.map(({ key, label, reason, help }) => (
        <SyncItem key={key} mark="warning" label={label} note={reason} help={help} word="需处理" />
      ))}
    </SyncCard>
  )
}
