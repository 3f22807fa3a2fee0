/*
 * Shows how far the car leans and pitches, and its altitude from air pressure or GPS. Sensor
 * readings come from a hook, while the zero tilt, the sea level pressure and the location come
 * from the tools store. The keys write the present tilt or a computed sea level pressure back to
 * that store, and the readings are then worked out again from the stored reference.
 */
import { StyleSheet, Text, View } from 'react-native'
import { TOOLS } from '../access/toolAccess'
import { useToolSession } from '../access/useToolSession'
import { correctedNow } from '../clock/clockStore'
import {
  Banner,
  ButtonRow,
  Panel,
  SessionNotice,
  Tile,
  TileRow,
  ToolButton,
  ToolPage,
  tp,
  useIsLandscape,
} from '../toolKit'
import { isToolFixFresh } from '../toolLocation'
import { useToolsStore } from '../toolsStore'
import { Gauge } from './Gauge'
import { inclineAngles, pressureAltitudeM, STANDARD_SEA_LEVEL_HPA, seaLevelPressureHpa } from './incline'
import { useInclineSensors } from './useInclineSensors'

/** Faster than this, a phone feels more than its tilt. */
const MOVING_MPS = 3

export function InclineScreen() {
  const session = useToolSession(TOOLS['/tools/incline'])
  const { tilt, pressureHpa, hasAccelerometer, hasBarometer } = useInclineSensors()
  const zero = useToolsStore(({ inclineZero }) => inclineZero)
  // In a garage no position takes back that the car was driven.
  const isMoving = useToolsStore(
    ({ location }) => isToolFixFresh(location, correctedNow()) && (location.speedMps ?? 0) > MOVING_MPS,
  )
  const isLandscape = useIsLandscape()
  const { setInclineZero } = useToolsStore.getState()
  // Without a tilt there are no angles, and the gauges show `--` instead of a false 0. The zero
  // key stores this same `tilt`, so right after it both angles are 0 until the phone moves against
  // that reference.
  const angles = tilt && inclineAngles(tilt, zero)
  return (
    <ToolPage
      title="倾角仪 / 海拔"
      scroll
      footer={
        <ButtonRow>
          <ToolButton label="取消校零" disabled={!zero} onPress={() => setInclineZero(null)} />
          <ToolButton
            label="校零（停在平地）"
            tone="primary"
            flex={1.4}
            disabled={!tilt}
            onPress={() => setInclineZero(tilt)}
          />
        </ButtonRow>
      }
    >
      <SessionNotice state={session} what="海拔" />
      {isMoving ? <Banner tone="warn" text="行驶中：加减速和颠簸会影响倾角，读数仅供参考" /> : null}
      {hasAccelerometer === false ? <Banner tone="bad" text="这台设备没有加速度计，量不了倾角" /> : null}
      {zero ? null : <Banner tone="warn" text="还没校零：按手机正竖着算。装好支架后停在平地点「校零」" />}
      <Panel style={isLandscape ? styles.beside : styles.above}>
        <Gauge label="侧倾" sides={['右侧低', '左侧低']} deg={angles?.rollDeg ?? null} />
        <View style={isLandscape ? styles.upright : styles.lying} />
        <Gauge label="前后倾" sides={['车头高（上坡）', '车头低（下坡）']} deg={angles?.pitchDeg ?? null} />
      </Panel>
      <Altitude pressureHpa={pressureHpa} hasBarometer={hasBarometer} />
      <Text style={styles.note}>
        倾角按「手机竖装、屏幕朝人」算。气压海拔的绝对值会随天气漂，隔几个小时用 GPS 海拔再校一次。
      </Text>
    </ToolPage>
  )
}

interface AltitudeProps {
  pressureHpa: number | null
  /**
   * Null is kept apart from false: the altitude tile uses GPS in both cases, but it says that
   * there is no barometer only on false.
   */
  hasBarometer: boolean | null
}

function Altitude({ pressureHpa, hasBarometer }: AltitudeProps) {
  // Null means that no calibration is set; the standard pressure then takes its place.
  const seaLevelHpa = useToolsStore((state) => state.seaLevelHpa)
  // An old altitude would calibrate against another mountain.
  const gpsAltitudeM = useToolsStore(({ location }) =>
    isToolFixFresh(location, correctedNow()) ? location.altitudeM : null,
  )
  const whole = (metres: number | null) => (metres === null ? '--' : String(Math.round(metres)))
  // A null result lets the tile fall back to the GPS altitude. Under the standard pressure, 900
  // hPa gives about 989 m.
  const fromPressure =
    hasBarometer && pressureHpa !== null ? pressureAltitudeM(pressureHpa, seaLevelHpa ?? STANDARD_SEA_LEVEL_HPA) : null
  const calibration = seaLevelHpa === null ? '未校准，按标准大气' : '已用 GPS 海拔校准'
  const source = hasBarometer ? calibration : '这台手机没有气压计'
  return (
    <>
      <TileRow>
        <Tile
          label={hasBarometer ? '气压海拔' : 'GPS 海拔'}
          value={whole(fromPressure ?? gpsAltitudeM)}
          unit="m"
          sub={hasBarometer === null ? undefined : source}
        />
        <Tile
          label="气压"
          value={pressureHpa?.toFixed(1) ?? '--'}
          unit="hPa"
          sub={`GPS 海拔 ${gpsAltitudeM === null ? '--' : `${whole(gpsAltitudeM)} m`}`}
        />
      </TileRow>
      {hasBarometer ? (
        <ToolButton
          compact
          flex={0}
          label="用 GPS 海拔校准气压海拔"
          disabled={pressureHpa === null || gpsAltitudeM === null}
          onPress={() => {
            // The key is disabled under the same condition; the check here also narrows both
            // values to numbers for the calculation.
            if (pressureHpa === null || gpsAltitudeM === null) return
            // Stores the sea level pressure that makes the present reading match the GPS altitude:
            // 900 hPa at 1000 m gives about 1014.65 hPa. From then on the pressure altitude starts
            // at 1000 m and follows the barometer.
            useToolsStore.getState().setSeaLevel(seaLevelPressureHpa(pressureHpa, gpsAltitudeM))
          }}
        />
      ) : null}
    </>
  )
}

const styles = StyleSheet.create({
  above: { gap: 16 },
  beside: { flexDirection: 'row', gap: 16 },
  lying: { height: 1, backgroundColor: tp.border },
  upright: { width: 1, backgroundColor: tp.border },
  note: { fontSize: 13.5, lineHeight: 20, color: tp.textMuted },
})
