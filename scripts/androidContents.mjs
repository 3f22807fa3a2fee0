// What a release brings onto a phone, and why it is there. androidProject.test.ts holds the generated project to these
// lists: what has no reason goes, in app.config.ts or plugins/androidManifest.js. Users read the same in the policies.

export const PERMISSIONS = {
  ACCESS_COARSE_LOCATION: 'whoever grants no more is told that it is not enough',
  ACCESS_FINE_LOCATION: 'tracks, waypoints, the way to a start, the tools',
  ACCESS_NETWORK_STATE: 'what waits is sent when the network returns',
  BLUETOOTH: 'outside GPS receivers, up to Android 11',
  BLUETOOTH_CONNECT: 'outside GPS receivers, from Android 12 on',
  CAMERA: 'photos on the way',
  INTERNET: 'the server; the right time',
  MODIFY_AUDIO_SETTINGS: 'cues are heard over the music',
  POST_NOTIFICATIONS: 'asked for after the sign-in, from Android 13 on',
  VIBRATE: 'cues are felt',
  WRITE_EXTERNAL_STORAGE: 'saving pictures to the album, up to Android 12',
}

/** Activities, services, receivers and providers. Other apps can open the window alone. */
export const COMPONENTS = {
  BrowserProxyActivity: 'web pages over the app',
  ClipboardFileProvider: 'comes with the clipboard',
  CropImageActivity: 'comes with the choice of pictures',
  ExpoCropImageActivity: 'comes with the choice of pictures',
  FileSystemFileProvider: 'comes with the files',
  FullscreenPlayerActivity: 'the videos of the tutorials, on the whole screen',
  ImagePickerFileProvider: 'comes with the choice of pictures',
  MainActivity: 'the window',
  ModuleDependencies: "switched off; by it older phones get the system's choice of pictures",
  SharingFileProvider: 'hands a file to the app that it is shared with',
}

/**
 * What Gradle adds, by licence: a library, or a group of them. What these need in turn shows in Gradle's own build alone.
 */
export const LIBRARIES = [
  {
    licence: 'Apache-2.0',
    libraries: {
      'androidx.activity': 'asks the user for pictures and permissions',
      'androidx.annotation': 'notes for the compiler',
      'androidx.appcompat': 'the window',
      'androidx.autofill': 'passwords are filled in',
      'androidx.biometric': 'comes with the secure store, which asks for no finger here',
      'androidx.browser': 'web pages over the app',
      'androidx.camera': 'photos on the way',
      'androidx.compose': "the router's bars are drawn with it",
      'androidx.coordinatorlayout': 'sheets of the router',
      'androidx.core': 'the same on each version of Android',
      'androidx.documentfile': 'files that the user chooses',
      'androidx.exifinterface': 'which side of a photo is up',
      'androidx.fragment': 'pages of the router',
      'androidx.graphics': 'comes with androidx.compose',
      'androidx.lifecycle': 'whether the app is in front',
      'androidx.media3': 'cues and videos',
      'androidx.swiperefreshlayout': 'lists are loaded anew by a pull',
      'androidx.tracing': 'marks for who measures the app',
      'androidx.transition': 'pages come and go',
      'androidx.window': 'how large the window is',
      'com.facebook.fbjni': 'joins Java and C++',
      'com.facebook.soloader': 'loads what is written in C++',
      'com.google.android.material': 'bars and sheets of the router',
      'com.google.code.findbugs': 'notes for the compiler',
      'com.google.code.gson': 'comes with the page that shows errors to developers',
      'com.squareup.okhttp3': 'requests',
      'com.squareup.okio': 'requests',
      'com.squareup.zstd': 'answers that are packed that way',
      'com.vanniktech:android-image-cropper': 'comes with the choice of pictures',
      'commons-codec': 'checksums of files',
      'commons-io': 'copies files',
      'javax.inject': 'notes for the compiler',
      'org.jetbrains': 'Kotlin, which the Android side is written in',
    },
  },
  {
    licence: 'MIT',
    holder: 'Meta Platforms, Inc. and affiliates.',
    libraries: {
      'com.facebook.fresco': 'pictures',
      'com.facebook.infer.annotation': 'notes for the compiler',
      'com.facebook.react': 'what the app is built with, and what runs its code',
      'com.facebook.yoga': 'where things stand on a page',
    },
  },
  {
    licence: 'MIT',
    holder: '2009, 2010, 2013-2016 by the Brotli Authors.',
    libraries: { 'org.brotli': 'answers that are packed that way' },
  },
  {
    licence: 'BSD-2-Clause',
    holder: '2014 Google, Inc.',
    libraries: { 'com.github.bumptech.glide': 'makes pictures smaller' },
  },
  {
    licence: 'https://github.com/lukmccall/pika',
    libraries: { 'io.github.lukmccall.pika': "the packages' Kotlin code knows its own types by it" },
  },
  {
    licence: 'https://developer.android.com/studio/terms.html',
    libraries: { 'com.google.android.gms:play-services-location': "the position, on phones with Google's services" },
  },
]
