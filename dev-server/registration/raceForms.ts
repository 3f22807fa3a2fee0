// What organisers ask of their entrants. An event without a form of its own is answered with 404.

type FormLevel = 'required' | 'optional' | 'off'

/**
 * One event's entry form: how firmly the standard fields are asked for, who insures, the
 * organiser's own questions and the waiver.
 */
export interface OrganiserForm {
  /**
   * The Record makes each form name all six fields. A seventh added here fails to compile until
   * every form says whether it is required, optional or off.
   */
  fields: Record<'id_no' | 'emergency' | 'vehicle' | 'navigator' | 'team' | 'group_request', FormLevel>
  insurance: 'organizer' | 'self' | 'none'
  questions: {
    id: string
    title: string
    kind: 'single' | 'multi' | 'text'
    /**
     * The choices for 'single' and 'multi'; a 'text' question has an empty list, as 'blood' does.
     */
    options: string[]
    required: boolean
  }[]
  /**
   * The version stands beside the text, so a reworded waiver can be told from the earlier one.
   */
  waiver: { text: string; version: string }
  organizer_name: string | null
}

/** The usual form, for events without one of their own. */
export const USUAL_FORM: OrganiserForm = {
  fields: {
    id_no: 'required',
    emergency: 'required',
    vehicle: 'optional',
    navigator: 'optional',
    team: 'optional',
    group_request: 'optional',
  },
  insurance: 'organizer',
  questions: [],
  waiver: { text: '', version: 'default' },
  organizer_name: null,
}

/**
 * Found by the event's id, so a key has to match it exactly. The two forms differ on purpose-built
 * points: 'event-qilian' asks for the ID number, the vehicle and the group request and has
 * questions, while 'event-badain' asks for no ID number and leaves insurance to the entrants.
 */
export const RACE_FORMS: Record<string, OrganiserForm> = {
  'event-qilian': {
    fields: {
      id_no: 'required',
      emergency: 'required',
      vehicle: 'required',
      navigator: 'optional',
      team: 'off',
      group_request: 'required',
    },
    insurance: 'organizer',
    questions: [
      {
        id: 'altitude',
        title: '去过海拔四千米以上吗？',
        kind: 'single',
        options: ['去过，没有不适', '去过，有高原反应', '没去过'],
        required: true,
      },
      {
        id: 'gear',
        title: '车上有哪些装备？',
        kind: 'multi',
        options: ['拖车绳', '脱困板', '充气泵', '对讲机', '氧气瓶'],
        required: false,
      },
      { id: 'blood', title: '血型', kind: 'text', options: [], required: true },
    ],
    waiver: {
      text: [
        '一、本次活动在高海拔地区进行，我确认自己和同车人员身体状况适合参加。',
        '二、我会遵守交通法规和赛事规则，服从工作人员和救援人员的安排。',
        '三、我知道高原天气多变，因天气取消或缩短赛段时，不要求退还已产生的费用。',
        '四、因违反规则造成的损失由我自己承担。',
      ].join('\n'),
      version: '2026-1',
    },
    organizer_name: '远行探索俱乐部',
  },
  'event-badain': {
    fields: {
      id_no: 'off',
      emergency: 'required',
      vehicle: 'required',
      navigator: 'off',
      team: 'optional',
      group_request: 'off',
    },
    insurance: 'self',
    questions: [],
    waiver: { text: '', version: 'default' },
    organizer_name: '沙海同行车队',
  },
}
