import type { Mes } from '@/data/calendario/dias'
import { empresaDaFatura, faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { inssRetidoDaFatura } from '@/faturamento/creditos/creditosDeRetencao'
import { diaDeEmissaoDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { EstimativaDaFolha } from './estimarFolhaDoMes'

/** Pela chave "empresa|competência". */
export interface InssRetido {
  retido: ReadonlyMap<string, number>
  confirmados: ReadonlySet<string>
}

/** A retenção é do mês em que a nota sai (Lei 8.212, art. 31), e só é certa quando todas as dele já saíram. */
export function inssRetidoPorEmpresa(faturas: readonly Fatura[], contratos: readonly Contrato[]): InssRetido {
  const porId = mapaPorId(contratos)
  const [retido, porEmitir] = [new Map<string, number>(), new Set<string>()]
  for (const fatura of faturas) {
    const centavos = faturaCancelada(fatura) ? 0 : inssRetidoDaFatura(fatura)
    if (!centavos) continue
    const chave = `${empresaDaFatura(fatura, porId)}|${diaDeEmissaoDaFatura(fatura).slice(0, 7)}`
    retido.set(chave, (retido.get(chave) ?? 0) + centavos)
    if (faturaPrevista(fatura)) porEmitir.add(chave)
  }
  return { retido, confirmados: new Set([...retido.keys()].filter(chave => !porEmitir.has(chave))) }
}

export interface InssAbatido {
  abatido: number
  sobra: number
  confirmado: boolean
}

type Previdencia = Pick<EstimativaDaFolha, 'inssPatronalCentavos' | 'inssDoEmpregadoCentavos'> &
  Partial<Pick<EstimativaDaFolha, 'maternidadeCentavos'>>

/** O que a guia cobra antes do que os clientes retiveram: o salário-maternidade já se compensou nela. */
export const previdenciaARecolher = (folha: Previdencia): number =>
  Math.max(0, folha.inssPatronalCentavos + folha.inssDoEmpregadoCentavos - (folha.maternidadeCentavos ?? 0))

/** O crédito de uma empresa só abate a guia dela. */
export function abaterInssRetido(
  { retido, confirmados }: InssRetido,
  competencia: Mes,
  empresaId: string,
  folha: Previdencia,
): InssAbatido {
  const chave = `${empresaId}|${competencia}`
  const credito = empresaId ? Math.max(0, Math.round(retido.get(chave) ?? 0)) : 0
  const abatido = Math.min(credito, previdenciaARecolher(folha))
  return { abatido, sobra: credito - abatido, confirmado: credito > 0 && confirmados.has(chave) }
}
