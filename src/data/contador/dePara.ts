/**
 * Tells keys under one prefix apart, leaving out two exact suffixes that are not accounts.
 */
export const PREFIXO_DO_DE_PARA = 'contabil.depara.'
const NAO_SAO_CONTAS = ['grupo_dfc_para_natureza', 'ibs_cbs']

export const eChaveDeDePara = (chave: string): boolean =>
  chave.startsWith(PREFIXO_DO_DE_PARA) && !NAO_SAO_CONTAS.includes(chave.slice(PREFIXO_DO_DE_PARA.length))
