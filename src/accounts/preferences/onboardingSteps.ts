import { ofTable } from '@/server/readers'
import { MODE_DIMENSION, type TagDimension, type TagOptions } from './travelPreferences'

const ONBOARDING_COPY: Record<string, { question: string; hint: string }> = {
  [MODE_DIMENSION]: { question: '你平时怎么出行？', hint: '选几个常用的，给你推荐合适的路线和活动' },
  terrain: { question: '喜欢什么样的路？', hint: '挑最想去的，不用全选' },
  purpose: { question: '出门图什么？', hint: '挑最在意的几样' },
}

/** How long the onboarding looks before its questions are known. */
const USUAL_STEPS = 3

/** One question of the onboarding. */
export function onboardingStep(options: TagOptions | null, step: number) {
  const dimensions = options?.dimensions.filter((dimension) => dimension.inOnboarding) ?? []
  const count = dimensions.length
  const index = Math.max(0, Math.min(step, count - 1))
  const dimension = dimensions[index] ?? null
  const isLast = count > 0 && index === count - 1
  const copy = ofTable(ONBOARDING_COPY, dimension?.code ?? MODE_DIMENSION) ?? {
    question: `${dimension?.label}？`,
    hint: '挑几个就好，随时可以改',
  }
  return {
    /** What is asked about; null while nothing is loaded or nothing is to be asked. */
    dimension,
    /** From 0. */
    index,
    /** The number of progress bars. */
    total: count || USUAL_STEPS,
    isLast,
    eyebrow: dimension ? `${index + 1} / ${count} · ${dimension.label}` : '出行偏好',
    question: copy.question,
    hint: isLast && count > 1 ? '最后一步' : copy.hint,
    note: dimension ? noteFor(dimension, isLast) : '',
  }
}

function noteFor({ code, max }: TagDimension, isLast: boolean): string {
  if (isLast) return '和谁去、什么时候、多久、难度这些，以后在「我的 → 出行偏好」里慢慢补，不在这里问。'
  return code === MODE_DIMENSION
    ? '偏好只有你自己能看，活动组织方看不到；随时可以在「我的 → 出行偏好」修改。'
    : `选满 ${max} 个后，再点别的会提示先取消一个。`
}
