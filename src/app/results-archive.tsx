export { ResultsArchiveScreen as default } from '@/results/archive/ResultsArchiveScreen'
