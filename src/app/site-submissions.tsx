export { SiteSubmissionsScreen as default } from '@/stories/submissions/SiteSubmissionsScreen'
