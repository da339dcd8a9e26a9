import type { Dia, Mes } from '@/data/calendario/dias'
import type { Posto } from '@/escalas/tipos'
import { diaDePagamentoPrevisto } from '../fatura/vencimento'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { comDeducoesDoMes, lerDeducoesDaNota } from '../retencoes/deducoes'
import { compararComALei, type RetencoesComALei } from '../retencoes/lei/compararComALei'
import type { ContextoDaLei } from '../retencoes/lei/fatosDaNota'
import { type ComIssDeCadaCidade, comIssDeCadaCidade } from '../retencoes/lei/issDeCadaCidade'
import {
  comoEramNoMes,
  postoDaPrestacao,
  postosDoContratoNoMes,
  queDizemACidade,
} from '../retencoes/lei/localDaPrestacao'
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
  valorDoPosto?: ReadonlyMap<string, number>
}

export const postosDoContrato = (
  { contrato, postosDoCliente }: ContextoDaEmissao,
  competencia: Mes | undefined,
): string[] => postosDoContratoNoMes(postosDoCliente, contrato.id, competencia).map(({ id }) => id)

/** Uma conta só para a linha do "a faturar", a medição e a fatura que o servidor emite. */
export function retencoesDaEmissao(
  nota: Nota,
  contexto: ContextoDaEmissao,
): RetencoesComALei & Pick<ComIssDeCadaCidade, 'issPorConferir'> {
  const { contrato, hoje, fonte } = contexto
  const postosDoCliente = comoEramNoMes(contexto.postosDoCliente, nota.competencia)
  const doMes = lerDeducoesDaNota(nota.deducoesInss)
  const dele = postosDoContrato(contexto, nota.competencia)
  const postoIds = nota.postoIds ?? dele
  const posto = postoDaPrestacao(postoIds, postosDoCliente, contrato.clienteId, contrato)
  const com = (ids: readonly string[]) => postosDoCliente.filter(({ id }) => ids.includes(id))
  const postos = queDizemACidade(com(postoIds), nota.competencia)
  const comAsDoMes = (doMes && comDeducoesDoMes(contrato, doMes)) ?? contrato
  const datas = { emissao: hoje, vencimento: diaDePagamentoPrevisto(nota, hoje) }
  const { issPorConferir, ...doContrato } = comIssDeCadaCidade(
    retencoesDoContrato(nota.brutoCentavos, comAsDoMes, datas, fonte),
    { ...nota, postos },
    { ...contexto, postosDoContrato: com([...dele, ...postoIds]) },
  )
  const lei = { ...contexto, posto, postos, competencia: nota.competencia ?? '' }
  return { ...compararComALei(doContrato, nota.brutoCentavos, comAsDoMes, lei, datas), issPorConferir }
}
