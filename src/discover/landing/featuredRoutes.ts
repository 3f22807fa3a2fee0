/*
 * Holds fixed content as plain data: three routes, each with a bundled picture, and a list of
 * tags.
 */
import coastPicture from '../../../assets/home-coast-road.png'
import flowerPicture from '../../../assets/home-flower-ride.png'
import mountainPicture from '../../../assets/home-mountain-drive.png'

export const featuredRoutes = [
  {
    id: 'coastline',
    title: '海岸风线',
    scene: '海岸 / 自驾',
    distance: '86 km',
    duration: '3 小时',
    difficulty: '中等',
    terrain: '海岸公路',
    description: '沿海岸线前行，适合周末轻量探索和车队集结。',
    image: coastPicture,
  },
  {
    id: 'mountain-ridge',
    title: '山脊越野环线',
    scene: '山地 / 越野',
    distance: '124 km',
    duration: '5 小时',
    difficulty: '进阶',
    terrain: '山地砂石',
    description: '包含连续爬升、碎石路段和多个观景节点，适合有经验的参与者。',
    image: mountainPicture,
  },
  {
    id: 'flower-valley',
    title: '花谷慢行路线',
    scene: '花海 / 骑行',
    distance: '42 km',
    duration: '2 小时',
    difficulty: '轻松',
    terrain: '乡野道路',
    description: '低强度路线，适合骑行、摩旅和家庭户外活动。',
    image: flowerPicture,
  },
]
/**
 * Taken from the array, so the entries and their type can't drift apart. A field that just some
 * entries have becomes optional here, and `id` is a plain string, not a union of the three.
 */
export type FeaturedRoute = (typeof featuredRoutes)[number]

export const sceneTags = ['推荐', '路线', '活动', '俱乐部', '骑行', '越野']
