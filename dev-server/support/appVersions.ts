interface OfferedUpdate {
  update: 'none' | 'remind' | 'force'
  versionName: string
  versionCode: number
}

/** What the server knows of the app's versions. */
export class AppVersions {
  offered: OfferedUpdate = { update: 'none', versionName: '1.18.0', versionCode: 85 }
  /** Phones on which the app was opened for the first time. */
  firstOpens = 0

  offer(update: OfferedUpdate['update']): void {
    const isNew = update !== 'none'
    this.offered = { update, versionName: isNew ? '1.19.0' : '1.18.0', versionCode: isNew ? 86 : 85 }
  }
}
