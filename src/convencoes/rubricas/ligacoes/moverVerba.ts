/*
 * Puts a payroll verba on a rubrica or takes it off, returning a new row and leaving the given one
 * untouched. comAVerba builds on semAVerba, so replacing a verba first closes the old one as a
 * period. Neither of them calls recusaDaLigacao: a caller that needs the check has to make it
 * before moving the verba.
 */
import { ehVerbaDaFolha } from '@/folha/verbas'
import { nomeDaVerba, type RubricaDaEmpresa, TIPOS_DE_RUBRICA } from '../rubricaDaEmpresa'
import { RUBRICA_PADRAO_DA_VERBA } from '../rubricasPadrao'

export const codigoDoSistema = (verba: string): string =>
  ehVerbaDaFolha(verba) ? RUBRICA_PADRAO_DA_VERBA[verba].codRubr : ''

/** A ligação de hoje vira um período: é por ele que o mês já fechado continua com o código de então. */
export function semAVerba(linha: RubricaDaEmpresa, agora: string): RubricaDaEmpresa {
  // verbaDesde and ligadaPeloSistema stay out of resto, so a new link does not inherit the old
  // start or the mark of an automatic link.
  const { verbaDesde, ligadaPeloSistema: _, periodosDaVerba = [], ...resto } = linha
  const { verba } = linha.dados
  if (!verba) return linha
  const periodo = { verba, ...(verbaDesde && { desde: verbaDesde }), ate: agora }
  return { ...resto, dados: { ...linha.dados, verba: null }, periodosDaVerba: [...periodosDaVerba, periodo] }
}

export const comAVerba = (linha: RubricaDaEmpresa, verba: string, agora: string): RubricaDaEmpresa => ({
  ...semAVerba(linha, agora),
  dados: { ...linha.dados, verba },
  verbaDesde: agora,
})

export function recusaDaLigacao(
  { codigo, dados, desativada, fimValid }: RubricaDaEmpresa,
  verba: string,
): string | null {
  // This test comes first because the standard table is indexed by the verba further down.
  if (!ehVerbaDaFolha(verba)) return `A verba da folha "${verba.slice(0, 40)}" não existe no sistema.`
  if (desativada) return `A rubrica ${codigo} está desativada: reative-a antes.`
  if (fimValid) return `A rubrica ${codigo} tem a validade encerrada.`
  if (!dados.natRubr) return `A rubrica ${codigo} está sem natureza: escolha-a antes.`
  const { tpRubr } = RUBRICA_PADRAO_DA_VERBA[verba]
  return dados.tpRubr === tpRubr
    ? null
    : `"${nomeDaVerba(verba)}" é ${TIPOS_DE_RUBRICA[tpRubr]?.toLowerCase()}, e a rubrica ${codigo} é de outro tipo.`
}
