export { RegistrationProfileScreen as default } from '@/events/registration/RegistrationProfileScreen'
