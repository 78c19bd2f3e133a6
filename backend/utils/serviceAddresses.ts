/** The addresses of the services around the program. None has a default: what is not configured is off. */
export function getServiceAddresses(environment = process.env) {
  return {
    supportUrl: environment.OV_SUPPORT_URL,
    postBackgroundsPrefix: environment.OV_POST_BACKGROUNDS_URL,
    signInHosts: {
      providers: environment.OV_SIGN_IN_PROVIDER_HOSTS?.split(',').map((host) => host.trim()) ?? [],
      handler: environment.OV_SIGN_IN_HANDLER_HOST,
    },
  };
}
