/** A touch that moves no farther is a tap. */
export const DRAG_BEGINS_PX = 6
