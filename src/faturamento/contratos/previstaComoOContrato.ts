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

/** O que, no contrato, diz quanto a nota retém. O endereço é o da prestação, se nenhum posto diz a cidade. */
const DO_RETIDO = ['retencoes', 'fiscal', 'enderecos'] as const

/** O que a prevista tira do contrato, e nele pode mudar antes de ela se emitir. */
export const DO_CONTRATO = ['valorMensalCentavos', 'reajustes', ...PARTES_DO_CONTRATO, ...DO_RETIDO] as const

/** O contrato, como está agora, já passado por `contratoAteOEncerramento`; `em`, o dia em que mudou. */
interface Mudanca extends ComoSePreve {
  /** O que, do contrato de antes, diz como a prevista nasceu. */
  era: Pick<Contrato, (typeof DO_CONTRATO)[number] | 'diaVencimento' | 'calendarioFaturamento'> & ComPassado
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

/** A da medição retém o que nela se conferiu, e a cobrança a mais, o que se disse ao fazê-la. */
function retidoNovo(
  prevista: Fatura,
  campos: Partial<Fatura>,
  mudanca: Mudanca,
  base?: BaseParaCalculo,
): Partial<Fatura> {
  const { contrato, era } = mudanca
  const outraRegra = DO_RETIDO.some(campo => !iguais(contrato[campo] ?? null, era[campo] ?? null))
  if (prevista.adicional || prevista.medicaoId || !(outraRegra || Object.keys(campos).length)) return {}
  const retencoes = retidoDe({ ...prevista, ...campos }, campos.valorCentavos ?? brutoDaFatura(prevista), mudanca, base)
  return iguais(retencoes ?? null, prevista.retencoes ?? null) ? {} : { retencoes }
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
  const campos = { ...partes, ...prazo, ...valorNovo(prevista, mudanca) }
  const comORetido = { ...campos, ...retidoNovo(prevista, campos, mudanca, base) }
  return Object.keys(comORetido).length ? comORetido : null
}
