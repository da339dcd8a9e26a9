/*
 * Turns a paying account and a list of payments into the text of a bank file of 240-column
 * records, along with its name, its totals and a map from each payment's label to the titles it
 * settles. The payments are checked first, then the account's gaps are filled with the bank's
 * defaults, and the bank's layout supplies the part of each record that varies. The records go in
 * a fixed order: file header, lot header, segments A and B of each payment, lot trailer, file
 * trailer.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { bancoDaRemessa, PADROES_DA_FEBRABAN } from './bancos'
import { brancos, numero, RemessaRecusada, zeros } from './campos'
import { leiauteDoBanco, type Pix } from './leiautes'
import { chaveDoPagamento, conferirPagamentosDaRemessa, titulosDoPagamento } from './pagamentos'
import type { ContaDaRemessa, PadroesDoBanco, PagamentoDaRemessa, RemessaGerada } from './tipos'

/** Volta no retorno do banco, e diz de que arquivo e de que pagamento ele fala. */
export const etiquetaDoPagamento = (nsa: number, ordem: number): string => `R${numero(nsa, 6)}P${numero(ordem, 5)}`

export const nomeDaRemessa = (dia: Dia, nsa: number): string => `PIX_${soDigitos(dia)}_${numero(nsa, 6)}.rem`

function comOsPadroes(conta: ContaDaRemessa): ContaDaRemessa & PadroesDoBanco {
  const bancoCodigo = numero(conta.bancoCodigo, 3)
  // The code is padded before the lookup, so 33 finds 033, and a bank outside the list gets the
  // general defaults. Below, || makes an empty field of the account fall back too, while a filled
  // one wins over the bank's.
  const banco = bancoDaRemessa(bancoCodigo) ?? PADROES_DA_FEBRABAN
  return {
    ...conta,
    bancoCodigo,
    versaoArquivo: conta.versaoArquivo || banco.versaoArquivo,
    versaoLote: conta.versaoLote || banco.versaoLote,
    tipoServico: conta.tipoServico || banco.tipoServico,
    formaLancamento: conta.formaLancamento || banco.formaLancamento,
  }
}

interface PedidoDeRemessa {
  conta: ContaDaRemessa
  pagamentos: readonly PagamentoDaRemessa[]
  dataPagamento: Dia
  nsa: number
  agora?: Date
}

/** Um arquivo com um lote de transferências por chave Pix. Recusa com `RemessaRecusada`. */
export function montarRemessaCnab240(pedido: PedidoDeRemessa): RemessaGerada {
  const { pagamentos, dataPagamento, nsa, agora = new Date() } = pedido
  const problemas = conferirPagamentosDaRemessa(pagamentos).map(({ nome, motivo }) => `\n• ${nome}: ${motivo}`)
  if (problemas.length) throw new RemessaRecusada(`${problemas.length} pagamento(s) com problema:${problemas.join('')}`)

  const conta = comOsPadroes(pedido.conta)
  const geradoEm = soDigitos(diaBr(agora) + horaComSegundos(agora))
  const leiaute = leiauteDoBanco({ conta, nsa, geradoEm, pagarEm: numero(diaBr(dataPagamento), 8) })
  // The order counts from 1 and makes the label together with nsa: 12 and 1 give R000012P00001.
  // The same label goes to the layout and keys vinculos, so both must come from this list.
  const lote = pagamentos.map(
    (um, i): Pix => ({ ...um, ordem: i + 1, chave: chaveDoPagamento(um), etiqueta: etiquetaDoPagamento(nsa, i + 1) }),
  )
  const totalCentavos = lote.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // Each list holds a record's fields without the bank code, which is put in front when they are
  // joined. The counts include headers and trailers: three payments give 2 × 3 + 2 = 8 records in
  // the lot and 10 in the file.
  const registros = [
    ['00000', ...leiaute.doArquivo],
    ['00011', ...leiaute.doLote],
    ...lote.flatMap(pix => {
      const [a, b] = leiaute.sequencia(pix.ordem)
      return [
        ['00013', numero(a, 5), 'A', ...leiaute.segmentoA(pix)],
        ['00013', numero(b, 5), 'B', ...leiaute.segmentoB(pix)],
      ]
    }),
    ['00015', brancos(9), numero(2 * lote.length + 2, 6), numero(totalCentavos, 18), zeros(18), leiaute.fimDoLote],
    ['99999', brancos(9), '000001', numero(2 * lote.length + 4, 6), leiaute.fimDoArquivo],
  ]
  // padEnd fills a short record but does not cut a long one, so a layout's fields plus the bank
  // code must add up to 240 columns at most.
  return {
    conteudo: registros.map(campos => `${(conta.bancoCodigo + campos.join('')).padEnd(240)}\r\n`).join(''),
    nomeArquivo: nomeDaRemessa(dataPagamento, nsa),
    totalRegistros: lote.length,
    totalCentavos,
    vinculos: Object.fromEntries(lote.map(pix => [pix.etiqueta, titulosDoPagamento(pix)])),
  }
}
