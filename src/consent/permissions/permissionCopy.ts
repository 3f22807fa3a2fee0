/*
 * Holds the texts and icons with which `PermissionRationaleHost` explains a permission or says
 * that it is turned off.
 */
import type { GlyphName } from '@/ui/Glyph'
import type { PermissionKind } from './permissionRules'

interface PermissionTexts {
  /**
   * Set in front of 权限已关闭 to form the settings card's title, so it has to be a bare noun: 相册 gives
   * 相册权限已关闭.
   */
  name: string
  icon: GlyphName
  title: string
  /** What the permission is for, shown before the system asks. */
  body: string
  /**
   * A smaller line under the body; left out, the sheet draws nothing in its place.
   */
  note?: string
  /** What doesn't work without it, and where to give it after all. */
  denied: string
}

export const RECORDS_IN_FRONT_ONLY = '锁屏或切到别的 App 会中断记录。'

/**
 * The `Record` type makes the compiler demand an entry for each `PermissionKind`, so the host can
 * look one up without a fallback.
 */
export const PERMISSION_COPY: Record<PermissionKind, PermissionTexts> = {
  location: {
    name: '位置',
    icon: 'location-outline',
    title: '需要使用你的位置',
    body: '开始赛段后，Ranvik用你的位置记录轨迹、判断过点和计时；查看发车点时用来算离你多远；用工具（对时、里程表、规律赛、航向表、罗盘）时读卫星时间、里程和速度，只在本机计算、不上传。只在这些功能使用时获取。',
    note: `计时中请保持屏幕常亮；${RECORDS_IN_FRONT_ONLY}`,
    denied: '不打开定位就无法记录轨迹和成绩，也算不出离你多远。可以去系统设置里打开「Ranvik → 位置」。',
  },
  camera: {
    name: '相机',
    icon: 'camera-outline',
    title: '需要使用相机',
    body: '在路书执行途中拍摄沿途照片，留作旅程故事素材。只在你打开拍照时使用。',
    denied: '没有相机权限就不能拍沿途照片。可以去系统设置里打开「Ranvik → 相机」。',
  },
  photos: {
    name: '相册',
    icon: 'images-outline',
    title: '需要保存到相册',
    body: '把你拍的沿途照片和成绩分享图保存到手机相册。只写入，不读取你的相册。',
    denied: '没有相册权限就不能保存图片。可以去系统设置里打开「Ranvik → 照片」。',
  },
  notifications: {
    name: '通知',
    icon: 'notifications-outline',
    title: '允许Ranvik给你发通知？',
    body: '报名结果、发车时间、路书更新、组织方的通知会推送到你的手机，不发营销广告。可以在「我的 → 通知设置」里按类型关闭。',
    denied: '没有通知权限也能在「消息」里看到这些通知，只是不会提醒你。可以去系统设置里打开「Ranvik → 通知」。',
  },
}
