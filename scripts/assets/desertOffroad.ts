import { HEIGHT, landPath, ridge, scene, verticalGradient, WIDTH } from './landscape'

export function desertOffroad(): string {
  const definitions =
    verticalGradient("sky", 0, 700, [
      [0, '#B8563A'],
      [0.5, '#F4B26A'],
      [0.7, '#FCE0A8'],
      [1, '#FCE0A8'],
    ]) +
    verticalGradient("far", 400, 600, [
      [0, '#D98D5B'],
      [0.5, '#F0BE83'],
    ]) +
    verticalGradient("middle", 500, 700, [
      [0, '#C0623A'],
      [0.6, '#DE945A'],
    ]) +
    verticalGradient("near", 640, 1000, [
      [0, '#7A3426'],
      [1, '#3C1A1C'],
    ])
  const far = ridge(
    4,
    [
      [0, 460],
      [420, 400],
      [800, 480],
      [1200, 410],
      [1600, 470],
    ],
    20,
    5,
  )
  const middle = ridge(
    9,
    [
      [0, 560],
      [500, 500],
      [900, 570],
      [1600, 520],
    ],
    20,
    4,
  )
  const near = ridge(
    2,
    [
      [0, 640],
      [600, 700],
      [1600, 640],
    ],
    20,
    4,
  )
  return scene(
    definitions,
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/><circle cx="480" cy="330" r="70" fill="#FFF0CF"/>
    <path d="${landPath(far)}" fill="url(#far)"/><path d="${landPath(middle)}" fill="url(#middle)"/>
    <path d="${landPath(near)}" fill="url(#near)"/>`,
  )
}
