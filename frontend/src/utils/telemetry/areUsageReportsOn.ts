/** Whether this build has somewhere to send them. Without it, nobody is asked. */
export function areUsageReportsOn(): boolean {
  const { webApiUrl, sentryDsn } = window.appAPI.cloudSettings ?? {};
  return Boolean(webApiUrl || sentryDsn);
}
