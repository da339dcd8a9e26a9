/*
 * Builds the printable page of an event invoice from data the caller has already gathered, and
 * returns it as one string. It reads no database: the balance, the discount on payment and the
 * amount in words come from the invoice rules, and the page blocks and frame come from the shared
 * paper helpers. The body is a list of HTML pieces in reading order, where a piece that does not
 * apply becomes an empty string and vanishes in the join.
 */
import { diaBr } from '@/data/calendario/textos'
import {
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEscapadoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import { comoPagar } from '@/faturamento/papeis/papelDaFaturaParaCliente'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { saldoDaFaturaDeEvento, valorPorExtensoDaFatura } from './fatura'
import { descontoAoReceber } from './faturaDeEventoComoFatura'

/**
 * Typed by the invoice status, so a new status does not compile until it has a seal here.
 */
const SELOS: Readonly<Record<FaturaDeEvento['status'], { texto: string; cor: string }>> = {
  rascunho: { texto: 'Rascunho', cor: '#64748b' },
  emitida: { texto: 'Em aberto', cor: '#b45309' },
  paga: { texto: 'Paga', cor: '#059669' },
  cancelada: { texto: 'Cancelada', cor: '#b91c1c' },
}

/**
 * The order must match the cells written by hand in each row below; the totals rows also count on
 * there being six columns.
 */
const COLUNAS = [
  { cabecalho: 'Noite' },
  { cabecalho: 'Evento' },
  { cabecalho: 'Função' },
  { cabecalho: 'Qtd', alinhamento: 'centro' },
  { cabecalho: 'Unitário', alinhamento: 'direita' },
  { cabecalho: 'Total', alinhamento: 'direita' },
] as const

export interface DadosDoPapelDaFatura {
  fatura: FaturaDeEvento
  clienteDocumento?: string
  instrucoes: string
  copiaECola: string | null
  qrDataUrl: string | null
  marca: MarcaDoPapel
}

export function papelDaFaturaDoEvento(dados: DadosDoPapelDaFatura): string {
  const { fatura, clienteDocumento, instrucoes, copiaECola, qrDataUrl, marca } = dados
  const { numero, itens, descontoCentavos, acrescimoCentavos, valorPagoCentavos = 0, observacao } = fatura
  // Decides more than the figure at the top: when it is zero, both payment sections disappear,
  // even if instructions were given.
  const saldoCentavos = saldoDaFaturaDeEvento(fatura)
  const aoReceber = descontoAoReceber(fatura)
  // Names and descriptions are typed by people, so they are escaped before they enter the markup;
  // a new text cell needs the same.
  const linhas = itens.map(
    item =>
      `<tr><td>${escaparHtml(diaBr(item.data))}</td><td>${escaparHtml(item.eventoNome)}</td><td>${escaparHtml(item.descricao)}</td><td class="cen">${item.quantidade}</td><td class="dir">${dinheiroDoPapel(item.unitarioCentavos)}</td><td class="dir">${dinheiroDoPapel(item.totalCentavos)}</td></tr>`,
  )
  // The label spans five columns so that the amount falls under the sixth, Total.
  const soma = (rotulo: string, centavos: number) =>
    `<tr><td colspan="5">${escaparHtml(rotulo)}</td><td class="dir">${dinheiroDoPapel(centavos)}</td></tr>`
  // A zero amount leaves a 0 in this list instead of a row, and the filter before the join drops
  // it. With no discount and a surcharge of 500, the rows are Subtotal, Acréscimo and Total.
  const totais = [
    (descontoCentavos || acrescimoCentavos) && soma('Subtotal', fatura.subtotalCentavos),
    descontoCentavos && soma('Desconto', -descontoCentavos),
    acrescimoCentavos && soma('Acréscimo', acrescimoCentavos),
    soma('Total', fatura.totalCentavos),
    valorPagoCentavos && soma('Já recebido', -valorPagoCentavos),
    aoReceber && soma('Desconto no pagamento', -aoReceber),
  ]
  // Without a document the second entry is falsy and is filtered out, so no separator is left
  // hanging after the name.
  const quemPaga = [fatura.clienteNome, clienteDocumento && `CNPJ ${formatarCnpj(clienteDocumento)}`].filter(Boolean)
  return montarPapel({
    relatorio: 'fatura-evento',
    marca,
    titulo: 'Fatura de eventos',
    identificacao: `Nº ${numero}`,
    selo: SELOS[fatura.status],
    corpo: [
      destaquesDoPapel([
        { rotulo: 'A pagar', valor: dinheiroDoPapel(saldoCentavos) },
        { rotulo: 'Vencimento', valor: dataDoPapel(fatura.dataVencimento) },
        { rotulo: 'Emissão', valor: dataDoPapel(fatura.dataEmissao) },
      ]),
      secaoDoPapel('Contratante', escaparHtml(quemPaga.join(' · '))),
      secaoDoPapel('Eventos', tabelaDoPapel(COLUNAS, linhas, totais.filter(Boolean).join(''))),
      notaDoPapel(`Total por extenso: <b>${escaparHtml(valorPorExtensoDaFatura(fatura.totalCentavos))}</b>.`),
      saldoCentavos ? comoPagar({ pagamento: { saldoCentavos, copiaECola }, qrDataUrl }) : '',
      saldoCentavos && instrucoes ? secaoDoPapel('Como pagar', textoEscapadoEmHtml(instrucoes)) : '',
      observacao ? notaDoPapel(textoEscapadoEmHtml(observacao)) : '',
    ].join(''),
    rodape: 'Esta fatura não substitui a nota fiscal de serviço.',
    densidade: densidadePelasLinhas(itens.length),
    tituloJanela: `Fatura ${numero} — ${fatura.clienteNome}`,
  })
}
