/*
 * Writes transactions as the lines of an OFX 1.02 bank statement, header first, then account,
 * movements and closing balance.
 */
import type { Dia } from '@/data/calendario/dias'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import type { TransacaoDoExtrato } from '../tipos'

interface Pedido {
  /**
   * Written in the order received, with no check against the period; a negative value becomes
   * DEBIT, zero or more CREDIT.
   */
  transacoes: readonly Omit<TransacaoDoExtrato, 'tipo'>[]
  de: Dia
  ate: Dia
  /**
   * Balance stated as of the last day; it isn't computed from the transactions.
   */
  saldoCentavos?: number
  banco?: string
  conta?: string
}

/**
 * Midnight at a fixed -3 offset: 2024-03-05 gives 20240305000000[-3:BRT].
 */
const diaDoOfx = (dia: Dia) => `${dia.replaceAll('-', '')}000000[-3:BRT]`

/** As linhas de um extrato como os bancos o escrevem. */
export const ofxDeExemplo = ({
  transacoes,
  de,
  ate,
  saldoCentavos = 0,
  banco = '001',
  conta = '1',
}: Pedido): string[] => [
  'OFXHEADER:100',
  'DATA:OFXSGML',
  'VERSION:102',
  'ENCODING:UTF-8',
  '',
  '<OFX><BANKMSGSRSV1><STMTTRNRS><STMTRS><CURDEF>BRL',
  `<BANKACCTFROM><BANKID>${banco}<ACCTID>${conta}</BANKACCTFROM>`,
  `<BANKTRANLIST><DTSTART>${diaDoOfx(de)}<DTEND>${diaDoOfx(ate)}`,
  ...transacoes.map(
    ({ fitid, data, valorCentavos, memo }) =>
      `<STMTTRN><TRNTYPE>${valorCentavos < 0 ? 'DEBIT' : 'CREDIT'}<DTPOSTED>${diaDoOfx(data)}<TRNAMT>${decimalDosCentavos(valorCentavos)}<FITID>${fitid}<MEMO>${memo.replaceAll('&', '&amp;')}</STMTTRN>`,
  ),
  `</BANKTRANLIST><LEDGERBAL><BALAMT>${decimalDosCentavos(saldoCentavos)}<DTASOF>${diaDoOfx(ate)}</LEDGERBAL>`,
  '</STMTRS></STMTTRNRS></BANKMSGSRSV1></OFX>',
]
