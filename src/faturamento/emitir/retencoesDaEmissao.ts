import type { Dia, Mes } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import { comDeducoesDoMes, lerDeducoesDaNota } from '../retencoes/deducoes'
import { retencoesComALei } from '../retencoes/lei/compararComALei'
import type { ContextoDaLei } from '../retencoes/lei/fatosDaNota'
import { postoDaPrestacao, queDizemACidade } from '../retencoes/lei/localDaPrestacao'
import type { Contrato, Fatura } from '../tipos'

export interface ContextoDaEmissao extends Omit<ContextoDaLei, 'posto' | 'competencia'> {
  contrato: Contrato
  postosDoCliente: readonly Posto[]
  hoje: Dia
}

type Nota = Pick<Fatura, 'deducoesInss' | 'dataVencimento'> & {
  brutoCentavos: number
  competencia?: Mes
  /** Sem eles, os do contrato. */
  postoIds?: string[]
}

export const postosDoContrato = ({ contrato, postosDoCliente }: ContextoDaEmissao): string[] =>
  postosDoCliente.filter(posto => posto.contratoId === contrato.id).map(({ id }) => id)

/** Uma conta só para a linha do "a faturar", a medição e a fatura que o servidor emite. */
export function retencoesDaEmissao(nota: Nota, contexto: ContextoDaEmissao) {
  const { contrato, postosDoCliente, hoje } = contexto
  const doMes = lerDeducoesDaNota(nota.deducoesInss)
  const postoIds = nota.postoIds ?? postosDoContrato(contexto)
  const posto = postoDaPrestacao(postoIds, postosDoCliente, contrato.clienteId, contrato)
  const cobrados = postosDoCliente.filter(({ id }) => postoIds.includes(id))
  const postos = queDizemACidade(cobrados, nota.competencia)
  return retencoesComALei(
    nota.brutoCentavos,
    (doMes && comDeducoesDoMes(contrato, doMes)) ?? contrato,
    { ...contexto, posto, postos, competencia: nota.competencia ?? '' },
    { emissao: hoje, vencimento: nota.dataVencimento },
  )
}
