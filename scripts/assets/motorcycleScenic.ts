import { HEIGHT, landPath, ridge, scene, verticalGradient, WIDTH } from './landscape'

export function motorcycleScenic(): string {
  const definitions =
    verticalGradient('sky', [
      [0, '#2E5A78'],
      [0.35, '#8FB0B4'],
      [0.6, '#F6D9AE'],
      [1, '#F6D9AE'],
    ]) +
    verticalGradient('far', [
      [0, '#8CA7AE'],
      [0.5, '#D9CDB2'],
    ]) +
    verticalGradient('middle', [
      [0, '#54788A'],
      [0.6, '#A9B5AC'],
    ]) +
    verticalGradient('near', [
      [0, '#24485A'],
      [1, '#0E2430'],
    ])
  const far = ridge(
    4,
    [
      [0, 420],
      [420, 250],
      [800, 430],
      [1200, 300],
      [1600, 440],
    ],
    60,
  )
  const middle = ridge(
    9,
    [
      [0, 480],
      [500, 520],
      [900, 470],
      [1600, 560],
    ],
    60,
  )
  const near = ridge(
    2,
    [
      [0, 640],
      [600, 700],
      [1600, 640],
    ],
    20,
  )
  return scene(
    definitions,
    `<rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/><circle cx="1080" cy="330" r="60" fill="#FFF0CF"/>
    <path d="${landPath(far)}" fill="url(#far)"/><path d="${landPath(middle)}" fill="url(#middle)"/>
    <path d="${landPath(near)}" fill="url(#near)"/>`,
  )
}
