package com.ranvik.device.receiver

/** Longer than any sentence; what goes on beyond it is something else. */
private const val MAX_LENGTH = 200

/** Finds whole sentences in a receiver's stream of bytes. Halves, damaged ones and everything else are dropped. */
class NmeaSentences {
  private val text = StringBuilder()
  private var inside = false

  /** The fields of the sentence that this byte completes, its name first ("GPRMC"); null in all other cases. */
  fun take(byte: Int): List<String>? {
    val char = byte.toChar()
    if (char == '$') {
      text.clear()
      inside = true
      return null
    }
    if (!inside) return null
    text.append(char)
    val star = text.length - 3
    if (star >= 0 && text[star] == '*') {
      inside = false
      return text.substring(0, star).takeIf { sumOf(it) == text.substring(star + 1).toIntOrNull(16) }?.split(',')
    }
    if (char !in ' '..'~' || text.length > MAX_LENGTH) inside = false
    return null
  }
}

private fun sumOf(body: String): Int = body.fold(0) { sum, char -> sum xor char.code }
