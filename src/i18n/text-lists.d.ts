/** Lists of texts come into a script as they stand in their file. */
declare module '*.tsv' {
  const list: string;
  export default list;
}
