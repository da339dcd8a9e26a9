import { iguais } from '@nuvem/comum/consulta'
import type { Cliente } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { ComPassado } from '@/data/passado/passado'
import { brutoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista } from '../fatura/leitura'
import { retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { comDeducoesDoMes, lerDeducoesDaNota } from '../retencoes/deducoes'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes, deQuemNaoOTem, ficaComQuemOTeve, PARTES_DO_CONTRATO } from './contratoNoMes'
import { valorDoMesDoContrato } from './valorDoMes'
import { vencimentoDoContrato } from './vencimentoDoContrato'

/** O que a prevista copia do contrato, e nele pode mudar antes de ela se emitir. */
export const DO_CONTRATO = ['valorMensalCentavos', 'reajustes', ...PARTES_DO_CONTRATO] as const

interface Mudanca {
  /** Como está agora, já passado por `contratoAteOEncerramento`. */
  contrato: Contrato
  /** O que, do contrato de antes, diz como a prevista nasceu. */
  era: Pick<Contrato, (typeof DO_CONTRATO)[number] | 'diaVencimento' | 'calendarioFaturamento'> & ComPassado
  /** O dia em que mudou. */
  em: Dia
  /** Os que o contrato teve: cada um combina os seus prazos. */
  clientes?: readonly Cliente[]
  calendarioUtil?: CalendarioDeDiasUteis | null
}

/** A que já se cobrou, ou de que saiu nota fora do sistema, ainda que por emitir, fica como o cliente a viu. */
export const segueOContrato = (fatura: Fatura): boolean =>
  faturaPrevista(fatura) && !fatura.agrupamento && !fatura.numeroNotaFiscal && !recebimentosDaFatura(fatura).length

/** Ela pode não ter visto o contrato passar a outro: estava excluída, num mês fechado, ou era de outro mês. */
export const comOClienteDoMes = (fatura: Fatura, { clienteId }: Pick<Contrato, 'clienteId'>): Fatura =>
  clienteId && segueOContrato(fatura) ? { ...fatura, clienteId } : fatura

/** Uma correção chega a todas; se o contrato passou mesmo a outro, as dos meses de antes continuam de quem o tinha. */
function partesNovas(prevista: Fatura, { contrato, era }: Mudanca): Partial<Fatura> {
  if (deQuemNaoOTem(era, prevista) || ficaComQuemOTeve(contrato, prevista)) return {}
  const antes = contratoNoMes(era, prevista.competencia)
  const agora = contratoNoMes(contrato, prevista.competencia)
  return Object.fromEntries(
    PARTES_DO_CONTRATO.filter(
      parte => agora[parte] && agora[parte] !== antes[parte] && (prevista[parte] || '') === (antes[parte] || ''),
    ).map(parte => [parte, agora[parte]]),
  )
}

/** Quem passa a pagar tem o prazo que combinou, e não o do cliente de antes; o que alguém pôs à mão fica. */
function prazoNovo(prevista: Fatura, { contrato, era, clientes = [], calendarioUtil }: Mudanca): Partial<Fatura> {
  const { competencia = '', dataVencimento = '', adicional, medicaoId } = prevista
  if (adicional || medicaoId) return {}
  const [antes, agora] = [{ ...contrato, ...era }, contrato].map(um => {
    const { clienteId } = contratoNoMes(um, competencia)
    const cliente = clientes.find(({ id }) => id === clienteId)
    return vencimentoDoContrato(um, competencia, { cliente, calendarioUtil })
  })
  if (dataVencimento !== antes!.dataVencimento || iguais(antes, agora)) return {}
  return { dataVencimento: agora!.dataVencimento, vencimentoPor: agora!.vencimentoPor }
}

export function retencoesDaPrevista(
  prevista: Fatura,
  valorCentavos: number,
  { contrato, em }: Pick<Mudanca, 'contrato' | 'em'>,
  base?: BaseParaCalculo,
) {
  const { dataVencimento, deducoesInss } = prevista
  const datas = { emissao: em, ...(dataVencimento && { vencimento: dataVencimento }) }
  const deducoes = lerDeducoesDaNota(deducoesInss)
  const comAsDoMes = deducoes && comDeducoesDoMes(contrato, deducoes)
  return retencoesDoContrato(valorCentavos, comAsDoMes ?? contrato, datas, base).gravadas ?? undefined
}

/**
 * O reajuste diz desde quando vale, e quem escreve outro valor também: o que se deve dos meses de antes não muda. A prevista com
 * outro valor foi alguém que o pôs.
 */
function valorNovo(prevista: Fatura, mudanca: Mudanca, base?: BaseParaCalculo): Partial<Fatura> {
  const { contrato, era } = mudanca
  const { competencia = '', origem, adicional, medicaoId } = prevista
  const reajustado = comoLista(contrato.reajustes).length > comoLista(era.reajustes).length
  const segue = reajustado ? !medicaoId : origem === 'recorrencia'
  if (!segue || adicional) return {}
  const antes = valorDoMesDoContrato({ ...contrato, ...era }, competencia)
  const { valorCentavos, proRata, reajusteAplicado } = valorDoMesDoContrato(contrato, competencia)
  if (valorCentavos <= 0 || valorCentavos === antes.valorCentavos) return {}
  if (brutoDaFatura(prevista) !== antes.valorCentavos) return {}
  const retencoes = retencoesDaPrevista(prevista, valorCentavos, mudanca, base)
  return { valorCentavos, proRata, reajusteAplicado, retencoes }
}

/** O que muda numa fatura por emitir quando o contrato dela muda; nulo quando ela fica como está. */
export function previstaComoOContrato(
  prevista: Fatura,
  mudanca: Mudanca,
  base?: BaseParaCalculo,
): Partial<Fatura> | null {
  if (!segueOContrato(prevista)) return null
  const partes = partesNovas(prevista, mudanca)
  const prazo = partes.clienteId ? prazoNovo(prevista, mudanca) : {}
  const noPrazo = { ...prevista, ...prazo }
  const campos = {
    ...partes,
    ...prazo,
    // O que se retém depende do dia em que se paga.
    ...(prazo.dataVencimento &&
      prevista.retencoes && { retencoes: retencoesDaPrevista(noPrazo, brutoDaFatura(prevista), mudanca, base) }),
    ...valorNovo(noPrazo, mudanca, base),
  }
  return Object.keys(campos).length ? campos : null
}
