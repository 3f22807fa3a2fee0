/*
 * Answers the app's calls for camera, pickers, image manipulator and media library from the shared
 * phone state. That state is read at each call, so a journey that changes phone.picks or
 * phone.hasRoomForPictures changes the next answer. Files go out as addresses from handOver, and a
 * manipulated picture reads its source back through pathOf. No pixels are processed: width and
 * height are plain numbers that travel beside the bytes.
 */
import { readFileSync } from 'node:fs'
import { handOver, pathOf } from './files'
import { expo, nativeModule } from './nativeModules'
import { checkPermission, requestPermission } from './permissions'
import { phone } from './phone'
import { answering } from './run'

// Camera, picker, album, and what makes one picture of another.

/** As little of one as a server looks at. */
const JPEG = Buffer.from('ffd8ffe000104a46494600ffd9', 'hex')

const SIDES = { width: 3000, height: 4000 }

nativeModule('ExpoCamera', {
  getCameraPermissionsAsync: () => checkPermission('camera'),
  requestCameraPermissionsAsync: () => requestPermission('camera'),
  isAvailableAsync: async () => true,
  ViewPrototypes: {
    ExpoCamera: {
      takePicture: answering(async () => {
        if (!phone.hasRoomForPictures) {
          // It doesn't say why.
          const message = 'An unknown exception has occurred.'
          // The code starts with E and holds an underscore, so answering passes it on; otherwise
          // the app would get ERR_UNEXPECTED.
          throw Object.assign(new Error(message), { code: 'E_TAKING_PICTURE_FAILED' })
        }
        // Held upright, the camera's own picture lies on its side.
        return { uri: handOver('jpg', JPEG), width: SIDES.height, height: SIDES.width, exif: { Orientation: 6 } }
      }),
    },
  },
})

nativeModule('ExponentImagePicker', {
  async launchImageLibraryAsync() {
    const assets = Array.from({ length: phone.picks.pictures }, () => ({
      uri: handOver('jpg', JPEG),
      ...SIDES,
      type: 'image',
    }))
    // With phone.picks.pictures at 0 the list is empty, which is answered as a cancelled choice.
    return assets.length > 0 ? { canceled: false, assets } : { canceled: true, assets: null }
  },
})

nativeModule('ExpoDocumentPicker', {
  async getDocumentAsync() {
    const { file } = phone.picks
    if (!file) return { canceled: true, assets: null }
    const uri = handOver(file.name.split('.').pop() ?? 'bin', readFileSync(file.path))
    return { canceled: false, assets: [{ uri, name: file.name, mimeType: file.type, lastModified: Date.now() }] }
  },
})

class Picture extends expo.SharedObject {
  constructor(
    private uri: string,
    readonly width: number,
    readonly height: number,
  ) {
    super()
  }
  /**
   * The bytes are copied as they are; the format only decides the extension, with 'jpeg' becoming
   * 'jpg'.
   */
  saveAsync = answering(async ({ format = 'jpeg' }) => ({
    uri: handOver(format === 'jpeg' ? 'jpg' : format, readFileSync(pathOf(this.uri))),
    width: this.width,
    height: this.height,
  }))
  release() {}
}

class Context extends expo.SharedObject {
  private sides = SIDES
  constructor(private uri: string) {
    super()
  }
  resize({ width, height }: { width?: number | null; height?: number | null }) {
    // A missing side counts as 0 and falls through to the next. From 3000 by 4000, a width of 1500
    // gives 0.5 and so 1500 by 2000. If both are given the width decides, and with neither the
    // scale is 1.
    const scale = (width ?? 0) / this.sides.width || (height ?? 0) / this.sides.height || 1
    this.sides = { width: Math.round(this.sides.width * scale), height: Math.round(this.sides.height * scale) }
    return this
  }
  renderAsync = answering(async () => new Picture(this.uri, this.sides.width, this.sides.height))
  release() {}
}

nativeModule('ExpoImageManipulator', { Context, Image: Picture, manipulate: (uri: string) => new Context(uri) })

class Asset extends expo.SharedObject {
  static create = answering(async (uri: string) => {
    // Checked before the album is touched, so a rejected address leaves no entry there.
    if (!/\.\w+$/.test(uri)) throw new Error('The file has no extension')
    phone.album.push(uri)
    return new Asset()
  })
}

const albumPermissions = {
  getPermissionsAsync: () => checkPermission('album'),
  requestPermissionsAsync: () => requestPermission('album'),
}
nativeModule('ExpoMediaLibrary', albumPermissions)
nativeModule('ExpoMediaLibraryNext', {
  ...albumPermissions,
  Asset,
  Album: class extends expo.SharedObject {},
  Query: class extends expo.SharedObject {},
})
