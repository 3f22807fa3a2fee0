export type FormPart = 'id_no' | 'emergency' | 'vehicle' | 'navigator' | 'team' | 'group_request'

interface RegistrationField {
  /** The field's name on the wire, in the profile and in a race's registration. */
  key: string
  /** What the profile's page calls it. */
  label: string
  placeholder: string
  isPhone?: true
  /** The word for it in the privacy policy and in the list of what is collected. */
  documentedAs: string
  /** How a race's form asks for it; left out where the form never does. The real name is asked for always. */
  race?: {
    part: FormPart
    /** Fields of one row stand side by side. */
    row: number
    /** Where the words differ from the profile's. */
    label?: string
    placeholder?: string
    isPhone?: true
    /** What to say when the text is missing though its part is required. A field without this may always stay empty. */
    missing?: string
    minLength?: number
  }
}

/** Every text that the user fills in for a registration, in the profile's order. */
const REGISTRATION_FIELDS = {
  realName: { key: 'real_name', label: '真实姓名', placeholder: '报名时用', documentedAs: '姓名' },
  idNo: {
    key: 'id_no',
    label: '身份证号',
    placeholder: '赛事报名买保险用',
    documentedAs: '身份证号',
    race: { part: 'id_no', row: 1, missing: '请填身份证号', minLength: 6 },
  },
  emergencyName: {
    key: 'emergency_name',
    label: '紧急联系人',
    placeholder: '姓名',
    documentedAs: '紧急联系人',
    race: { part: 'emergency', row: 2, missing: '请填紧急联系人' },
  },
  emergencyPhone: {
    key: 'emergency_phone',
    label: '紧急联系人电话',
    placeholder: '手机号',
    isPhone: true,
    documentedAs: '紧急联系人',
    race: { part: 'emergency', row: 2, label: '联系人电话', missing: '请填紧急联系人电话', minLength: 5 },
  },
  vehicleType: {
    key: 'vehicle_type',
    label: '车辆类型',
    placeholder: '如 新能源 SUV',
    documentedAs: '车型',
    race: { part: 'vehicle', row: 3, missing: '请填车辆类型' },
  },
  /** Only activities to which everybody comes in their own car ask for it. */
  vehicleModel: { key: 'vehicle_model', label: '车型', placeholder: '如 理想 L8', documentedAs: '车型' },
  plateNo: {
    key: 'plate_no',
    label: '车牌号',
    placeholder: '如 陕A·D12345',
    documentedAs: '车牌',
    race: { part: 'vehicle', row: 3 },
  },
  navigator: {
    key: 'navigator',
    label: '领航员',
    placeholder: '副驾姓名',
    documentedAs: '领航员',
    race: { part: 'navigator', row: 4, missing: '请填领航员' },
  },
  /** The number with which the navigator signs in. */
  navigatorPhone: {
    key: 'navigator_phone',
    label: '领航员手机号',
    placeholder: '领航员的Ranvik登录账号',
    documentedAs: '领航员',
    race: {
      part: 'navigator',
      row: 5,
      label: '领航员手机号（选填）',
      placeholder: '领航员的Ranvik登录账号',
      isPhone: true,
    },
  },
  teamName: {
    key: 'team_name',
    label: '车队 / 俱乐部',
    placeholder: '没有可不填',
    documentedAs: '车队',
    race: { part: 'team', row: 4, placeholder: '没有可不填', missing: '请填车队 / 俱乐部' },
  },
} as const satisfies Record<string, RegistrationField>

export type ProfileField = keyof typeof REGISTRATION_FIELDS

export const PROFILE_FIELDS = Object.keys(REGISTRATION_FIELDS) as ProfileField[]

export const fieldOf = (name: ProfileField): RegistrationField => REGISTRATION_FIELDS[name]

type RaceField = NonNullable<RegistrationField['race']> & { name: ProfileField }

/** What a race's form may ask for. */
export const RACE_FIELDS: RaceField[] = PROFILE_FIELDS.flatMap((name) => {
  const { race } = fieldOf(name)
  return race ? [{ name, ...race }] : []
})
