/*
 * Offers to turn a stage with published results into a story, passing the taps for writing and for
 * dismissing on to its owner.
 */
import { OfferCard } from '@/ui/OfferCard'
import type { StoryPrompt } from './storyPrompt'

interface StoryPromptCardProps {
  prompt: StoryPrompt
  onWrite: () => void
  onDismiss: () => void
}

export const StoryPromptCard = ({ prompt, onWrite, onDismiss }: StoryPromptCardProps) => (
  <OfferCard
    icon="book-outline"
    title={`${prompt.stageLabel} 成绩已公布`}
    text="把这一程写成故事：路线和过点都在，AI 先帮你起个稿"
    onPress={onWrite}
    onDismiss={onDismiss}
    dismissLabel="不再提醒"
  />
)
