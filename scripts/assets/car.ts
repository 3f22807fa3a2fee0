// An off-road car packed for the desert, seen from the right and driving to the right, with the sun low behind it.
// Drawn in units of about 10 mm; it stands on y = 250 and its wheels touch the ground at x = 108 and x = 384.

const TYRE = '#1A1218'
const TRIM = '#2B1F26'
/**
 * The whole body is filled with PAINT first; PAINT_SHADE then covers it from about y = 136 down,
 * and PAINT_LIT lays a band along the bonnet and below the windows.
 */
const PAINT = '#2F6069'
const PAINT_SHADE = '#1F434D'
const PAINT_LIT = '#5E9293'
const ROOF = '#EEDFC2'
const ROOF_SHADE = '#B99F8A'
const GLASS = '#34303B'
/**
 * Laid over GLASS at half opacity, so what is seen is about #7F5D51.
 */
const GLASS_LIT = '#C98A66'
const STEEL = '#6E5A58'
const ACCENT = '#E2552A'
const CANVAS = '#8A6A4E'
/**
 * The light along upper edges: roof, luggage, spare wheel and tyres. The wheels' metal is STEEL.
 */
const RIM = '#FFE6B4'

/**
 * The centre is at y = 207. The dashed ring has radius 41 and is 5 wide, so its blocks reach 43.5
 * down, to 250.5: that is what stands on the ground.
 */
function wheel(x: number): string {
  const spokes = Array.from({ length: 6 }, (_, i) => {
    // Six spokes, 60 degrees apart and turned by 0.3 radians. For x = 108 the first runs from 108
    // 207 to 128.1 213.2. Length 21 ends beneath the steel ring, which covers 20 to 24, so the cut
    // ends don't show.
    const angle = (i * Math.PI) / 3 + 0.3
    return `M${x} 207L${(x + 21 * Math.cos(angle)).toFixed(1)} ${(207 + 21 * Math.sin(angle)).toFixed(1)}`
  }).join('')
  // Later shapes cover earlier ones: ring and hub must follow the spokes to hide their ends and
  // their crossing.
  return `
    <circle cx="${x}" cy="207" r="39" fill="${TYRE}"/>
    <circle cx="${x}" cy="207" r="41" fill="none" stroke="${TYRE}" stroke-width="5" stroke-dasharray="6 3.2"/>
    <circle cx="${x}" cy="207" r="30" fill="none" stroke="${TRIM}" stroke-width="3"/>
    <circle cx="${x}" cy="207" r="23" fill="${TRIM}"/><path d="${spokes}" stroke="${STEEL}" stroke-width="7"/>
    <circle cx="${x}" cy="207" r="22" fill="none" stroke="${STEEL}" stroke-width="4"/><circle cx="${x}" cy="207" r="7" fill="${STEEL}"/>
    <path d="M${x - 42} 200A42 42 0 0 1 ${x - 18} 169" fill="none" stroke="${RIM}" stroke-width="2.600" opacity=".7"/>`
}

/**
 * Follows the cut-outs in the body paths of `car`: for x = 108 it runs from 50 192 over 75 155 and
 * 141 155 to 166 192, the same points as there. Whoever moves a wheel must change both body paths
 * as well.
 */
const arch = (x: number) =>
  `M${x - 58} 192L${x - 47} 164Q${x - 43} 155 ${x - 33} 155H${x + 33}Q${x + 43} 155 ${x + 47} 164L${x + 58} 192`

/**
 * The rail at y = 35 carries the luggage, whose lower edges lie at 32 or 33. The posts go down to
 * 46, just past the roof's edge at 45, and the body painted later hides their feet.
 */
const load = `
  <path d="M64 35H292" stroke="${TRIM}" stroke-width="5"/><path d="M78 35V46M142 35V46M208 35V46M276 35V46" stroke="${TRIM}" stroke-width="4"/>
  <path d="M72 32V18Q72 13 77 13H128Q133 13 133 18V32Z" fill="${STEEL}"/><path d="M72 21H133M92 13V32M113 13V32" stroke="${TRIM}" stroke-width="2"/>
  <path d="M139 32V14L142 10H152L155 14V32ZM158 32V14L161 10H171L174 14V32Z" fill="${ACCENT}"/>
  <path d="M142 16L152 28M152 16L142 28M161 16L171 28M171 16L161 28" stroke="#A83A20" stroke-width="2"/>
  <rect x="180" y="14" width="84" height="19" rx="9.5" fill="${CANVAS}"/><path d="M200 14V33M244 14V33" stroke="${TRIM}" stroke-width="3"/>
  <path d="M74 14H130M142 11H152M161 11H171M188 15H256" stroke="${RIM}" stroke-width="2.400" stroke-linecap="round"/>
  <path d="M276 27H298Q302 27 302 31V37H276Z" fill="${TRIM}"/><path d="M300 29V36" stroke="#FFF3D2" stroke-width="4"/>`

/**
 * Three panes, then the dark head and shoulders of a driver, then the streaks of light, which pass
 * over both. Nothing clips the streaks, so their coordinates have to stay within the panes.
 */
const windows = `
  <path d="M60 100L64 62Q65 57 70 57H122V100ZM132 57H202V100H132ZM212 57H272Q277 57 280 62L301 100H212Z" fill="${GLASS}"/>
  <path d="M232 100Q232 84 243 82A11 11 0 1 1 257 82Q270 84 272 100Z" fill="#1C171F"/>
  <path d="M60 92L94 57H112L70 100H60ZM138 100L180 57H192L150 100ZM282 66L301 100H290L272 64Z" fill="${GLASS_LIT}" opacity=".5"/>`

/**
 * Shapes without an svg element around them, to be placed by a transform. They use plain colours
 * and no ids, so the picture needs no definitions for them. The order is the depth: the dark
 * underside comes first and shows through the wheel arches, luggage and spare wheel go before the
 * paint, and the wheels come last.
 */
export const car = `
  <path d="M52 150H446V204H66Z" fill="${TYRE}"/>
  <path d="M108 207H384" stroke="${TRIM}" stroke-width="9"/>
  ${load}
  <rect x="20" y="88" width="21" height="78" rx="9" fill="${TYRE}"/><path d="M22 97Q22 90 30 89" stroke="${RIM}" stroke-width="2.400" fill="none"/>
  <path d="M44 192L41 112L50 57Q52 45 64 45H274Q285 45 290 54L317 104L428 112Q445 114 447 128L451 192H442L431 164Q427 155 417 155H351Q341 155 337 164L326 192H166L155 164Q151 155 141 155H75Q65 155 61 164L50 192Z" fill="${PAINT}"/>
  <path d="M41 136L448 140L451 192H442L431 164Q427 155 417 155H351Q341 155 337 164L326 192H166L155 164Q151 155 141 155H75Q65 155 61 164L50 192H44Z" fill="${PAINT_SHADE}"/>
  <path d="M42 106L50 57Q52 45 64 45H274Q285 45 290 54L317 104L312 104H48Z" fill="${ROOF_SHADE}"/>
  <path d="M47 72L50 57Q52 45 64 45H274Q285 45 290 54L292 57Z" fill="${ROOF}"/>
  ${windows}
  <path d="M41 112L318 106L428 113Q440 114 444 121L41 118Z" fill="${PAINT_LIT}"/>
  <path d="M127 104V156M207 104V190M312 108L322 190" stroke="${TYRE}" stroke-width="2" opacity=".7"/>
  <path d="M186 126H200M290 126H304" stroke="${TYRE}" stroke-width="4" stroke-linecap="round"/>
  <path d="M222 128H276V168H222Z" fill="${ROOF}"/><path d="M222 128H276V137H222Z" fill="${ACCENT}"/>
  <path d="M298 94Q310 90 314 98V110H302Z" fill="${TRIM}"/>
  <path d="M330 108L306 50Q304 43 310 42H320" fill="none" stroke="${TRIM}" stroke-width="6" stroke-linejoin="round" stroke-linecap="round"/>
  <path d="${arch(108)}${arch(384)}" fill="none" stroke="${TRIM}" stroke-width="8" stroke-linejoin="round"/>
  <path d="M166 190H326V199H170Z" fill="${TRIM}"/><path d="M172 191H322" stroke="${STEEL}" stroke-width="2"/>
  <path d="M432 120Q444 121 446 130L447 141H434Z" fill="#FFF4D4"/><path d="M42 116H49V134H42Z" fill="#FF5A3A"/>
  <path d="M446 164H470L477 171L472 188L450 193Z" fill="${TRIM}"/>
  <path d="M468 166L466 138Q465 132 458 132H450" fill="none" stroke="${TRIM}" stroke-width="5"/>
  <path d="M26 176H50V190H30Z" fill="${TRIM}"/>
  <path d="M42 106L50 57Q52 45 64 45H274" fill="none" stroke="${RIM}" stroke-width="3.5" stroke-linecap="round"/>
  ${wheel(108)}${wheel(384)}`
