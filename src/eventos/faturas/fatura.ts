import { compararValores } from '@nuvem/comum/consulta'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import { diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import { type Dia, diasEntre, type Mes, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { extenso } from '@/data/texto/extenso'
import type { AtoComMotivo } from '@/faturamento/tipos'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { numerosDoEvento, type PresencasPorEvento } from '../noite/contasDaNoite'
import { dataNoPeriodoDosEventos, type PeriodoDosEventos, TODO_O_PERIODO } from '../noite/periodo'
import { presoAoExtrato } from '../presoAoExtrato'
import type { Evento } from '../tipos'
import type {
  FaturaDeEvento,
  ItemDaFaturaDeEvento,
  PresencaDeEvento,
  RecebimentoDaFaturaDeEvento,
} from '../tiposDaNoite'
import { descontoAoReceber, recebimentosDaFaturaDeEvento } from './faturaDeEventoComoFatura'

type Presencas = readonly PresencaDeEvento[] | PresencasPorEvento

/** Um recebimento que fica a centavos do total já quita. */
export const TOLERANCIA_CENTAVOS = 50

export interface EventoFaturavel {
  evento: Evento
  valorCentavos: number
  pessoas: number
  comAceite: boolean
  jaFaturado: boolean
  faturaNumero: string | undefined
}

/** A noite cancelada depois de encerrada continua com a hora do encerramento. */
export const noiteSeCobra = ({ status, encerradoEm }: Pick<Evento, 'status' | 'encerradoEm'>): boolean =>
  status !== 'Cancelado' && (status === 'Encerrado' || !!encerradoEm)

/** A noite pode ter passado de um contratante a outro: é o de agora que a deve. */
export const noiteSeCobraDe = (
  clienteId: string,
  evento: Pick<Evento, 'status' | 'encerradoEm' | 'clienteId'>,
): boolean => noiteSeCobra(evento) && (evento.clienteId ?? '') === clienteId

const faturasPorEvento = (faturas: readonly FaturaDeEvento[]): Map<string, string> =>
  new Map(
    faturas
      .filter(({ status }) => status !== 'cancelada')
      .flatMap(({ eventoIds, numero }) => eventoIds.map(id => [id, numero] as const)),
  )

/** As noites encerradas de um contratante que cobram alguma coisa. */
export function eventosFaturaveis(
  eventos: readonly Evento[],
  presencas: Presencas,
  faturas: readonly FaturaDeEvento[],
  clienteId: string,
  periodo: PeriodoDosEventos,
): EventoFaturavel[] {
  const numeros = faturasPorEvento(faturas)
  const lidos = mapaPorId(eventos)
  const valorDe = (id: string) => {
    const evento = lidos.get(id)
    return evento ? (noiteSeCobraDe(clienteId, evento) ? numerosDoEvento(evento, presencas).receita : 0) : null
  }
  const doContratante = faturas.filter(fatura => fatura.clienteId === clienteId)
  const jaPagas = noitesJaPagas(doContratante, valorDe)
  return eventos
    .filter(evento => noiteSeCobraDe(clienteId, evento) && dataNoPeriodoDosEventos(evento.data, periodo))
    .map((evento): EventoFaturavel => {
      const { receita, ps } = numerosDoEvento(evento, presencas)
      const faturaNumero = numeros.get(evento.id) ?? jaPagas.get(evento.id)?.numero
      return {
        evento,
        valorCentavos: receita,
        pessoas: ps.length,
        comAceite: !!evento.assinaturaLocal,
        jaFaturado: faturaNumero !== undefined,
        faturaNumero,
      }
    })
    .filter(({ valorCentavos }) => valorCentavos > 0)
    .sort((a, b) => compararValores(a.evento.data, b.evento.data))
}

/** As noites por cobrar que nenhum contratante da lista traz: a casa estava sem um quando o evento se salvou. */
export function noitesSemContratante(
  eventos: readonly Evento[],
  presencas: Presencas,
  faturas: readonly FaturaDeEvento[],
  clientes: readonly Pick<ClienteDeEvento, 'id'>[],
): EventoFaturavel[] {
  const conhecidos = new Set(clientes.map(({ id }) => id))
  const orfaos = new Set(eventos.map(({ clienteId }) => clienteId ?? '').filter(id => !conhecidos.has(id)))
  return [...orfaos]
    .flatMap(id => eventosFaturaveis(eventos, presencas, faturas, id, TODO_O_PERIODO))
    .filter(({ jaFaturado }) => !jaFaturado)
}

/** O que o contratante já pagou por faturas canceladas destas noites, e nenhuma das que valem descontou. */
export function jaPagoPorCanceladas(
  faturas: readonly FaturaDeEvento[],
  eventoIds: readonly string[],
  clienteId: string,
): { centavos: number; frase: string; noites: string[] } | null {
  const temAlguma = (ids: readonly string[], outros: readonly string[]) => ids.some(id => outros.includes(id))
  const canceladas = faturas.filter(
    um =>
      um.status === 'cancelada' &&
      um.clienteId === clienteId &&
      um.valorPagoCentavos &&
      temAlguma(um.eventoIds, eventoIds),
  )
  const delas = canceladas.flatMap(um => um.eventoIds)
  const vivas = faturas.filter(
    um => um.status !== 'cancelada' && um.clienteId === clienteId && temAlguma(um.eventoIds, delas),
  )
  const centavos = somaDe(canceladas, um => um.valorPagoCentavos ?? 0) - somaDe(vivas, um => um.descontoCentavos)
  if (centavos <= 0) return null
  const numeros = canceladas.map(({ numero }) => numero).join(', ')
  const frase = `${formatarCentavos(centavos)} já pagos pela fatura cancelada ${numeros}.`
  return { centavos, frase, noites: [...new Set(delas)] }
}

/** Quem cobra a noite outra vez, seja quem for, desconta o que a casa já pagou por ela, e a fatura di-lo. */
export const descontoDoJaPago = (
  { centavos, frase }: { centavos: number; frase: string },
  valorCentavos: number,
): Pick<FaturaDeEvento, 'descontoCentavos'> & { observacao: string } => ({
  descontoCentavos: Math.min(centavos, valorCentavos),
  observacao: `Desconto: ${frase}`,
})

/** Quanto do desconto desta fatura é o que a casa já tinha pago pelas canceladas de antes dela. */
export function jaPagoNoDesconto(
  { numero, eventoIds, clienteId, descontoCentavos }: FaturaDeEvento,
  faturas: readonly FaturaDeEvento[],
): number {
  if (!descontoCentavos) return 0
  const deAntes = faturas.filter(um => um.numero < numero)
  return Math.min(descontoCentavos, jaPagoPorCanceladas(deAntes, eventoIds, clienteId)?.centavos ?? 0)
}

/**
 * As noites que não têm mais nada a cobrar: a casa contestou parte da fatura, que se cancelou, assinou de novo pelo que já tinha
 * pago, e está quite. `valorDe` diz o que aquele contratante deve pela noite; nulo, se quem pergunta não a leu: vale o que a
 * fatura cobrava dela.
 */
export function noitesJaPagas(
  faturas: readonly FaturaDeEvento[],
  valorDe: (eventoId: string, clienteId: string) => number | null,
): ReadonlyMap<string, FaturaDeEvento> {
  const cobradas = faturasPorEvento(faturas)
  return new Map(
    faturas.flatMap(fatura => {
      const { status, clienteId, eventoIds, itens } = fatura
      const jaPago = status === 'cancelada' ? jaPagoPorCanceladas(faturas, eventoIds, clienteId) : null
      if (!jaPago) return []
      const cobrava = (id: string) =>
        somaDe(itens, ({ eventoId, totalCentavos }) => (eventoId === id ? totalCentavos : 0))
      const porCobrar = jaPago.noites.filter(id => !cobradas.has(id))
      const valem = somaDe(porCobrar, id => valorDe(id, clienteId) ?? cobrava(id))
      return valem <= jaPago.centavos + TOLERANCIA_CENTAVOS
        ? eventoIds.filter(id => porCobrar.includes(id)).map(id => [id, fatura] as const)
        : []
    }),
  )
}

export const itensDaFatura = (eventos: readonly Evento[], presencas: Presencas): ItemDaFaturaDeEvento[] =>
  eventos
    .toSorted((a, b) => compararValores(a.data, b.data))
    .flatMap(evento => {
      const { porFuncao } = numerosDoEvento(evento, presencas)
      return Object.entries(porFuncao)
        .filter(([, { qtd, fat }]) => qtd > 0 && fat > 0)
        .map(([descricao, { qtd, fat }]) => ({
          eventoId: evento.id,
          eventoNome: [evento.localNome, evento.nome].filter(Boolean).join(' · '),
          data: evento.data,
          descricao,
          quantidade: qtd,
          unitarioCentavos: Math.round(fat / qtd),
          totalCentavos: fat,
        }))
    })

export type SituacaoDaFaturaDeEvento = FaturaDeEvento['status'] | 'vencida'

/** Vence no fim do dia do vencimento. */
export const situacaoDaFatura = (
  { status, dataVencimento }: Pick<FaturaDeEvento, 'status' | 'dataVencimento'>,
  hoje: Dia,
): SituacaoDaFaturaDeEvento => (status === 'emitida' && dataVencimento < hoje ? 'vencida' : status)

export interface TotaisDasFaturas {
  emAberto: number
  vencido: number
  aVencer: number
  recebido: number
  rascunho: number
  naoFaturado: number
}

export function totaisDasFaturas(
  faturas: readonly FaturaDeEvento[],
  faturaveis: readonly EventoFaturavel[],
  hoje: Dia,
): TotaisDasFaturas {
  const totais = { emAberto: 0, vencido: 0, aVencer: 0, recebido: 0, rascunho: 0, naoFaturado: 0 }
  for (const fatura of faturas) {
    const situacao = situacaoDaFatura(fatura, hoje)
    const { totalCentavos } = fatura
    if (situacao === 'cancelada') continue
    if (situacao === 'paga') totais.recebido += fatura.valorPagoCentavos ?? totalCentavos
    else if (situacao === 'rascunho') totais.rascunho += totalCentavos
    else {
      totais.emAberto += totalCentavos
      totais[situacao === 'vencida' ? 'vencido' : 'aVencer'] += totalCentavos
    }
  }
  for (const { jaFaturado, valorCentavos } of faturaveis) if (!jaFaturado) totais.naoFaturado += valorCentavos
  return totais
}

export const valorPorExtensoDaFatura = (centavos: number): string =>
  extenso(centavos, { zeroReais: true, centenaExataComE: false })

type Abatida = Pick<FaturaDeEvento, 'valorPagoCentavos' | 'recebimentos'>

/** O que já não se deve dela: o que entrou, e o desconto que se deu ao receber. */
export const abatidoDaFatura = ({ valorPagoCentavos = 0, recebimentos }: Abatida): number =>
  valorPagoCentavos + descontoAoReceber({ recebimentos })

/** Os centavos que faltam numa quitada já não se cobram, e uma cancelada não cobra nada. */
export const saldoDaFaturaDeEvento = ({
  status,
  totalCentavos,
  ...abatida
}: Abatida & Pick<FaturaDeEvento, 'status' | 'totalCentavos'>): number =>
  status === 'emitida' ? Math.max(0, totalCentavos - abatidoDaFatura(abatida)) : 0

/** Os totais contam a fatura inteira: diz quanto dela já entrou, e não se cobra de novo. */
export function textoDoRecebidoEmParte(
  faturas: readonly FaturaDeEvento[],
  hoje: Dia,
  ...situacoes: SituacaoDaFaturaDeEvento[]
): string | undefined {
  const contadas = faturas.filter(fatura => situacoes.includes(situacaoDaFatura(fatura, hoje)))
  const recebido = somaDe(contadas, ({ valorPagoCentavos = 0 }) => valorPagoCentavos)
  return recebido > 0 ? `já entraram ${formatarCentavos(recebido)}` : undefined
}

interface Recebimento {
  mudanca: Partial<FaturaDeEvento>
  frase: string
}

/** De qualquer empresa do grupo, e também o caixa em dinheiro: a casa paga à porta, ou na conta errada. */
export const recebeDasCasas = ({ ativo, tipo }: Pick<ContaFinanceira, 'ativo' | 'tipo'>): boolean =>
  ativo !== false && tipo !== 'cartao'

/** A mudança e o que dizer dela, ou por que não se recebe. O resto passa a vencer no dia combinado, se se combinou um. */
export function receberDaFatura(
  fatura: FaturaDeEvento,
  recebimento: RecebimentoDaFaturaDeEvento,
  restoVenceEm?: Dia,
): Recebimento | { recusa: string } {
  const { numero, totalCentavos, status } = fatura
  const { valorCentavos, descontoCentavos = 0 } = recebimento
  const quantias = [valorCentavos, descontoCentavos]
  if (!quantias.every(um => Number.isSafeInteger(um) && um >= 0) || !quantias.some(um => um > 0))
    return { recusa: 'Valor inválido.' }
  if (status !== 'emitida') return { recusa: `A fatura ${numero} já está ${status}.` }
  const valorPagoCentavos = (fatura.valorPagoCentavos ?? 0) + valorCentavos
  const abatidoCentavos = abatidoDaFatura(fatura) + valorCentavos + descontoCentavos
  if (abatidoCentavos > totalCentavos + TOLERANCIA_CENTAVOS)
    return { recusa: `Isso passa do total da fatura (${formatarCentavos(totalCentavos)}). Confira o valor.` }
  const comDesconto = descontoCentavos ? `, com ${formatarCentavos(descontoCentavos)} de desconto` : ''
  const recebimentos = [...recebimentosDaFaturaDeEvento(fatura), recebimento]
  // O que se lança hoje pode ter entrado antes do que já estava lançado.
  const ultimo = recebimentos
    .map(({ em }) => em)
    .sort()
    .at(-1)!
  if (abatidoCentavos >= totalCentavos - TOLERANCIA_CENTAVOS)
    return {
      mudanca: { recebimentos, valorPagoCentavos, status: 'paga', pagoEm: ultimo },
      frase: `Fatura ${numero} QUITADA — ${formatarCentavos(valorPagoCentavos)} recebidos${comDesconto}.`,
    }
  if (restoVenceEm && restoVenceEm < recebimento.em)
    return { recusa: 'O resto não pode vencer antes deste recebimento: confira as datas.' }
  const venceEm = restoVenceEm ? `, e vence em ${diaBr(restoVenceEm)}` : ''
  const adiada = !!restoVenceEm && restoVenceEm !== fatura.dataVencimento
  return {
    mudanca: {
      recebimentos: adiada ? recebimentos.with(-1, { ...recebimento, venciaEm: fatura.dataVencimento }) : recebimentos,
      valorPagoCentavos,
      ultimoRecebimentoEm: ultimo,
      ...(adiada && { dataVencimento: restoVenceEm }),
    },
    frase: `Recebimento parcial de ${formatarCentavos(valorCentavos)} lançado${comDesconto}. Falta ${formatarCentavos(totalCentavos - abatidoCentavos)} — a fatura continua em aberto${venceEm}.`,
  }
}

/** Desfeita alguma baixa, a fatura volta a ser o que as outras dizem. O campo que vem `undefined` sai dela. */
export function comOsRecebimentos(
  { totalCentavos, recebimentos: havia = [] }: FaturaDeEvento,
  recebimentos: RecebimentoDaFaturaDeEvento[],
): Partial<FaturaDeEvento> {
  const adiadas = [recebimentos, havia].map(lista => lista.find(({ venciaEm }) => venciaEm))
  const venciaEm = adiadas[0] ? undefined : adiadas[1]?.venciaEm
  const valorPagoCentavos = somaDe(recebimentos, ({ valorCentavos }) => valorCentavos)
  const quitada = abatidoDaFatura({ valorPagoCentavos, recebimentos }) >= totalCentavos - TOLERANCIA_CENTAVOS
  const ultimo = recebimentos
    .map(({ em }) => em)
    .sort()
    .at(-1)
  return {
    status: quitada ? 'paga' : 'emitida',
    recebimentos: ultimo ? recebimentos : undefined,
    valorPagoCentavos: valorPagoCentavos || undefined,
    pagoEm: quitada ? ultimo : undefined,
    ultimoRecebimentoEm: quitada ? undefined : ultimo,
    // O dia combinado para o resto era o de quem tinha pago uma parte.
    ...(venciaEm && { dataVencimento: venciaEm }),
  }
}

/** Todos os recebimentos saem de uma vez, como os de uma fatura de contrato. */
export function desfazerBaixa(fatura: FaturaDeEvento, ato: AtoComMotivo): { recusa: string } | FaturaDeEvento {
  const { conciliacao, conciliacoesAnteriores, status, pagoEm, ultimoRecebimentoEm } = fatura
  const havia = recebimentosDaFaturaDeEvento(fatura)
  const recebido = somaDe(havia, ({ valorCentavos }) => valorCentavos)
  const preso = presoAoExtrato(conciliacao ?? conciliacoesAnteriores?.at(-1))
  if (preso) return { recusa: preso }
  if (status === 'cancelada' || !havia.length)
    return { recusa: 'Esta fatura não tem baixa a desfazer — recarregue a lista.' }
  const estorno = { ...ato, valorPagoCentavos: recebido, dataPagamento: pagoEm ?? ultimoRecebimentoEm ?? null }
  return { ...fatura, ...comOsRecebimentos(fatura, []), estornos: [...(fatura.estornos ?? []), estorno] }
}

/** O que se propõe a quem emite, e o que leva a casa que ainda não teve fatura nenhuma. */
export const PRAZO_DA_FATURA = 10

/** Em quantos dias vencia a última fatura de uma casa, antes de se combinar outro dia para o resto. */
export function prazoDaCasa(faturas: readonly FaturaDeEvento[]): number {
  const ultima = faturas
    .filter(({ status }) => status !== 'cancelada')
    .sort((a, b) => compararValores([a.dataEmissao, a.numero], [b.dataEmissao, b.numero]))
    .at(-1)
  const venciaEm = ultima?.recebimentos?.find(recebimento => recebimento.venciaEm)?.venciaEm
  return diasEntre(ultima?.dataEmissao, venciaEm ?? ultima?.dataVencimento) ?? PRAZO_DA_FATURA
}

interface ParaEmitir {
  numero: string
  eventos: readonly Evento[]
  presencas: Presencas
  cliente: { id: string; nome: string } | null
  descontoCentavos: number
  acrescimoCentavos: number
  diasDeVencimento: number
  observacao: string
  emissor: FaturaDeEvento['emissor']
  /** O último mês que algum dos fechamentos trancou. */
  fechadoAte?: Mes
  hoje: Dia
}

export function faturaNova(pedido: ParaEmitir): Omit<FaturaDeEvento, 'id'> {
  const { eventos, cliente, descontoCentavos, acrescimoCentavos, hoje } = pedido
  const dias = eventos.map(({ data }) => data).sort()
  const periodoDe = dias[0] ?? hoje
  const itens = itensDaFatura(eventos, pedido.presencas)
  const subtotalCentavos = itens.reduce((soma, { totalCentavos }) => soma + totalCentavos, 0)
  return {
    numero: pedido.numero,
    clienteId: cliente?.id ?? '',
    clienteNome: cliente?.nome || 'Casa',
    competencia: diaEmMesAberto(periodoDe, pedido.fechadoAte).slice(0, 7),
    periodoDe,
    periodoAte: dias.at(-1) ?? hoje,
    eventoIds: eventos.map(({ id }) => id),
    locaisIds: [...new Set(eventos.map(({ localId }) => localId))],
    itens,
    subtotalCentavos,
    descontoCentavos,
    acrescimoCentavos,
    totalCentavos: subtotalCentavos - descontoCentavos + acrescimoCentavos,
    dataEmissao: hoje,
    dataVencimento: somarDias(hoje, pedido.diasDeVencimento),
    status: 'emitida',
    semAceite: eventos.some(({ assinaturaLocal }) => !assinaturaLocal),
    observacao: pedido.observacao.trim() || null,
    emissor: pedido.emissor,
  }
}

export const fraseDaEmissao = ({ numero, totalCentavos, dataVencimento }: Omit<FaturaDeEvento, 'id'>): string =>
  `Fatura ${numero} emitida — ${formatarCentavos(totalCentavos)}, vence em ${diaBr(dataVencimento)}.`
