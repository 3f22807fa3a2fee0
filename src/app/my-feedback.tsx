export { MyFeedbackScreen as default } from '@/support/contact/MyFeedbackScreen'
