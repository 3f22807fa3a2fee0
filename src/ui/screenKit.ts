// What every screen is drawn with: its frame, buttons, cards and notices, and the colours.

export { AppScreen } from './screen/AppScreen'
export { ActionRow, PrimaryButton, SecondaryButton } from './screen/buttons'
export { CardRow, HeroCard, Panel } from './screen/cards'
export { InfoRow, SectionLabel, SectionTitle, SmallTag, StatTile, StatusTag } from './screen/facts'
export { EmptyState, LoginRequiredNotice } from './screen/notices'
export { CARD, PILL, palette } from './theme'
