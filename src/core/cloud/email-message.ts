export interface EmailAttachment {
  file: Blob;
  fileName: string;
  /** Only in the queue, and only for Safari: the content of the file, which is then empty. */
  arrayBuffer?: ArrayBuffer;
}

/** What an experience hands to the cloud worker. All other members travel along under their names. */
export interface EmailMessage {
  /** HTML. */
  body?: string | null;
  attachments?: EmailAttachment[] | null;
  /** Its databases can't hold the content of a file. */
  isSafari?: boolean | null;
  [member: string]: unknown;
}
