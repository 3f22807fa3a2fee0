import { UserAvatar } from '@/accounts/avatar/AvatarPicture'
import { parseAvatarView } from '@/accounts/avatar/avatarView'
import type { GroupMember } from './chatRecords'
import { WorkVehicleAvatar } from './WorkVehicleAvatar'

interface MemberAvatarProps {
  /** Absent for somebody who is in the group no more. */
  member?: GroupMember
  size: number
  fallbackName: string
  fallbackUserId: string
}

/** Who works for the event is drawn as their vehicle, everybody else with their own picture. */
export function MemberAvatar({ member, size, fallbackName, fallbackUserId }: MemberAvatarProps) {
  if (member?.serviceRole) return <WorkVehicleAvatar serviceRole={member.serviceRole} size={size} />
  return (
    <UserAvatar
      avatar={parseAvatarView(member?.avatar)}
      name={member?.nickname ?? fallbackName}
      userId={member?.userId ?? fallbackUserId}
      size={size}
    />
  )
}
