/*
 * Checks the body of a report on a chat group or message; the stored type is derived from that
 * same rule, so a field added to it reaches both, with the sender added.
 */
import { anyText, nullable, oneOf, optional, record, text, whole } from '../wire/rules'

const REASONS = ['ad', 'porn', 'abuse', 'illegal', 'fraud', 'group_name', 'other'] as const

export const report = record({
  target_type: oneOf('chat_group', 'chat_message'),
  im_group_id: text,
  reason: oneOf(...REASONS),
  detail: nullable(text),
  message_id: optional(text),
  message_seq: optional(nullable(whole(1))),
  content: optional(anyText),
  reported_user_id: optional(nullable(text)),
  reported_name: optional(nullable(text)),
})

export interface Report extends ReturnType<typeof report> {
  by: string
}
