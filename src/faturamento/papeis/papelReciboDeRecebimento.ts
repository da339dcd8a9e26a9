/*
 * Issues the receipt for money received on an invoice, whether it was settled in full or in part.
 * The amount received is settled first, because the highlight, the wording and the composition
 * table all reuse it. Withholdings and the account credited are optional sections, left empty when
 * there is no data for them. The sections and text variables then go to the shared body builder,
 * and the seal depends on whether the invoice is paid.
 */
import { faturaPaga } from '@/data/empresa/faturas'
import {
  dataDoPapel,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { CORES } from '@/data/papel/celulas'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import {
  assinaturaDoBloco,
  COR_DO_QUITADO,
  colunasDeValor,
  linhaDeTotal,
  linhaDeValor,
  linhasDosAjustes,
  nomeComApoio,
  rodapeDoPapelFinanceiro,
} from '@/data/papel/papelFinanceiro'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { jurosEMulta } from '@/financeiro/demonstrativos/dinheiroDosTitulos'
import { creditoDaFatura, recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { paraCentavos } from '../fatura/leitura'
import { retencoesDaFatura } from '../fatura/retencoesDaFatura'
import { ROTULOS_DA_SITUACAO } from '../fatura/situacaoDaFatura'
import type { Fatura, RetencoesDaFatura } from '../tipos'
import { vencimentoParaCliente } from './faturaParaCliente'
import { valorRecebidoDaFaturaPaga } from './valorRecebido'

const TIPO = 'recibo-recebimento'

/**
 * Prefers the billing month, then the description, then a generic label. A missing invoice number
 * is dropped along with its separator, while a missing due date still prints as a dash.
 */
const referencia = (fatura: Fatura): string =>
  [
    `Referente a: ${fatura.competencia ? `competência ${fatura.competencia}` : fatura.descricao || 'fatura avulsa'}`,
    fatura.numero && `Fatura nº ${fatura.numero}`,
    `Vencimento ${vencimentoParaCliente(fatura) || '—'}`,
  ]
    .filter(Boolean)
    .join(' · ')

function tabelaDaComposicao(fatura: Fatura, recebido: number): string {
  const { juros, multa } = jurosEMulta(fatura)
  // Signs carry the meaning: interest and fine raise the amount, discount and credit notes lower
  // it. On an invoice of 100000 centavos, interest of 1000, a fine of 2000 and a discount of 500
  // appear as 1000, 2000 and -500, next to a total of 102500 if that was received. The total is
  // the recebido passed in, not a sum of these rows.
  const ajustes = {
    'Juros de mora': juros,
    Multa: multa,
    Desconto: -paraCentavos(fatura.descontoCentavos),
    'Abatimentos (notas de crédito)': -creditoDaFatura(fatura),
  }
  return tabelaDoPapel(
    colunasDeValor(),
    [linhaDeValor('Valor da fatura', paraCentavos(fatura.valorCentavos)), ...linhasDosAjustes(ajustes)],
    linhaDeTotal(`Total recebido${juros + multa ? ' (com encargos)' : ''}`, recebido),
  )
}

/**
 * Gross 300000 with 33000 withheld shows -33000 and, from the stored field, a net of 267000.
 * Subtracting from 0 keeps a zero withholding as plain 0, where a unary minus would make -0, which
 * number formatting can print with a sign.
 */
const tabelaDasRetencoes = (retencoes: RetencoesDaFatura): string =>
  tabelaDoPapel(colunasDeValor(), [
    linhaDeValor('Valor bruto', paraCentavos(retencoes.brutoCentavos)),
    linhaDeValor('Total retido na fonte', 0 - paraCentavos(retencoes.totalRetidoCentavos)),
    linhaDeValor('Líquido a receber', paraCentavos(retencoes.liquidoCentavos)),
  ])

export function papelReciboDeRecebimento(dados: {
  fatura: Fatura
  clienteNome: string
  contaApelido?: string | null
  marca: MarcaDoPapel
}): string {
  const { fatura, clienteNome, contaApelido, marca } = dados
  // Recorded receipts come first; a result of 0 falls through to the rule for paid invoices.
  // There, an invoice with a payment date but no noted amount counts its full value, and one
  // closed by credit notes alone counts 0.
  const recebido = recebidoDaFatura(fatura) || valorRecebidoDaFaturaPaga(fatura)
  const retencoes = retencoesDaFatura(fatura)
  // These values are plain text for the templates, so missing ones become empty strings. The date
  // falls back to the latest receipt, which covers an invoice that has no payment date yet.
  const vars = {
    cliente: clienteNome,
    fatura: fatura.numero ?? '',
    valor: dinheiroDoPapel(recebido),
    data: dataDoPapel(fatura.dataPagamento || fatura.ultimoRecebimentoEm),
    empresa: marca.empresa,
    conta: contaApelido ?? '',
  }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)
  // Withholdings and the credit note yield an empty string when their data is missing, so the keys
  // handed to the body builder stay the same for every receipt.
  const secoes = {
    destaques: destaquesDoPapel([
      { rotulo: 'Valor recebido', valor: vars.valor },
      { rotulo: 'Data do recebimento', valor: vars.data },
      { rotulo: 'Forma', valor: fatura.formaPagamento || '—' },
    ]),
    recebemosDe: secaoDoPapel(texto('secaoRecebemosDe'), nomeComApoio(clienteNome, referencia(fatura))),
    composicao: secaoDoPapel(texto('secaoComposicao'), tabelaDaComposicao(fatura, recebido)),
    retencoes: retencoes ? secaoDoPapel(texto('secaoRetencoes'), tabelaDasRetencoes(retencoes)) : '',
    credito: contaApelido ? notaDoPapel(textoEmHtml(texto('creditoNaConta'))) : '',
  }
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: texto('titulo'),
    identificacao: fatura.numero ? `Fatura ${fatura.numero}` : vars.data,
    // Com o recibo de uma parte, o cliente não prova que quitou a fatura.
    selo: faturaPaga(fatura)
      ? { texto: ROTULOS_DA_SITUACAO.paga, cor: COR_DO_QUITADO }
      : { texto: ROTULOS_DA_SITUACAO.parcial, cor: CORES.ambar },
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinaturaDoBloco),
    rodape: rodapeDoPapelFinanceiro(texto('rodape')),
    tituloJanela: `Recibo — ${clienteNome}`,
  })
}
