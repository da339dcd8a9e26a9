/**
 * Gives each legal norm a short id and pairs it with the name to show and, where one is known, the
 * address of its text. The three prefixes are joined into the entries once, when the module loads,
 * so nothing is computed later. Tables of fiscal values cite a norm by its id through `IdDaFonte`,
 * which keeps the name and link in one place. A null `url` means the norm can be cited by name but
 * has no link.
 */
const PLANALTO = 'https://www.planalto.gov.br/ccivil_03'
/**
 * Built on PLANALTO, so it must stay below it: a template literal reads the constant at load time
 * and would throw if it were not yet initialised. No prefix ends in a slash, because the entries
 * supply it: `lc116` adds `/lcp116.htm`.
 */
const LEIS_COMPLEMENTARES = `${PLANALTO}/leis/lcp`
/**
 * Stops at the folder of the period; the entry adds year and kind of act, as `lei14848` does with
 * `/2024/lei/L14848.htm`. Acts of other periods spell out their own folder, like `lei14438` and
 * `decreto9580`. Complementary laws use the prefix above whatever their year, so `lc214` does not
 * belong here.
 */
const DESDE_2023 = `${PLANALTO}/_ato2023-2026`

/**
 * As normas de onde vêm os valores que uma empresa de serviços do Rio de Janeiro usa: federais e do estado.
 * As que não têm endereço fixo e aberto ficam sem link.
 */
export const BASE_FISCAL_RJ_FONTES = {
  adct: { norma: 'Constituição, ADCT', url: `${PLANALTO}/constituicao/constituicao.htm` },
  lc116: { norma: 'LC 116/2003', url: `${LEIS_COMPLEMENTARES}/lcp116.htm` },
  lc123: { norma: 'LC 123/2006', url: `${LEIS_COMPLEMENTARES}/lcp123.htm` },
  lc214: { norma: 'LC 214/2025', url: `${LEIS_COMPLEMENTARES}/lcp214.htm` },
  lc224: { norma: 'LC 224/2025', url: `${LEIS_COMPLEMENTARES}/lcp224.htm` },
  lc227: { norma: 'LC 227/2026', url: `${LEIS_COMPLEMENTARES}/lcp227.htm` },
  lei7689: { norma: 'Lei 7.689/1988', url: `${PLANALTO}/leis/l7689.htm` },
  lei8036: { norma: 'Lei 8.036/1990', url: `${PLANALTO}/leis/l8036consol.htm` },
  lei8212: { norma: 'Lei 8.212/1991', url: `${PLANALTO}/leis/l8212cons.htm` },
  lei8213: { norma: 'Lei 8.213/1991', url: `${PLANALTO}/leis/l8213cons.htm` },
  lei9093: { norma: 'Lei 9.093/1995', url: `${PLANALTO}/leis/l9093.htm` },
  lei9249: { norma: 'Lei 9.249/1995', url: `${PLANALTO}/leis/l9249.htm` },
  lei9250: { norma: 'Lei 9.250/1995', url: `${PLANALTO}/leis/l9250.htm` },
  lei9430: { norma: 'Lei 9.430/1996', url: `${PLANALTO}/leis/l9430.htm` },
  lei9715: { norma: 'Lei 9.715/1998', url: `${PLANALTO}/leis/l9715.htm` },
  lei9718: { norma: 'Lei 9.718/1998', url: `${PLANALTO}/leis/l9718.htm` },
  lei10637: { norma: 'Lei 10.637/2002', url: `${PLANALTO}/leis/2002/l10637.htm` },
  lei10666: { norma: 'Lei 10.666/2003', url: `${PLANALTO}/leis/2003/l10.666.htm` },
  lei10833: { norma: 'Lei 10.833/2003', url: `${PLANALTO}/leis/2003/l10.833.htm` },
  lei14438: { norma: 'Lei 14.438/2022', url: `${PLANALTO}/_ato2019-2022/2022/lei/L14438.htm` },
  lei14663: { norma: 'Lei 14.663/2023', url: `${DESDE_2023}/2023/lei/L14663.htm` },
  lei14759: { norma: 'Lei 14.759/2023', url: `${DESDE_2023}/2023/lei/L14759.htm` },
  lei14848: { norma: 'Lei 14.848/2024', url: `${DESDE_2023}/2024/lei/L14848.htm` },
  lei15191: { norma: 'Lei 15.191/2025', url: `${DESDE_2023}/2025/lei/L15191.htm` },
  lei15270: { norma: 'Lei 15.270/2025', url: `${DESDE_2023}/2025/lei/L15270.htm` },
  decreto9580: {
    norma: 'Decreto 9.580/2018 (RIR)',
    url: `${PLANALTO}/_ato2015-2018/2018/decreto/D9580.htm`,
  },
  decreto11864: { norma: 'Decreto 11.864/2023', url: `${DESDE_2023}/2023/decreto/D11864.htm` },
  decreto12342: { norma: 'Decreto 12.342/2024', url: `${DESDE_2023}/2024/decreto/D12342.htm` },
  decreto12797: { norma: 'Decreto 12.797/2025', url: `${DESDE_2023}/2025/decreto/D12797.htm` },
  leiRj5243: { norma: 'Lei estadual RJ 5.243/2008', url: null },
  decisaoDoBui: {
    norma:
      'Decisão judicial de 2023 sobre o Bilhete Único Intermunicipal, segundo a imprensa (não se conferiu se ainda vale)',
    url: null,
  },
  portaria2de2024: { norma: 'Portaria Interministerial MPS/MF 2/2024', url: null },
  portaria6de2025: { norma: 'Portaria Interministerial MPS/MF 6/2025', url: null },
  portaria13de2026: { norma: 'Portaria Interministerial MPS/MF 13/2026', url: null },
  resolucaoCmn4880: { norma: 'Resolução CMN 4.880/2020', url: null },
  in765: { norma: 'IN SRF 765/2007', url: null },
  in1234: { norma: 'IN RFB 1.234/2012', url: null },
  in2005: { norma: 'IN RFB 2.005/2021', url: null },
  in2043: { norma: 'IN RFB 2.043/2021', url: null },
  in2110: { norma: 'IN RFB 2.110/2022', url: null },
  in2145: { norma: 'IN RFB 2.145/2023', url: null },
  in2237: { norma: 'IN RFB 2.237/2024', url: null },
  in2248: { norma: 'IN RFB 2.248/2025', url: null },
  cosit17: { norma: 'Solução de Consulta Cosit 17/2017', url: null },
  manualDoEsocial: {
    norma: 'Manual de Orientação do eSocial (S-1.3)',
    url: 'https://www.gov.br/esocial/pt-br/documentacao-tecnica',
  },
  leiautesDaReinf: { norma: 'Leiautes da EFD-Reinf', url: null },
} satisfies Record<string, { norma: string; url: string | null }>

/**
 * A union of the exact ids, possible because the object uses `satisfies`, which checks the shape
 * without widening the keys. Annotating it as a Record would turn this type into plain `string`,
 * and a mistyped id in a citation would compile. Renaming or removing an id therefore breaks the
 * build wherever it is still cited.
 */
export type IdDaFonte = keyof typeof BASE_FISCAL_RJ_FONTES
