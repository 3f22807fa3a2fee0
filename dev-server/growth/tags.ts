// What can be chosen as travel preferences.

const tag = (code: string, label: string, any?: string, novice?: string) => ({
  code,
  label,
  titles: { ...(any && { any }), ...(novice && { novice }) },
})

/**
 * The tag-options route sends this object as it stands, so a change here changes that answer.
 * Growth.change enforces `max` per dimension and puts the label into its refusal: a fourth terrain
 * is refused, a third companion too. The codes of durations and difficulties are also the only
 * values, besides null, that the preferences route accepts. Just the modes carry titles, and the
 * primary one gives the user theirs: drive_offroad yields 荒野领航员. Removing or renaming a code makes
 * tagOf throw for preferences that still hold it, so the stored demo preferences in Growth must
 * change along with it.
 */
export const TAG_OPTIONS = {
  dimensions: [
    {
      code: 'mode',
      label: '出行方式',
      max: 3,
      in_onboarding: true,
      tags: [
        tag('drive_car', '自驾', '公路漫游者', '公路新手'),
        tag('drive_offroad', '越野', '荒野领航员', '越野新手'),
        tag('moto_adv', '摩旅', '两轮远行者', '摩旅新手'),
        tag('bike_road', '骑行', '追风骑手', '骑行新手'),
        tag('hike', '徒步', '山野行者', '徒步新手'),
        tag('trail_run', '越野跑', '山脊跑者', '越野跑新手'),
        tag('rv_camp', '房车露营', '星空营地主', '露营新手'),
        tag('city_walk', '城市漫步', '街巷观察家', '漫步新手'),
      ],
    },
    {
      code: 'terrain',
      label: '喜欢的地貌',
      max: 3,
      in_onboarding: true,
      tags: [
        tag('terrain_mountain', '山地'),
        tag('terrain_desert', '沙漠'),
        tag('terrain_grassland', '草原'),
        tag('terrain_coast', '海岸'),
        tag('terrain_forest', '森林'),
        tag('terrain_plateau', '高原'),
        tag('terrain_valley', '峡谷'),
        tag('terrain_countryside', '乡野'),
      ],
    },
    {
      code: 'purpose',
      label: '出行目的',
      max: 3,
      in_onboarding: true,
      tags: [
        tag('purpose_scenery', '看风景'),
        tag('purpose_challenge', '挑战'),
        tag('purpose_photo', '摄影'),
        tag('purpose_friends', '交朋友'),
        tag('purpose_family', '亲子'),
        tag('purpose_culture', '人文'),
        tag('purpose_food', '美食'),
        tag('purpose_relax', '放空'),
      ],
    },
    {
      code: 'companion',
      label: '和谁一起',
      max: 2,
      in_onboarding: false,
      tags: [
        tag('with_alone', '独自'),
        tag('with_partner', '伴侣'),
        tag('with_family', '家人'),
        tag('with_club', '车队'),
      ],
    },
    {
      code: 'season',
      label: '什么时候出发',
      max: 2,
      in_onboarding: false,
      tags: [tag('when_weekend', '周末'), tag('when_holiday', '节假日'), tag('when_anytime', '随时')],
    },
  ],
  skill_levels: [
    { code: 'novice', label: '新手' },
    { code: 'skilled', label: '熟练' },
    { code: 'veteran', label: '老手' },
  ],
  durations: [
    { code: 'half_day', label: '半天' },
    { code: 'one_day', label: '一天' },
    { code: 'weekend', label: '两三天' },
    { code: 'week', label: '一周以上' },
  ],
  difficulties: [
    { code: 'easy', label: '轻松' },
    { code: 'moderate', label: '适中' },
    { code: 'hard', label: '有挑战' },
    { code: 'extreme', label: '极限' },
  ],
}
