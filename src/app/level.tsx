export { LevelScreen as default } from '@/accounts/levels/LevelScreen'
