export { JourneysScreen as default } from '@/discover/journeys/JourneysScreen'
