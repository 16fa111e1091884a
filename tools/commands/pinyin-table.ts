/*
 * Generates a TypeScript source file that maps each toneless syllable to a string of characters.
 * The rows are seeded with a short list kept by hand, then every character of the GB2312 range
 * joins the row of each of its readings. As the rows are sets, which keep the order of insertion
 * and drop duplicates, the seeded characters stay in front.
 */
import { writeFileSync } from 'node:fs';
import { pinyin } from 'pinyin-pro';

const FILE = 'src/bridge/menu-language/pinyin-characters.ts';

/** Characters that a register needs most stand first in their syllable's row. */
const FIRST = `ai 爱; bao 包; bin 份; bing 冰饼; bu 不; cai 菜; cha 茶; chan 单; chang 长; chao 炒; chen 称; cheng 称;
chong 重; cong 从葱; cuo 错; da 大; dan 蛋单; dao 到; de 的; deng 等; dian 点; dou 都豆; dui 对; duo 多; fan 饭; fei 非;
fen 份粉; fu 腐付; ge 个; gong 工红; guan 关; guo 国; ha 虾; hai 海; hang 行; hao 好号; he 和喝; hen 很; heng 行; hong 红;
hu 和; hui 会; ji 鸡给; jia 家加; jiang 姜; jiao 椒饺; jie 她; jiu 就酒; kan 看; ke 可客; kuai 会快; la 辣; lai 来; lao 乐;
le 了乐; leng 冷; liao 了; lu 绿; lv 绿; man 慢; mei 没; men 们; mi 米; mian 面; ming 名; mo 没; nai 能奶; ni 你; nian 年;
qian 钱; qing 请青清; qu 去; re 热; ren 人; rou 肉; shan 单; shang 上汤; shao 少烧; sheng 生; shi 是时; shui 说水; shuo 说;
suo 索; ta 他她; tai 太; tang 汤糖; tian 天甜; wan 晚; wei 为; wen 问文; wo 我; wu 午; xia 下虾; xian 鲜; xiang 羊香想;
xiao 小; xie 谢蟹; xing 行; xue 学; ya 鸭; yan 盐言; yang 羊; yao 要乐; ye 也; yi 一; yin 音; you 有油; yu 鱼语; yuan 原;
yue 说乐; zai 在; zhao 着; zhe 这着; zheng 蒸正; zhi 支; zhong 中重; zhu 猪; zhuo 着桌; zi 子; zuo 作坐`;

/** Writes the table of Chinese characters by syllable anew: all of GB2312, under each of their readings. */
export default async function pinyinTable(): Promise<void> {
  const rows = new Map<string, Set<string>>();
  for (const entry of FIRST.split(/;\s/)) {
    // A Set made from a string takes it apart by character: "bing 冰饼" gives the key "bing" and two
    // entries.
    const [syllable, characters] = entry.split(' ');
    rows.set(syllable!, new Set(characters));
  }
  for (const character of simplifiedCharacters())
    for (const syllable of readings(character)) {
      if (!rows.has(syllable)) rows.set(syllable, new Set());
      rows.get(syllable)!.add(character);
    }
  const lines = [...rows]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([name, row]) => `  ${name}: '${[...row].join('')}',`);
  writeFileSync(FILE, `${HEAD}${lines.join('\n')}\n});\n`);
  console.log(`Wrote ${rows.size} syllables to ${FILE}.`);
}

const HEAD = `// Made by "node tools/run.mjs pinyin-table"; change the table there.

/** Simplified characters by toneless syllable ("ü" is "v"), in the order in which the keyboard offers them. */
export const pinyinCharacters = (): Readonly<Record<string, string>> => ({
`;

/** In the order of their codes: the common ones by reading, then the others by radical. */
function simplifiedCharacters(): string[] {
  const decoder = new TextDecoder('gb2312');
  const characters: string[] = [];
  // Each character has two bytes: a row from 0xb0 to 0xf7 and one of 94 cells in it. Cells without
  // a character don't decode to a single Han character, and the filter below drops them.
  for (let row = 0xb0; row <= 0xf7; row++)
    for (let cell = 0xa1; cell <= 0xfe; cell++) characters.push(decoder.decode(Uint8Array.of(row, cell)));
  return characters.filter(character => /^\p{Script=Han}$/u.test(character));
}

/**
 * A character with several readings lands in several rows. The option v writes "lü" as "lv", as
 * the seeded rows do; otherwise the two would stand apart.
 */
function readings(character: string): string[] {
  return pinyin(character, { type: 'array', multiple: true, toneType: 'none', v: true });
}
