// A travel motorcycle with its rider, seen from the right and riding to the right, lit from ahead. Drawn in units of
// about 5 mm; it stands on y = 368 and its wheels touch the ground at x = 100 and x = 403.

const TYRE = '#0C161C'
const METAL = '#22343D'
const METAL_LIT = '#5E7278'
/**
 * Paints the tank and the fairing and also the peak of the helmet, so a new colour here changes
 * the rider too.
 */
const BODY = '#C9472A'
const BODY_LIT = '#F0804F'
const BODY_SHADE = '#7C2A22'
/**
 * Shared by the side case and the covers of the engine.
 */
const CASE = '#3A4E55'
const CASE_LIT = '#8FA3A2'
const JACKET = '#2C4450'
const JACKET_LIT = '#6F8C90'
const TROUSERS = '#1B2C35'
const HELMET = '#E9DCC0'
const HELMET_SHADE = '#A99C88'
/**
 * Used for thin strokes only, laid over finished shapes on edges that face up or ahead, where the
 * light comes from.
 */
const RIM = '#FFE3B0'

/**
 * Both wheels have their centre on y = 300 and differ only in place and in `disc`, the radius of
 * the inner ring. The shapes are stacked from the tyre inwards, and the light on the upper front
 * edge comes last so that nothing covers it.
 */
function wheel(x: number, disc: number): string {
  // The count goes with the step of PI / 9 below: 18 steps of 20 degrees close the circle. It has
  // to stay even, or two neighbours that lean the same way would meet where the circle closes.
  const spokes = Array.from({ length: 18 }, (_, i) => {
    const angle = (i * Math.PI) / 9
    // Turns the inner end by about 18 degrees, backwards for even spokes and forwards for odd
    // ones, so that pairs cross as in a laced wheel. Spoke 1 runs from 38 degrees at the hub to 20
    // at the rim, spoke 2 from 22 to 40.
    const lean = angle + (i % 2 ? 0.32 : -0.32)
    // The ends at radius 9 and 50 disappear under the hub, which has radius 10, and under the rim
    // ring, which covers 49 to 52.
    return `M${(x + 9 * Math.cos(lean)).toFixed(1)} ${(300 + 9 * Math.sin(lean)).toFixed(1)}L${(x + 50 * Math.cos(angle)).toFixed(1)} ${(300 + 50 * Math.sin(angle)).toFixed(1)}`
  }).join('')
  // The dashed ring makes the tread: it reaches 65.5 + 3 = 68.5 from the centre, two units beyond
  // the solid tyre, and so touches the ground at about y = 368. One dash and gap take 11.4 of a
  // circumference of about 411.5, which gives some 36 blocks.
  return `
    <circle cx="${x}" cy="300" r="59" fill="none" stroke="${TYRE}" stroke-width="15"/>
    <circle cx="${x}" cy="300" r="65.5" fill="none" stroke="${TYRE}" stroke-width="6" stroke-dasharray="7 4.4"/>
    <circle cx="${x}" cy="300" r="50.5" fill="none" stroke="${METAL_LIT}" stroke-width="3"/>
    <path d="${spokes}" stroke="${METAL_LIT}" stroke-width="1.3"/>
    <circle cx="${x}" cy="300" r="${disc}" fill="none" stroke="${METAL}" stroke-width="6"/>
    <circle cx="${x}" cy="300" r="10" fill="${METAL}"/>
    <path d="M${x + 28} 240.5A66 66 0 0 1 ${x + 66} 294" fill="none" stroke="${RIM}" stroke-width="2.5" opacity=".75"/>`
}

/**
 * The first two strokes start or end at (100, 300) and (403, 300), the wheel centres. Whoever
 * moves a wheel has to move these ends along with it.
 */
const machine = `
  <path d="M100 300L214 284" stroke="${METAL}" stroke-width="13" stroke-linecap="round"/>
  <path d="M345 158L403 300" stroke="${METAL}" stroke-width="12"/>
  <path d="M353 178L380 244" stroke="${METAL_LIT}" stroke-width="7"/>
  <path d="M345 165L228 312M330 232L200 214M92 206L210 262" stroke="${METAL}" stroke-width="8" fill="none"/>
  <path d="M204 236L300 226L322 256L312 306L296 326H214L192 292Z" fill="${METAL}"/>
  <path d="M246 222L290 216L302 262L258 268Z" fill="${CASE}"/>
  <path d="M247 230L292 224M249 238L294 232M251 246L296 240M253 254L298 248" stroke="${TYRE}" stroke-width="2.5"/>
  <circle cx="240" cy="292" r="21" fill="${CASE}"/><circle cx="240" cy="292" r="14" fill="${METAL}"/>
  <path d="M300 260C320 268 328 290 316 312C308 326 290 330 262 330" fill="none" stroke="${METAL_LIT}" stroke-width="7"/>
  <path d="M318 270L332 276C332 312 314 338 288 340H212L204 322H284C304 320 316 300 318 270Z" fill="${CASE_LIT}"/>
  <path d="M262 318L168 290L146 280" fill="none" stroke="${METAL_LIT}" stroke-width="8"/>
  <path d="M158 272L168 290L62 262C54 258 54 244 62 240Z" fill="${METAL}"/>
  <path d="M34 246L58 204L92 198L100 214L64 220L42 252Z" fill="${TYRE}"/>
  <rect x="44" y="206" width="12" height="8" rx="2" fill="#FF4B30"/>`

/**
 * The lid repeats the upper outline of the case down to y = 222, so a change to the corners
 * belongs in both paths. The roll ends at y = 196, just inside the carrier's stroke, which covers
 * 195 to 201, and therefore rests on it without a gap.
 */
const luggage = `
  <path d="M40 198H150" stroke="${METAL}" stroke-width="6"/>
  <path d="M60 208H150Q157 208 157 215V270Q157 282 145 284L72 290Q54 290 53 274V215Q53 208 60 208Z" fill="${CASE}"/>
  <path d="M60 208H150Q157 208 157 215V222H53V215Q53 208 60 208Z" fill="${CASE_LIT}"/>
  <path d="M78 222V288M132 222V284" stroke="${METAL}" stroke-width="5"/>
  <path d="M157 222V270Q157 282 145 284" fill="none" stroke="${RIM}" stroke-width="2" opacity=".6"/>
  <rect x="36" y="156" width="104" height="40" rx="19" fill="#8A6A48"/>
  <path d="M50 158Q88 152 126 158" stroke="${RIM}" stroke-width="3" fill="none" opacity=".7"/>
  <path d="M64 156V196M112 156V196" stroke="${METAL}" stroke-width="6"/>`

/**
 * The shaded parts reuse corners and curves of the shapes beneath them, and an outline changed in
 * one path only would let the other stick out. The screen is half transparent and shows what was
 * drawn before it. The pale lamp near (390, 162) is where motorcycleScenic.ts lays its glow.
 */
const bodywork = `
  <path d="M94 196C112 188 150 188 178 196C200 203 226 202 244 192L252 214L190 224L104 214Z" fill="${TYRE}"/>
  <path d="M236 198C238 166 262 140 300 135C330 132 350 146 354 162L352 202C336 216 300 222 268 216C250 212 238 206 236 198Z" fill="${BODY}"/>
  <path d="M236 198C238 166 262 140 300 135C276 150 262 172 268 216C250 212 238 206 236 198Z" fill="${BODY_SHADE}"/>
  <path d="M258 160C270 146 284 139 302 137C328 135 346 146 351 160" fill="none" stroke="${BODY_LIT}" stroke-width="4"/>
  <path d="M318 176L356 140C372 132 386 138 394 148L446 188C450 194 444 198 438 197L388 190C380 216 362 240 336 246L312 226Z" fill="${BODY}"/>
  <path d="M318 176L338 158L352 196L336 246L312 226Z" fill="${BODY_SHADE}"/>
  <path d="M358 140C374 133 386 139 394 148L446 188" fill="none" stroke="${BODY_LIT}" stroke-width="4" stroke-linecap="round"/>
  <path d="M378 150L392 156L404 172L384 172Z" fill="#FFF6DC"/>
  <path d="M350 144L334 84Q342 72 354 80L388 144Z" fill="#CFE3DD" opacity=".55"/>
  <path d="M354 80L388 144" stroke="${RIM}" stroke-width="3"/>`

/**
 * Drawn from the far layers to the near ones: the leg, then the jacket, then the arm across it.
 * The guard comes after the glove at (317, 125) and hides part of the hand, and the helmet covers
 * the top of the collar. The last path is the light along the front edges and has to stay on top.
 */
const rider = `
  <path d="M184 196L262 206" stroke="${TROUSERS}" stroke-width="38" stroke-linecap="round"/>
  <path d="M260 208L230 272" stroke="${TROUSERS}" stroke-width="29" stroke-linecap="round"/>
  <path d="M216 256L244 266L240 288L264 298Q270 306 262 308H218Q210 306 211 296Z" fill="${TYRE}"/>
  <path d="M252 190Q278 192 278 210" fill="none" stroke="${JACKET_LIT}" stroke-width="4" stroke-linecap="round"/>
  <path d="M238 66H264L258 96H228Z" fill="${TYRE}"/>
  <path d="M164 200C154 160 172 108 204 84C222 70 246 72 256 86C264 100 260 126 252 150C246 174 240 192 230 204Z" fill="${JACKET}"/>
  <path d="M256 86C264 100 260 126 252 150C246 174 240 192 230 204L214 203C232 168 244 128 240 80Z" fill="${JACKET_LIT}"/>
  <path d="M170 150L246 158" stroke="${HELMET_SHADE}" stroke-width="4" opacity=".6"/>
  <path d="M232 104L262 148L312 126" fill="none" stroke="${JACKET}" stroke-width="25" stroke-linecap="round" stroke-linejoin="round"/>
  <path d="M244 102L268 138L308 117" fill="none" stroke="${JACKET_LIT}" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"/>
  <circle cx="317" cy="125" r="11" fill="${TYRE}"/>
  <path d="M302 114C322 104 344 110 350 130L342 138C332 126 318 122 304 128Z" fill="${METAL}"/>
  <path d="M306 112C324 104 344 111 349 129" fill="none" stroke="${METAL_LIT}" stroke-width="3"/>
  <path d="M322 112L312 88" stroke="${METAL}" stroke-width="4"/><ellipse cx="310" cy="84" rx="7" ry="11" fill="${METAL}" transform="rotate(-14 310 84)"/>
  <path d="M226 50C224 26 242 12 264 14C284 16 292 30 292 44L302 62C304 72 298 80 288 80H258C240 80 228 70 226 50Z" fill="${HELMET}"/>
  <path d="M226 50C224 26 242 12 264 14C246 22 242 40 246 56C250 70 256 76 266 80H258C240 80 228 70 226 50Z" fill="${HELMET_SHADE}"/>
  <path d="M268 38L291 38L299 57L272 60Q264 48 268 38Z" fill="${TYRE}"/>
  <path d="M256 15L314 24Q318 29 312 32L278 36Q262 32 256 15Z" fill="${BODY}"/>
  <path d="M258 14L314 24" stroke="${BODY_LIT}" stroke-width="3"/>
  <path d="M302 62C304 72 298 80 288 80M258 92C262 104 260 122 254 142M272 190Q282 196 279 212L262 246M268 138L306 118" fill="none" stroke="${RIM}" stroke-width="2.6" stroke-linecap="round" opacity=".85"/>`

/**
 * Order is depth, as later parts cover earlier ones: the frame hides the hubs, the case hides the
 * tail, and the rider's leg lies over seat and tank. The result is bare shapes without an svg
 * around them, ids or definitions, so a scene can put it into any group with its own transform.
 */
export const motorcycle = `${wheel(100, 20)}${wheel(403, 27)}${machine}${luggage}${bodywork}${rider}`
