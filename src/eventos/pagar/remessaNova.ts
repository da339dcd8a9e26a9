/*
 * Builds the CNAB 240 bank file for a batch of payments and, from the same inputs, the record to
 * be kept about it. The payments may first get a label as their reference; then the file is
 * assembled, and its links, totals and name are copied into the record beside data taken from the
 * presences. This code saves nothing itself: the caller supplies the number and stores both
 * results.
 */
import type { Dia } from '@/data/calendario/dias'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { limparDocumento } from '@/data/texto/documento'
import { etiquetaDoPagamento, montarRemessaCnab240 } from '@/financeiro/remessa/cnab240'
import { chaveDoPagamento } from '@/financeiro/remessa/pagamentos'
import type { ContaDaRemessa, PagamentoDaRemessa, RemessaGerada } from '@/financeiro/remessa/tipos'
import { valor } from '../noite/valores'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'

/**
 * Compared as text with the account's bank code, so the leading zero of '033' counts.
 */
const BANCOS_COM_ETIQUETA = new Set(['033', '341'])

/** O banco devolve o que vai no "seu número"; nos que não levam a etiqueta por si, ela vai no lugar da referência. */
const comEtiqueta = (pagamentos: readonly PagamentoDaRemessa[], { bancoCodigo }: ContaDaRemessa, nsa: number) =>
  BANCOS_COM_ETIQUETA.has(bancoCodigo)
    ? [...pagamentos]
    : pagamentos.map((pagamento, i) => ({ ...pagamento, referencia: etiquetaDoPagamento(nsa, i + 1) }))

interface Pedido {
  conta: ContaDaRemessa
  nsa: number
  dataPagamento: Dia
  pagamentos: readonly PagamentoDaRemessa[]
  presencas: readonly PresencaDeEvento[]
  agora?: Date
}

/** O arquivo que vai ao banco e o que se guarda dele. */
export function remessaNova(pedido: Pedido): {
  arquivo: RemessaGerada
  remessa: Omit<RemessaDeEvento, 'id' | 'eventoId' | 'eventoNome'>
} {
  const { conta, nsa, dataPagamento, pagamentos, presencas, agora } = pedido
  const arquivo = montarRemessaCnab240({
    conta,
    pagamentos: comEtiqueta(pagamentos, conta, nsa),
    dataPagamento,
    nsa,
    agora,
  })
  // Each label leads to a list of ids. With ['a', 'b'], vinculos keeps 'a' and vinculosMultiplos
  // keeps both; with ['a'], only vinculos has an entry.
  const vinculos = Object.entries(arquivo.vinculos)
  // The chavesPix labels count from 1 in the order of pagamentos, just as comEtiqueta does, so
  // both must keep the same order. presencaIds and diariasCentavos also match index by index.
  return {
    arquivo,
    remessa: {
      data: dataPagamento,
      bancoCodigo: conta.bancoCodigo,
      bancoNome: nomeDoBanco(conta.bancoCodigo) || conta.bancoCodigo,
      cnpjPagador: limparDocumento(conta.cnpj),
      nsa,
      totalCentavos: arquivo.totalCentavos,
      qtdPagamentos: arquivo.totalRegistros,
      vinculos: Object.fromEntries(vinculos.map(([etiqueta, ids]) => [etiqueta, ids[0]!])),
      vinculosMultiplos: Object.fromEntries(vinculos.filter(([, ids]) => ids.length > 1)),
      chavesPix: Object.fromEntries(pagamentos.map((um, i) => [etiquetaDoPagamento(nsa, i + 1), chaveDoPagamento(um)])),
      locaisIds: [...new Set(presencas.map(({ localId }) => localId))],
      presencaIds: presencas.map(({ id }) => id),
      diariasCentavos: presencas.map(({ diariaCentavos }) => valor(diariaCentavos)),
      arquivo: arquivo.nomeArquivo,
      status: 'gerada',
    },
  }
}
