import { type ApiClient, createApiClient } from '@backend/services/cloud/apiClient';

/** The client's own retries would only make a failing cloud take longer. */
export function clientWithoutRetries(address: string): Pick<ApiClient, 'get' | 'post' | 'del'> {
  const client = createApiClient(address);
  const once = { retry: false } as const;
  return {
    get: (path, options) => client.get(path, { ...options, ...once }),
    post: (path, body, options) => client.post(path, body, { ...options, ...once }),
    del: (path, options) => client.del(path, { ...options, ...once }),
  };
}
