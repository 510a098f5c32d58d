/*
 * Fills in `URL.canParse` and `crypto.randomUUID` where they are missing, and leaves native ones
 * alone.
 */
import { UUIDUtils } from '../../core/utils/uuid-utils';

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base));
  } catch {
    return false;
  }
};

crypto.randomUUID ??= UUIDUtils.generateUUID as Crypto['randomUUID'];
