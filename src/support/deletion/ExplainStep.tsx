/*
 * Shows what deleting the account entails and lets the user go on only after ticking the box. It
 * keeps no state: the tick and the step change belong to useDeletionRequest, the blockers come
 * with the server's status. An open registration holds the user here whatever is ticked.
 */
import { StyleSheet, Text, View } from 'react-native'
import { CHAT_ENABLED } from '@/server/buildFlags'
import { Checkbox } from '@/ui/formKit'
import { listStyles } from '@/ui/settingsKit'
import { palette } from '@/ui/theme'
import type { DeletionStatus } from './accountDeletion'
import { DangerButton } from './DangerButton'
import type { DeletionRequest } from './useDeletionRequest'

/**
 * The chat line depends on a build flag, so the list is fixed once the module is loaded. The texts
 * serve as React keys below and have to differ from one another.
 */
const CONSEQUENCES = [
  '报名信息、报名资料、旅程故事、照片会被删除；官网上已发布的投稿会下线',
  '已公布的成绩保留名次，姓名显示为「已注销用户」',
  ...(CHAT_ENABLED ? ['退出所有活动群，聊天记录不再能查看'] : []),
  '同一个手机号以后可以重新注册，但是新账号',
]

export function ExplainStep({
  deletionStatus: { blockers, coolingDays },
  byPassword,
  checked,
  toggleChecked,
  goToVerify,
}: DeletionRequest & { deletionStatus: DeletionStatus }) {
  const isBlocked = blockers.length > 0
  // Blockers take the place of the note on the cooling period: two events A and B read 「A、B」. The
  // box can still be ticked then, but the button stays disabled.
  return (
    <>
      <View style={styles.warning}>
        <Text role="heading" style={styles.title}>
          注销后无法恢复
        </Text>
        {CONSEQUENCES.map((line) => (
          <Text key={line} style={styles.line}>{`· ${line}`}</Text>
        ))}
      </View>
      {isBlocked ? (
        <Text style={styles.blocked}>
          {`你在「${blockers.join('、')}」还有报名（报名中或进行中），请先取消报名或联系组织方后再注销。`}
        </Text>
      ) : (
        <Text style={listStyles.note}>{`提交后有 ${coolingDays} 天冷静期，期间重新登录可以撤销。`}</Text>
      )}
      <Checkbox label="我已了解上述后果" checked={checked} onToggle={toggleChecked} />
      <DangerButton
        label={byPassword ? '下一步：确认密码' : '下一步：短信验证'}
        disabled={!checked || isBlocked}
        onPress={goToVerify}
      />
    </>
  )
}

const styles = StyleSheet.create({
  warning: {
    gap: 8,
    padding: 16,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.danger,
    backgroundColor: palette.surface,
  },
  title: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.dangerText },
  line: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  blocked: { marginHorizontal: 4, fontSize: 13, lineHeight: 20, color: palette.warningText },
})
