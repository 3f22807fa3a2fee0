/*
 * Lets the user pick a file, checks its ending and size on the phone, and uploads it. The server's
 * answer goes into the draft as the source, with an empty line, since nothing is parsed here. An
 * upload whose line is no longer awaited is dropped when it comes back.
 */
import { StyleSheet, Text, View } from 'react-native'
import { pickFile } from '@/platform/otherApps/documentPicker'
import { errorText } from '@/server/apiRequest'
import { FormCard, formStyles, SmallButton } from '@/ui/formKit'
import { Glyph } from '@/ui/Glyph'
import { cutText } from '@/ui/texts/cutText'
import { palette } from '@/ui/theme'
import { useTask } from '@/ui/useTask'
import { FILE_EXTENSIONS, FILE_MAX_BYTES } from '../draftChecks'
import type { StepProps } from '../stepProps'
import { uploadSubmissionFile } from '../submissionApi'

const KB = 1024
const MB = 1024 * KB

function fileSizeText(bytes: number): string {
  // Zero gives an empty text, which the caller filters out together with its separator.
  if (bytes === 0) return ''
  // At least 1 KB is shown: 300 bytes would round to 0. From 1,048,576 bytes on it is MB with one
  // decimal, so 1,572,864 gives 1.5 MB.
  return bytes >= MB ? `${(bytes / MB).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / KB))} KB`
}

/** Why a file can't be taken; null when it can. */
function fileProblem(name: string, sizeBytes: number | null): string | null {
  // The part after the last dot: `trail.v2.GPX` gives `gpx`. A name without a dot gives an empty
  // ending, which isn't in the list and is refused.
  const ending = name.includes('.') ? name.slice(name.lastIndexOf('.') + 1).toLowerCase() : ''
  if (!FILE_EXTENSIONS.includes(ending)) return '这个格式暂时不支持：可以传 GPX、KML、Word、PDF、TXT 或图片。'
  // A size the picker doesn't know counts as 0 and passes; exactly 10 MB passes too.
  return (sizeBytes ?? 0) > FILE_MAX_BYTES ? '文件太大了，10 MB 以内。' : null
}

/**
 * Limits the name's part of `sourceRef` alone; the `file:` prefix comes on top.
 */
const REF_MAX = 70

const FAILED = '文件没传上去，请重试。'

export function FilePicker({ draft: { sourceFile }, accessToken, change, awaitLine }: StepProps) {
  const { busy: isUploading, error, run, fail, clearError } = useTask(FAILED)

  async function choose() {
    // Removes the message of the last try before the picker opens, so it doesn't stay when the
    // user picks nothing.
    clearError()
    const file = await pickFile().catch((failure) => fail(errorText(failure, FAILED)))
    if (!file) return
    const problem = fileProblem(file.name, file.sizeBytes)
    if (problem) return fail(problem)
    // Taken before the upload starts and asked again after it, so that the answer can be matched
    // with what the draft waits for by then.
    const target = awaitLine()
    void run(
      () => uploadSubmissionFile(accessToken, file),
      (uploaded) => {
        if (!target()) return
        // `line` and `distanceM` are emptied together with the new source, or a line from before
        // would stay in the draft beside a file it doesn't belong to.
        change({
          sourceFile: uploaded,
          sourceLabel: uploaded.name,
          sourceRef: `file:${cutText(uploaded.name, REF_MAX)}`,
          line: [],
          distanceM: null,
        })
      },
    )
  }

  return (
    <FormCard title="导入路线">
      {sourceFile ? (
        <View style={styles.file}>
          <Glyph name="checkmark-circle" size={20} color={palette.success} />
          <View style={styles.texts}>
            <Text style={formStyles.label}>已上传</Text>
            <Text style={formStyles.muted}>
              {[sourceFile.name, fileSizeText(sourceFile.size)].filter(Boolean).join(' · ')}
            </Text>
          </View>
        </View>
      ) : null}
      <SmallButton
        tone="accent"
        icon="folder-open-outline"
        label={isUploading ? '正在上传…' : sourceFile ? '换一个' : '选择文件'}
        disabled={isUploading}
        onPress={() => void choose()}
      />
      <Text style={formStyles.muted}>
        10 MB 以内。手机上不解析、不预览，GPX 也一样；提交后我们来整理路线，整理不出来由审核人员处理，你不用再做什么。
      </Text>
      {error ? <Text style={formStyles.warn}>{error}</Text> : null}
    </FormCard>
  )
}

const styles = StyleSheet.create({
  file: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 2 },
})
