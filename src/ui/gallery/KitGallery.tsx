/*
 * Serves the whole gallery from the one route '/kit': its `page` parameter picks a sample page,
 * and without a known one the list of pages is drawn. A press on a page's row pushes the same
 * route with that parameter, so going back leads to the list. Most of the rows further down are
 * samples, but those for the appearance do apply the preference that is pressed.
 */
import { router } from 'expo-router'
import type { ComponentType } from 'react'
import { Text } from 'react-native'
import { usePageParams } from '@/ui/screen/pageParams'
import { APPEARANCE_OPTIONS } from '../palettes'
import { ListGroup, ListRow, listStyles, SettingsPage } from '../settingsKit'
import { appearancePreference, applyAppearancePreference } from '../theme'
import { CoverPieces } from './CoverPieces'
import { DetailPieces } from './DetailPieces'
import { FormPieces } from './FormPieces'
import { ScreenPieces } from './ScreenPieces'

/**
 * Each key is both the value of the `page` parameter and the React key of its row. A new entry
 * here is enough to get a row in the list and a page behind it.
 */
const PAGES: Record<string, { title: string; Page: ComponentType }> = {
  screen: { title: '页面组件', Page: ScreenPieces },
  covers: { title: '封面与页头', Page: CoverPieces },
  form: { title: '表单组件', Page: FormPieces },
  detail: { title: '详情页组件', Page: DetailPieces },
}

/** Shows every piece of the kits, one page for each kit; this first page is itself made of the settings kit. @public */
export function KitGallery() {
  // Without the parameter this is '', which is no key of PAGES, so the list is shown.
  const { page = '' } = usePageParams<'/kit'>()
  // The name comes from the route and may be unknown: 'form' gives FormPieces, while 'other' finds
  // no entry and `?.` turns that into undefined instead of throwing. The capital letter matters,
  // as JSX takes a lowercase name for a built-in element.
  const Page = PAGES[page]?.Page
  if (Page) return <Page />
  return (
    <SettingsPage title="组件一览" back="我的">
      <ListGroup title="组件">
        {Object.entries(PAGES).map(([name, { title }]) => (
          <ListRow
            key={name}
            label={title}
            icon="layers-outline"
            onPress={() => router.push({ pathname: '/kit', params: { page: name } })}
          />
        ))}
      </ListGroup>
      <ListGroup title="外观">
        {APPEARANCE_OPTIONS.map(({ value, label }) => (
          <ListRow
            key={value}
            label={label}
            value={value === appearancePreference ? '当前' : undefined}
            valueTone="ok"
            onPress={() => void applyAppearancePreference(value)}
          />
        ))}
      </ListGroup>
      <ListGroup title="列表行">
        <ListRow label="只有标签" />
        <ListRow label="带图标和数值" icon="cloud-upload-outline" value="12 条待上传" valueTone="warn" />
        <ListRow
          label="意见反馈"
          icon="chatbubble-ellipses-outline"
          value="已回复"
          valueTone="accent"
          dot
          onPress={() => {}}
        />
        <ListRow
          label="标签很长的一行，要换行显示而不是被截断，右边的内容留在原处"
          icon="map-outline"
          value="3 条"
          onPress={() => {}}
        />
        <ListRow label="服务器" value="数值很长，超过一半宽度就在末尾截断" />
        <ListRow label="退出登录" danger onPress={() => {}} />
      </ListGroup>
      <Text style={listStyles.note}>列表下面的小字说明：未同步的数据保存在本机，联网后会自动上传。</Text>
      <ListGroup>
        <ListRow label="没有标题的一组" value="" />
      </ListGroup>
    </SettingsPage>
  )
}
