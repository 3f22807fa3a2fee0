export interface DeviceReport {
  device_id: string
  app_version: string | null
  os_version: string | null
  asset_no: string | null
}

const ASSETS = [
  { asset_no: 'RV-T-0101', device_type: 'tablet', model: 'Tab Active5', status: 'in_service' },
  { asset_no: 'RV-T-0102', device_type: 'tablet', model: 'Tab Active5', status: 'in_service' },
  { asset_no: 'RV-T-0103', device_type: 'tablet', model: 'Tab Active5', status: 'spare' },
  { asset_no: 'RV-T-0088', device_type: 'tablet', model: 'MatePad 11', status: 'repair' },
  { asset_no: 'RV-P-0021', device_type: 'phone', model: null, status: 'spare' },
  { asset_no: 'RV-S-0003', device_type: 'satellite_messenger', model: '北斗短报文终端', status: 'in_service' },
]

/** Bound to a tablet that isn't at hand, so that the list shows the state. */
const ELSEWHERE: DeviceReport = {
  device_id: 'dev-android-00000000000000aa',
  app_version: '1.17.0',
  os_version: '34',
  asset_no: 'RV-T-0102',
}

export class Devices {
  private reports = new Map([[ELSEWHERE.device_id, ELSEWHERE]])
  /** Each roadbook download that a phone reported. */
  downloads: Record<string, string | null>[] = []

  /** The last report of a phone. */
  report(deviceId: string): DeviceReport | undefined {
    return this.reports.get(deviceId)
  }

  /** An asset number belongs to the phone that named it last. */
  take(report: DeviceReport): void {
    for (const other of this.reports.values()) {
      if (report.asset_no && other.asset_no === report.asset_no) {
        this.reports.set(other.device_id, { ...other, asset_no: null })
      }
    }
    this.reports.set(report.device_id, report)
  }

  assetsFor(deviceId: string) {
    return ASSETS.map((asset) => {
      const holder = [...this.reports.values()].find((report) => report.asset_no === asset.asset_no)
      return { ...asset, bound: holder !== undefined, bound_to_this_device: holder?.device_id === deviceId }
    })
  }
}
