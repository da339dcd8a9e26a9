/*
 * Finds the old payroll expenses that repeated VT and VR under the benefits category, and weighs
 * the evidence that each one is a repeat. linhasDeBeneficioEmDobro filters and judges the expenses
 * for the list, and the same filter goes out in AINDA_EM_DOBRO for the check before deletion, so
 * both apply one definition. provaDoDobro separately compares a row's value with closed payrolls
 * and with the VT and VR expenses of the same posto and month. Everything here is calculation on
 * data passed in.
 */
import { type Dia, ehMes, type Mes } from '@/data/calendario/dias'
import { soma } from '@/data/empresa/somaDe'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { idAntigoDaPonte, VERSAO_DA_PONTE } from '@/folha/contas/ponteDaFolha'
import type { FolhaFechada } from '@/folha/folhaFechada'
import { type VeredictoDaConta, veredictoDaContaEmDobro } from '../veredictoDaConta'

/** O lançamento antigo da folha repetia, numa conta de "benefícios", o VT e o VR que já tinham as suas. */
export interface LinhaEmDobro {
  id: string
  competencia: Mes
  postoId: string
  valorCentavos: number
  descricao: string
  veredicto: VeredictoDaConta
}

const idAntigo = (mes: string, postoId: string, categoriaId: string) =>
  idAntigoDaPonte({ competenciaFolha: mes.slice(0, 7), postoId, categoriaId })

/**
 * Category alone isn't enough: the id must also be the one the old posting would build from the
 * row's own month, posto and category. A missing versaoPonte counts as 0, hence as old. The month
 * and posto tests come before the id so that it is only rebuilt from usable parts.
 */
const ehLinhaEmDobro = ({ id, origem, categoriaId, versaoPonte, competenciaFolha = '', postoId }: Despesa): boolean =>
  origem === ORIGEM_DA_PONTE &&
  categoriaId === CATEGORIAS_DA_PONTE.beneficios &&
  (versaoPonte || 0) < VERSAO_DA_PONTE &&
  ehMes(competenciaFolha.slice(0, 7)) &&
  !!postoId &&
  id === idAntigo(competenciaFolha, postoId, categoriaId)

/** Para a última conferência, antes de apagar. */
export const AINDA_EM_DOBRO = {
  eh: ehLinhaEmDobro,
  mudou: 'mudou desde que a lista foi montada e já não é a linha em dobro',
}

/**
 * Oldest month first and, within a month, the largest value first. The ! marks rely on
 * ehLinhaEmDobro having already required a valid month and a posto.
 */
export const linhasDeBeneficioEmDobro = (despesas: readonly Despesa[], hoje: Dia, fechadoAte?: string | null) =>
  despesas
    .filter(ehLinhaEmDobro)
    .map(
      (despesa): LinhaEmDobro => ({
        id: despesa.id,
        competencia: despesa.competenciaFolha!.slice(0, 7),
        postoId: despesa.postoId!,
        valorCentavos: Math.round(despesa.valorCentavos || 0),
        descricao: despesa.descricao ?? '',
        veredicto: veredictoDaContaEmDobro(despesa, hoje, fechadoAte),
      }),
    )
    .sort((a, b) => a.competencia.localeCompare(b.competencia) || b.valorCentavos - a.valorCentavos)

/**
 * Splits the rows by whether they can be deleted. The overall total is the sum of both sides, so
 * it always equals apagaveisCentavos plus travadasCentavos.
 */
export function resumoDaLimpeza(linhas: readonly LinhaEmDobro[]) {
  const valores = (podem: boolean) => linhas.flatMap(l => (l.veredicto.podeApagar === podem ? l.valorCentavos : []))
  const livres = valores(true)
  const presas = valores(false)
  return {
    quantas: linhas.length,
    totalCentavos: soma(livres) + soma(presas),
    apagaveis: livres.length,
    apagaveisCentavos: soma(livres),
    travadas: presas.length,
    travadasCentavos: soma(presas),
  }
}

export const idsVtVrDoPosto = (competencia: string, postoId: string): string[] =>
  [CATEGORIAS_DA_PONTE.vt, CATEGORIAS_DA_PONTE.vr].map(categoria => idAntigo(competencia, postoId, categoria))

export interface ProvaDoDobro {
  /**
   * Null means there was no closed payroll to read; 0 means there was one, without vale for this
   * posto.
   */
  folhaCentavos: number | null
  lancadoCentavos: number | null
  prova: 'folha' | 'lancamentos' | 'sem-dado' | 'nao-bate'
}

interface FontesDaProva {
  linha: Pick<LinhaEmDobro, 'competencia' | 'postoId' | 'valorCentavos'>
  fechadas: readonly Pick<FolhaFechada, 'linhas'>[]
  irmas: ReadonlyMap<string, number>
}

export function provaDoDobro({ linha: { competencia, postoId, valorCentavos }, fechadas, irmas }: FontesDaProva) {
  // One subtotal per closed payroll, kept apart because the old row may equal a single payroll or
  // all of them together.
  const porFolha = fechadas.map(({ linhas }) =>
    soma(linhas.flatMap(l => (l.postoId === postoId ? (l.r.custoVTEmpresa || 0) + (l.r.custoVREmpresa || 0) : []))),
  )
  const separadas = idsVtVrDoPosto(competencia, postoId).flatMap(id => irmas.get(id) ?? [])
  const folhaCentavos = porFolha.length ? soma(porFolha) : null
  const lancadoCentavos = separadas.length ? soma(separadas) : null
  const como = (prova: ProvaDoDobro['prova']): ProvaDoDobro => ({ folhaCentavos, lancadoCentavos, prova })
  // With payrolls of 100 and 200 for the posto, porFolha is [100, 200] and the total 300, so a row
  // of 300 or of 200 matches. For 200 the returned folhaCentavos becomes 200, the figure that
  // matched, and not 300. A row of 0 is never proof, even against a payroll of 0.
  if (valorCentavos > 0 && [...porFolha, folhaCentavos].includes(valorCentavos))
    return { ...como('folha'), folhaCentavos: valorCentavos }
  if (valorCentavos > 0 && lancadoCentavos === valorCentavos) return como('lancamentos')
  return como(folhaCentavos === null && lancadoCentavos === null ? 'sem-dado' : 'nao-bate')
}
