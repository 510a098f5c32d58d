import addresses from 'email-addresses';

/** Whether the text names at least one mailbox, with commas or with semicolons between several. */
export function isAddressList(input: string): boolean {
  return [',', ';'].some((addressListSeparator) => {
    try {
      const list = addresses.parseAddressList({ input, addressListSeparator, rejectTLD: true });
      return list?.some((entry) => entry.type === 'mailbox' || entry.addresses.length > 0);
    } catch {
      // The parser throws on some texts that are no addresses.
      return false;
    }
  });
}
