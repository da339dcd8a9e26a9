import type { Dia } from '@/data/calendario/dias'
import {
  faturaCancelada,
  faturaEmitidaOuPaga,
  faturaPaga,
  faturaPrevista,
  statusReconhecido,
  type TipoDaSituacao,
  tipoDoStatus,
} from '@/data/empresa/faturas'
import { diaDaUltimaBaixa } from '../receber/diaDaUltimaBaixa'
import { saldoNoDiaPrevisto } from '../retencoes/retencoesNaBaixa'
import type { Fatura, SituacaoDaFatura } from '../tipos'
import {
  creditoDaFatura,
  liquidoDaFatura,
  principalRecebido,
  recebimentosDaFatura,
  saldoDaFatura,
} from './dinheiroDaFatura'
import { faturaContestada } from './faturaContestada'
import { paraCentavos } from './leitura'
import { diasDeAtraso, faturaVencida } from './vencimento'

export type SituacaoMostrada = TipoDaSituacao | 'parcial' | 'vencida' | 'contestada'

export const ROTULOS_DA_SITUACAO: Readonly<Record<SituacaoMostrada, string>> = {
  prevista: 'Prevista',
  emitida: 'Emitida',
  parcial: 'Recebida em parte',
  paga: 'Paga',
  cancelada: 'Cancelada',
  vencida: 'Vencida',
  contestada: 'Contestada',
}

export function lerSituacaoDaFatura(fatura: Fatura, hoje: Dia) {
  const estado = tipoDoStatus(fatura)
  const vencida = faturaVencida(fatura, hoje)
  const parcial = estado === 'emitida' && principalRecebido(fatura) > 0 && saldoDaFatura(fatura) > 0
  const situacao: SituacaoMostrada = vencida ? 'vencida' : parcial ? 'parcial' : estado
  return {
    estado,
    situacao,
    rotulo: ROTULOS_DA_SITUACAO[situacao],
    vencida,
    diasAtraso: diasDeAtraso(fatura, hoje),
    statusConhecido: statusReconhecido(fatura),
  }
}

export const situacaoMostrada = (fatura: Fatura, hoje: Dia): SituacaoMostrada =>
  faturaContestada(fatura) ? 'contestada' : lerSituacaoDaFatura(fatura, hoje).situacao

/** A que já tem número foi emitida: voltar a prevista lhe daria um segundo. */
export const statusAoDesfazerQuitacao = (fatura: Pick<Fatura, 'quitadaComoPrevista' | 'numero'>): SituacaoDaFatura =>
  fatura.quitadaComoPrevista && !fatura.numero ? 'Prevista' : 'Emitida'

/** O dinheiro chegou antes da fatura: ao cliente ainda faltam ela e a nota. A que se abateu por inteiro não se cobra. */
export const pagaAntesDeEmitida = (fatura: Fatura): boolean =>
  faturaPaga(fatura) && !!fatura.quitadaComoPrevista && !fatura.numero && liquidoDaFatura(fatura) > 0

export const faltaEmitir = (fatura: Fatura): boolean => faturaPrevista(fatura) || pagaAntesDeEmitida(fatura)

/** O que já se faturou: o que se pagou antes disso ainda está em "A faturar", e contaria duas vezes. */
export const foiFaturada = (fatura: Fatura): boolean => faturaEmitidaOuPaga(fatura) && !faltaEmitir(fatura)

/** A antiga, marcada como paga sem dizer quanto: recebeu o que se devia. */
const pagaSemDizerQuanto = (fatura: Fatura): boolean =>
  faturaPaga(fatura) &&
  !!fatura.dataPagamento &&
  typeof fatura.valorPagoCentavos !== 'number' &&
  !recebimentosDaFatura(fatura).length

/** A antiga só tem o que recebeu ao lado do dia do pagamento: sem ele, seria cobrada outra vez do que já pagou. */
export function reabrirFatura(fatura: Fatura): Partial<Fatura> {
  const { jurosCentavos, multaCentavos } = fatura
  const valorPagoCentavos = liquidoDaFatura(fatura) + paraCentavos(jurosCentavos) + paraCentavos(multaCentavos)
  const recebimentos = [...recebimentosDaFatura(pagaSemDizerQuanto(fatura) ? { ...fatura, valorPagoCentavos } : fatura)]
  return {
    status: statusAoDesfazerQuitacao(fatura),
    dataPagamento: undefined,
    ...(recebimentos.length && { recebimentos, ultimoRecebimentoEm: diaDaUltimaBaixa(recebimentos) }),
  }
}

/** O status que cabe à fatura depois de mudar o que o cliente deve por ela. */
export function statusPeloSaldo(fatura: Fatura): SituacaoDaFatura {
  if (faturaCancelada(fatura) || pagaSemDizerQuanto(fatura) || saldoNoDiaPrevisto(fatura)) return fatura.status
  const recebido = principalRecebido(fatura)
  if (liquidoDaFatura(fatura) > recebido) return faturaPaga(fatura) ? statusAoDesfazerQuitacao(fatura) : fatura.status
  return recebido > 0 || creditoDaFatura(fatura) > 0 ? 'Paga' : fatura.status
}
