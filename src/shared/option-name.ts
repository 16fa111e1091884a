/** The name of an item's size; nothing where it only stands for "the one size there is". */
export function optionName(name: string | null | undefined): string {
  return name && name.toLowerCase() !== 'default_sku_name' ? name : '';
}
