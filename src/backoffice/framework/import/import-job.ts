/*
 * Posts a workbook form and settles one promise with the outcome, telling the caller how far the
 * upload has come. It runs on XMLHttpRequest, whose upload object reports the bytes sent.
 */
import type { ReplyTo } from '../../../shared/requests/service';
import { ApiError, type ErrorReply } from '../../../shell/request/api-error';
import { language } from '../../../shell/texts/language';

const INTERRUPTED = 'Upload interrupted. Check the connection and try again.';

/**
 * Sends a workbook and tells how much of it is there, in whole percent. Checking a large one may take minutes: there is no
 * time limit.
 */
export function uploadMigration(
  body: FormData,
  onProgress: (percent: number) => void,
  endpoint = '/api/migration/preview',
): Promise<ReplyTo<'POST /api/migration/preview'>> {
  return new Promise((done, fail) => {
    const request = new XMLHttpRequest();
    request.open('POST', endpoint);
    request.responseType = 'json';
    request.setRequestHeader('Accept', 'application/json');
    request.setRequestHeader('Accept-Language', language());
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      // With 512 of 2048 bytes sent this reports 25. An unknown total would make the division
      // meaningless, so such events are skipped.
      if (lengthComputable) onProgress(Math.round((loaded / total) * 100));
    };
    request.onerror = () => fail(new Error(INTERRUPTED));
    // An abort fires no error event, so without this the promise would stay pending.
    request.onabort = request.onerror;
    request.onload = () => {
      // A body that cannot be parsed as JSON arrives as null, so even a 200 then ends as a
      // failure.
      const reply = request.response as (ReplyTo<'POST /api/migration/preview'> & ErrorReply) | null;
      if (request.status >= 200 && request.status < 300 && reply) done(reply);
      else
        fail(
          new ApiError(request.status, {
            ...reply,
            error: { ...reply?.error, message: reply?.error?.message || 'Workbook validation failed.' },
          }),
        );
    };
    request.send(body);
  });
}
