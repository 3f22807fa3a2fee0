import { create } from '@/platform/store'

/** Whether the profile tab shows the sign-in form to a user whose session has expired. */
export const useSignInAgain = create<{ isWanted: boolean }>(() => ({ isWanted: false }))

export const wantToSignInAgain = (isWanted: boolean): void => useSignInAgain.setState({ isWanted })
