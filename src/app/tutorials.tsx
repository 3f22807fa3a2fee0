export { TutorialsScreen as default } from '@/support/tutorials/TutorialsScreen'
