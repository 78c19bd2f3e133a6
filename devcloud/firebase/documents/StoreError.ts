const STATUSES = {
  INVALID_ARGUMENT: { http: 400, number: 3, message: 'The request is not understood.' },
  NOT_FOUND: { http: 404, number: 5, message: 'There is no such document.' },
  ALREADY_EXISTS: { http: 409, number: 6, message: 'The document exists already.' },
  PERMISSION_DENIED: { http: 403, number: 7, message: 'Missing or insufficient permissions.' },
  FAILED_PRECONDITION: { http: 400, number: 9, message: 'The document has changed meanwhile.' },
  UNAUTHENTICATED: { http: 401, number: 16, message: 'The token is not valid.' },
};

/** A refusal in the document store's own terms. */
export class StoreError extends Error {
  readonly httpStatus: number;
  /** By which a listener is told why it has ended. */
  readonly number: number;

  constructor(
    readonly status: keyof typeof STATUSES,
    message = STATUSES[status].message,
  ) {
    super(message);
    this.httpStatus = STATUSES[status].http;
    this.number = STATUSES[status].number;
  }

  /** As a call or a stream reports it. */
  get body() {
    return { error: { code: this.httpStatus, status: this.status, message: this.message } };
  }
}
