/*
 * Turns nightly rates paid without a bank file into a remittance record that is already paid, plus
 * the matching changes to the presences. It drafts the record as 'gerada', runs it through
 * repararPix as a manual mark of payment, and copies the resulting status and reconciliation onto
 * the draft. Both parts go back to the caller, to be stored together.
 */
import type { Dia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { valor } from '../noite/valores'
import type { ReciboDoLote } from '../recibo/inss'
import { type AlteracoesDaConciliacao, repararPix } from '../remessas/conciliar'
import { valorPagoDaDiaria } from '../remessas/estadoDasDiarias'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

export interface PedidoPorFora {
  id: string
  dia: Dia
  motivo: string
  presencas: readonly PresencaDeEvento[]
  recibo?: ReciboDoLote | undefined
  cnpjPagador?: string | undefined
  contaBancariaId?: string | undefined
  quem: { id: string | null; nome: string }
  agora: string
}

/** O que se pagou sem um arquivo do banco: uma remessa que já nasce paga, com um pagamento para cada diária. */
export function pagaPorFora(pedido: PedidoPorFora): {
  remessa: RemessaDeEvento
  diarias: AlteracoesDaConciliacao['presencas']
} {
  const { id, dia, motivo, presencas, recibo, cnpjPagador, contaBancariaId, quem, agora } = pedido
  const ids = presencas.map(um => um.id)
  // With no bank labels, each presence id is linked to itself, so the same ids can serve as
  // etiquetas below. The total stays 0 until the payment is marked.
  const nova: RemessaDeEvento = {
    id,
    data: dia,
    semArquivo: true,
    nsa: 0,
    bancoCodigo: '',
    bancoNome: 'Sem arquivo',
    arquivo: '',
    ...(cnpjPagador && { cnpjPagador }),
    ...(contaBancariaId && { contaBancariaId }),
    totalCentavos: 0,
    qtdPagamentos: ids.length,
    vinculos: Object.fromEntries(ids.map(um => [um, um])),
    eventoId: null,
    eventoNome: 'Diárias pagas por fora',
    locaisIds: [...new Set(presencas.map(({ localId }) => localId))],
    presencaIds: ids,
    diariasCentavos: presencas.map(({ diariaCentavos }) => valor(diariaCentavos)),
    status: 'gerada',
    ...(recibo && { recibo }),
  }
  const paga = repararPix({
    acao: 'marcar_paga',
    remessa: nova,
    etiquetas: ids,
    remessas: new Map([[id, nova]]),
    presencas: new Map(presencas.map(um => [um.id, um])),
    quem,
    motivo,
    agora,
  })
  const { status, conciliacao } = paga.remessas[0]!
  // Summed against the draft, receipt included, rather than from diariasCentavos.
  const totalCentavos = somaDe(presencas, um => valorPagoDaDiaria(nova, um))
  // data keeps the day the money left; pagaEm and conciliadoEm keep the moment it was recorded.
  return {
    remessa: { ...nova, status, conciliacao, totalCentavos, pagaEm: agora, conciliadoEm: agora },
    diarias: paga.presencas.map(um =>
      um.presenca.arquivoCancelado ? { ...um, dados: { ...um.dados, arquivoCancelado: null } } : um,
    ),
  }
}
