import { iguais } from '@nuvem/comum/consulta'
import type { Cliente } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import { faturaPrevista } from '@/data/empresa/faturas'
import type { ComPassado } from '@/data/passado/passado'
import { brutoDaFatura, recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { comoLista } from '../fatura/leitura'
import type { Contrato, Fatura } from '../tipos'
import { contratoNoMes, deQuemNaoOTem, ficaComQuemOTeve, PARTES_DO_CONTRATO } from './contratoNoMes'
import { type ComoSePreve, retencoesDaPrevista } from './retencoesDaPrevista'
import { valorDoMesDoContrato } from './valorDoMes'
import { vencimentoDoContrato } from './vencimentoDoContrato'

const DO_VALOR = ['valorMensalCentavos', 'reajustes', ...PARTES_DO_CONTRATO] as const

/**
 * O que a prevista tira do contrato, e nele pode mudar antes de ela se emitir. Os três últimos dizem quanto a nota retém: o endereço é
 * o da prestação, se nenhum posto diz a cidade.
 */
export const DO_CONTRATO = [...DO_VALOR, 'retencoes', 'fiscal', 'enderecos'] as const

/** O que, do contrato de antes, diz como a prevista nasceu. */
export type ContratoDeAntes = Pick<Contrato, (typeof DO_VALOR)[number] | 'diaVencimento' | 'calendarioFaturamento'> &
  ComPassado

/** O contrato, como está agora, já passado por `contratoAteOEncerramento`; `em`, o dia em que mudou. */
interface Mudanca extends ComoSePreve {
  era: ContratoDeAntes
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

export const retidoDe = (
  prevista: Fatura,
  valorCentavos: number,
  comoSePreve: ComoSePreve,
  base?: BaseParaCalculo,
): Fatura['retencoes'] => retencoesDaPrevista({ ...prevista, valorCentavos }, comoSePreve, base).gravadas ?? undefined

/**
 * O reajuste diz desde quando vale, e quem escreve outro valor também: o que se deve dos meses de antes não muda. A prevista com
 * outro valor foi alguém que o pôs.
 */
function valorNovo(prevista: Fatura, { contrato, era }: Mudanca): Partial<Fatura> {
  const { competencia = '', origem, adicional, medicaoId } = prevista
  const reajustado = comoLista(contrato.reajustes).length > comoLista(era.reajustes).length
  const segue = reajustado ? !medicaoId : origem === 'recorrencia'
  if (!segue || adicional) return {}
  const antes = valorDoMesDoContrato({ ...contrato, ...era }, competencia)
  const { valorCentavos, proRata, reajusteAplicado } = valorDoMesDoContrato(contrato, competencia)
  if (valorCentavos <= 0 || valorCentavos === antes.valorCentavos) return {}
  if (brutoDaFatura(prevista) !== antes.valorCentavos) return {}
  return { valorCentavos, proRata, reajusteAplicado }
}

/** O dia em que se conta não muda, só por si, uma fatura por emitir: a vencida mudaria todos os dias. */
const valoresRetidos = (retencoes: Fatura['retencoes']) =>
  comoLista(retencoes?.itens).map(({ id, valorCentavos }) => [id, valorCentavos])

/** O que a nota dela reteria agora; a da medição retém o que nela se conferiu. */
function retidoNovo(prevista: Fatura, campos: Partial<Fatura>, mudanca: Mudanca, base?: BaseParaCalculo) {
  if (prevista.medicaoId) return {}
  const retencoes = retidoDe({ ...prevista, ...campos }, campos.valorCentavos ?? brutoDaFatura(prevista), mudanca, base)
  const mudou = Object.keys(campos).length
    ? !iguais(retencoes ?? null, prevista.retencoes ?? null)
    : !iguais(valoresRetidos(retencoes), valoresRetidos(prevista.retencoes))
  return mudou ? { retencoes } : {}
}

/** O que muda numa fatura por emitir quando muda o contrato dela, ou o que decide quanto retém; nulo quando fica como está. */
export function previstaComoOContrato(
  prevista: Fatura,
  mudanca: Mudanca,
  base?: BaseParaCalculo,
): Partial<Fatura> | null {
  if (!segueOContrato(prevista)) return null
  const partes = partesNovas(prevista, mudanca)
  const prazo = partes.clienteId ? prazoNovo(prevista, mudanca) : {}
  const campos = { ...partes, ...prazo, ...valorNovo(prevista, mudanca) }
  const comORetido = { ...campos, ...retidoNovo(prevista, campos, mudanca, base) }
  return Object.keys(comORetido).length ? comORetido : null
}
