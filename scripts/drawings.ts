// Part of `npm run native`: asks the parsers that Android's drawing is made with whether they read what the app lets through.
import { execFileSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { isLength, isTextLength, LOOKS } from '../src/platform/pictures/drawableTree'
import { isDrawablePath } from '../src/platform/pictures/vectorPath'
import { PATHS } from '../test/vectorPaths'

/**
 * The path is relative, so the script has to be started in the folder that holds node_modules.
 */
const PACKAGE = 'node_modules/react-native-svg/android/src/main/java/com/horcrux/svg'
/**
 * These are compiled from their own sources. If one of them begins to name another class of
 * Android or React Native, STAND_INS needs that class too, or javac fails and the script ends
 * there.
 */
const PARSERS = [
  'PathParser',
  'RNSVGMarkerPosition',
  'SVGLength',
  'PropHelper',
  'TextProperties',
  'FilterProperties',
].map((name) => `${PACKAGE}/${name}.java`)

/** Where Android keeps the words that it knows. */
const VOCABULARIES = {
  alignmentBaseline: 'TextProperties$AlignmentBaseline',
  edgeMode: 'FilterProperties$EdgeMode',
  filterUnits: 'FilterProperties$Units',
  fontStyle: 'TextProperties$FontStyle',
  fontVariantLigatures: 'TextProperties$FontVariantLigatures',
  method: 'TextProperties$TextPathMethod',
  mode: 'FilterProperties$FeBlendMode',
  operator: 'FilterProperties$FeCompositeOperator',
  side: 'TextProperties$TextPathSide',
  spacing: 'TextProperties$TextPathSpacing',
  textAnchor: 'TextProperties$TextAnchor',
  textDecoration: 'TextProperties$TextDecoration',
  type: 'FilterProperties$FeColorMatrixType',
}

/**
 * Each word is put to each vocabulary, so a word that belongs to one of them also tests whether
 * the app and the parser agree about it in the others. The split is at whitespace: line breaks
 * don't matter, and a word with a hyphen stays whole.
 */
const WORDS =
  `after-edge align alphabetic arithmetic atop auto baseline before-edge blink bold bottom center central darken
  duplicate end exact hanging hueRotate ideographic in inherit italic left lighten line-through luminanceToAlpha mathematical
  matrix middle multiply none normal objectBoundingBox oblique out over overlay overline right saturate screen start stretch
  text-after-edge text-before-edge text-bottom text-top top underline userSpaceOnUse wrap xor`.split(/\s+/)

/** As much of Android and React Native as the parsers name. */
const STAND_INS = {
  'javax/annotation/Nonnull': 'public @interface Nonnull {}',
  'android/graphics/RectF': 'public class RectF { public RectF(float a, float b, float c, float d) {} }',
  'android/graphics/Path': `public class Path {
    public void moveTo(float x, float y) {}
    public void lineTo(float x, float y) {}
    public void cubicTo(float a, float b, float c, float d, float x, float y) {}
    public void arcTo(RectF oval, float start, float sweep) {}
    public void close() {}
  }`,
  'com/facebook/react/bridge/ReadableType': 'public enum ReadableType { Null, Boolean, Number, String, Map, Array }',
  'com/facebook/react/bridge/ReadableArray':
    'public interface ReadableArray { int size(); double getDouble(int index); Dynamic getDynamic(int index); }',
  'com/facebook/react/bridge/Dynamic':
    'public interface Dynamic { ReadableType getType(); double asDouble(); String asString(); ReadableArray asArray(); }',
  'com/horcrux/svg/Ask': `public class Ask {
    static void read(String kind, String text) throws Exception {
      switch (kind) {
        case "path": PathParser.parse(text); break;
        case "length": new SVGLength(text); break;
        case "text-length": PropHelper.fromRelative(text, 1, 1, 1); break;
        default: know(Class.forName("com.horcrux.svg." + kind), text);
      }
    }
    static void know(Class<?> vocabulary, String word) throws Exception {
      for (var method : vocabulary.getDeclaredMethods()) {
        if (method.getName().equals("getEnum")) { method.invoke(null, word); return; }
      }
      vocabulary.getMethod("valueOf", String.class).invoke(null, word);
    }
    public static void main(String[] none) throws Exception {
      var lines = new java.io.BufferedReader(new java.io.InputStreamReader(System.in));
      for (String line = lines.readLine(); line != null; line = lines.readLine()) {
        String[] parts = line.split(" ", 2);
        String text = new String(java.util.Base64.getDecoder().decode(parts[1]), "UTF-8");
        boolean isRead = true;
        try { read(parts[0], text); } catch (Throwable error) { isRead = false; }
        System.out.println(isRead);
      }
    }
  }`,
}

/**
 * The answer is the app's own. It is undefined where LOOKS has no entry for the name; as that
 * equals neither "true" nor "false", the question then counts as wrong.
 */
type Question = [kind: string, text: string, answer: boolean | undefined]

/**
 * Each goes through withSlips and is then asked as both kinds of length. For "5" that is the text
 * itself, 1 with a character less and 2 × 17 with one more: 36 texts, 72 questions.
 */
const LENGTHS = ['', 'normal', '5', '-.5px', '1.e2em', '50%', '2ex', '3 in', 'auto', 'NaN', 'medium', 'px', '1..5']

/** What a slip makes of a text: a character too few, or one too many. */
const withSlips = (text: string): string[] => [
  text,
  ...Array.from(text, (_, at) => text.slice(0, at) + text.slice(at + 1)),
  ...Array.from({ length: text.length + 1 }, (_, at) =>
    Array.from(' ,.-+05eEmZaN%\n\u00a0\u0663', (odd) => text.slice(0, at) + odd + text.slice(at)),
  ).flat(),
]

const [, , work = ''] = process.argv
const files = Object.entries(STAND_INS).map(([name, code]) => {
  // Java wants a public class in a file of its name, and the package line has to fit the folder:
  // "android/graphics/Path" becomes android/graphics/Path.java with "package android.graphics;".
  const file = join(work, `${name}.java`)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, `package ${dirname(name).replaceAll('/', '.')};\n${code}\n`)
  return file
})
execFileSync('javac', ['-nowarn', '-d', join(work, 'classes'), ...files, ...PARSERS])

const questions: Question[] = [
  ...PATHS.flatMap(([path]) => withSlips(path)).map((text): Question => ['path', text, isDrawablePath(text)]),
  ...LENGTHS.flatMap(withSlips).flatMap((text): Question[] => [
    ['length', text, isLength(text)],
    ['text-length', text, isTextLength(text)],
  ]),
  ...Object.entries(VOCABULARIES).flatMap(([name, vocabulary]) =>
    WORDS.map((word): Question => [vocabulary, word, LOOKS[name]?.(word)]),
  ),
]
/**
 * One question is one line. Slips put line breaks and spaces into the texts, so these travel as
 * Base64, and Ask splits at the first space: "3 in" as a length is sent as "length MyBpbg==".
 */
const input = questions.map(([kind, text]) => `${kind} ${Buffer.from(text).toString('base64')}\n`).join('')
/**
 * One Java process answers everything, a line of "true" or "false" for each question and in the
 * same order. Node's default limit for the output is 1 MiB, room for about 174,000 answers; beyond
 * it the call throws.
 */
const answers = execFileSync('java', ['-cp', join(work, 'classes'), 'com.horcrux.svg.Ask'], { input, encoding: 'utf8' })
/**
 * Without the trim, the last line break would add an empty answer and upset the comparison of
 * lengths below.
 */
const isRead = answers.trim().split('\n')
/**
 * Question and answer belong together by position alone. A question that got no answer counts as
 * wrong too.
 */
const wrong = questions.filter(([, , answer], index) => String(answer) !== isRead[index])
// Only the first 20 are shown, but all of them count for the result. The quoting makes a line
// break in a text visible.
for (const [kind, text, answer] of wrong.slice(0, 20)) {
  console.log(`${kind} ${JSON.stringify(text)}: the app says ${answer}, Android's parser the opposite`)
}
// The lengths are compared as well because the filter goes through the questions and would not
// notice answers left over.
if (isRead.length !== questions.length || wrong.length > 0) process.exit(1)
console.log(`${questions.length} paths, lengths and words: the app and Android's parsers agree.`)
