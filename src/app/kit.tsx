import { Redirect } from 'expo-router'

const gallery: typeof import('@/ui/gallery/KitGallery') | null =
  process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? require('@/ui/gallery/KitGallery') : null

/** All pieces of the kits, for looking at. Development builds only. */
export default function KitRoute() {
  return gallery ? <gallery.KitGallery /> : <Redirect href="/" />
}
