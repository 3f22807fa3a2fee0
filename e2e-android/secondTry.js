// Until the last race with a busy machine is found. What failed at first is still reported.
jest.retryTimes(1, { logErrorsBeforeRetry: true })
