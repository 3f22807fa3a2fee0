/*
 * Keeps the wording the same wherever a start fails because the activity has ended.
 */
import { appAlert } from '@/ui/dialogs/dialogs'

export const tellActivityIsOver = () => appAlert('活动已经结束', '这条路线暂时不能再出发，已经记录的旅程仍然保留。')
