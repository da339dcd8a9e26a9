/*
 * Turns bills and expenses into the text rows of the accountant's package: invoices, expense
 * lines, money movements and credit notes. The first two list whatever titles they are given,
 * while the last two pick by month themselves, movements by the day the money moved and credit
 * notes by the month they reduce. Names come from lookup functions passed in by the caller, and
 * amounts are formatted from cents at the last step, so sums are done on whole numbers.
 */
import { comoContaRateada } from '@/beneficios/pagar/rateioDoBeneficio'
import type { TributoRetido } from '@/data/base/tributosRetidos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { dataParaCsv, centavosParaCsv as reais } from '@/data/csv/csv'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import {
  brutoDaFatura,
  creditoDaFatura,
  liquidoDaFatura,
  notasDeCreditoParaExibir,
  principalRecebido,
  recebimentosDaFatura,
  saldoDaFatura,
} from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura, recebimentosNoPeriodo } from '@/faturamento/fatura/faturaNoTempo'
import { comoLista, normalizarCompetencia } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { contaSoDoTitulo, jurosEMulta } from '../../demonstrativos/dinheiroDosTitulos'
import { mesDaData } from '../../plano/classificacao'
import { abrirRateios, idDaContaDaLinha } from '../../rateio'
import { pagamentosDaDespesa, pagamentosNoPeriodo, principalDoPagamento, saldoAPagar } from '../../saldoDaDespesa'

/**
 * Values are final text; nothing after this point should need to do sums with them.
 */
export type LinhaDoPacote = Record<string, string>

type Nome = (id: string | null | undefined) => string

/**
 * Goes by truthiness: an empty attachment address counts as 'nao', and a reconciliation record of
 * any content as 'sim'.
 */
const simOuNao = (valor: unknown) => (valor ? 'sim' : 'nao')

/**
 * Typed over all of TributoRetido, so a new tax does not compile until it has a column. The order
 * here is the order of the columns.
 */
const COLUNAS_DO_RETIDO: Record<TributoRetido, string> = {
  inss: 'Retido_INSS',
  iss: 'Retido_ISS',
  irrf: 'Retido_IRRF',
  pcc: 'Retido_PIS_COFINS_CSLL',
}

/** O que o cliente reteve de fato, como no líquido e no resumo: é com isso que o contador compensa o tributo. */
function retidos(fatura: Fatura): LinhaDoPacote {
  // A bill without retention data is handled as having no items.
  const itens = comoLista(retencoesDaFatura(fatura)?.itens)
  // Starts from the columns and not from the items, so each row has all four even when the client
  // withheld only one tax.
  return Object.fromEntries(
    Object.entries(COLUNAS_DO_RETIDO).map(([tributo, coluna]) => [
      coluna,
      reais(itens.find(({ id }) => id === tributo)?.valorCentavos),
    ]),
  )
}

/**
 * One row per bill, with no filter by month or status here: the caller decides which bills go in.
 * Gross, discount, credit, withheld tax and net stand in separate columns, so the accountant can
 * follow the path from one to the other. The retained columns are spread in just before their
 * total.
 */
export const linhasDasNotas = (
  faturas: readonly Fatura[],
  nomeDoCliente: Nome,
  cnpjDoCliente: Nome,
  nomeDaConta: Nome,
): LinhaDoPacote[] =>
  faturas.map(fatura => ({
    Numero_Nota: fatura.numero ?? '',
    Id_Sistema: fatura.id,
    Competencia: competenciaDaFatura(fatura),
    Cliente: nomeDoCliente(fatura.clienteId),
    CNPJ_Cliente: cnpjDoCliente(fatura.clienteId),
    Descricao: fatura.descricao ?? '',
    Emissao: dataParaCsv(fatura.dataEmissao),
    Vencimento: dataParaCsv(fatura.dataVencimento),
    Pagamento: dataParaCsv(fatura.dataPagamento),
    Status: fatura.status ?? '',
    Valor_Bruto: reais(brutoDaFatura(fatura)),
    Desconto: reais(fatura.descontoCentavos),
    Nota_De_Credito: reais(creditoDaFatura(fatura)),
    ...retidos(fatura),
    Total_Retido: reais(retencoesDaFatura(fatura)?.totalRetidoCentavos),
    Credito_INSS_A_Compensar: reais(retencoesDaFatura(fatura)?.creditoInssCentavos),
    Liquido_A_Receber: reais(liquidoDaFatura(fatura)),
    Juros_Recebidos: reais(jurosEMulta(fatura).juros),
    Multa_Recebida: reais(jurosEMulta(fatura).multa),
    Recebido_Principal: reais(principalRecebido(fatura)),
    Saldo_Em_Aberto: reais(saldoDaFatura(fatura)),
    Conta_Bancaria: nomeDaConta(fatura.contaBancariaId),
    Conciliada: simOuNao(fatura.conciliacao),
    Anexo_NF: simOuNao(fatura.anexoUrl),
  }))

/**
 * Each expense is opened by itself, so that i and partes refer to its own parts. Opened all
 * together, as in a single list, the numbering would run across different accounts.
 */
export const linhasDosLancamentos = (
  despesas: readonly Despesa[],
  categoriaDaDespesa: (linha: Despesa) => { id: string; nome: string; grupo: string },
  nomeDoPosto: Nome,
  nomeDoSetor: Nome,
  nomeDaConta: Nome,
): LinhaDoPacote[] =>
  despesas.flatMap(despesa =>
    abrirRateios([comoContaRateada(despesa)]).despesas.map((linha, i, partes) => {
      // Looked up for each part, since the parts of one account can have different categories.
      const categoria = categoriaDaDespesa(linha)
      // Amounts, payments and balance are read from the part, while the id is that of the whole
      // account: rows sharing an Id_Sistema have to be added up to get the account. The second of
      // three parts shows '2/3', and an expense that is not split leaves that column empty.
      return {
        Id_Sistema: idDaContaDaLinha(linha.id),
        Competencia: mesDaData(linha.dataCompetencia),
        Fornecedor: linha.fornecedorNome ?? '',
        CNPJ_CPF_Fornecedor: linha.fornecedorDocumento ?? '',
        Documento: linha.referencia ?? '',
        Descricao: linha.descricao ?? '',
        Categoria_Id: categoria.id,
        Categoria: categoria.nome,
        Grupo_DFC: categoria.grupo,
        Centro_Custo_Posto: nomeDoPosto(linha.postoId),
        Centro_Custo_Setor: nomeDoSetor(linha.centroCustoId),
        Vencimento: dataParaCsv(linha.dataVencimento),
        Pagamento: dataParaCsv(linha.dataPagamento),
        Status: linha.status ?? '',
        Valor: reais(linha.valorCentavos),
        Juros: reais(jurosEMulta(linha).juros),
        Multa: reais(jurosEMulta(linha).multa),
        Desconto: reais(linha.descontoCentavos),
        Pago_Principal: reais(pagamentosDaDespesa(linha).reduce((soma, um) => soma + principalDoPagamento(um), 0)),
        Saldo_Em_Aberto: reais(saldoAPagar(linha)),
        Conta_Bancaria: nomeDaConta(linha.contaBancariaId),
        Conciliada: simOuNao(linha.conciliacao),
        Comprovante: simOuNao(linha.anexoUrl),
        Empresa_Id: linha.empresaId ?? '',
        Parte_Do_Rateio: partes.length > 1 ? `${i + 1}/${partes.length}` : '',
      }
    }),
  )

/**
 * Here competencia is the month in which the money moved. A bill of September received in October
 * is in October's rows, with September under Competencia_Do_Titulo. The caller must therefore pass
 * titles of other months too, or their movements would be missing. Expenses are not opened by
 * part: one payment of a split account stays one row, as on the bank statement.
 */
export function linhasDasBaixas(
  faturas: readonly Fatura[],
  despesas: readonly Despesa[],
  competencia: Mes,
  nomeDoCliente: Nome,
  nomeDaConta: Nome,
): LinhaDoPacote[] {
  // For '2026-02' the range goes from '2026-02-01' to '2026-02-28'.
  const de = `${competencia}-01`
  const ate = ultimoDiaDoMes(competencia)
  // Each receipt keeps its own fields and gains those of its bill. The title's account is worked
  // out from all its receipts, not only those of the month.
  const recebimentos = faturas.flatMap(fatura =>
    recebimentosNoPeriodo(fatura, de, ate).map(baixa => ({
      ...baixa,
      tipo: 'Recebimento',
      titulo: fatura,
      documento: fatura.numero,
      contraparte: nomeDoCliente(fatura.clienteId),
      contaDoTitulo: contaSoDoTitulo(fatura, recebimentosDaFatura(fatura)),
      mes: competenciaDaFatura(fatura),
    })),
  )
  // Given the same shape as the receipts, so that one mapping serves both. The payment form comes
  // from the expense here, whereas a receipt brings its own.
  const pagamentos = despesas.flatMap(despesa =>
    pagamentosNoPeriodo(despesa, de, ate).map(baixa => ({
      ...baixa,
      tipo: 'Pagamento',
      titulo: despesa,
      documento: despesa.referencia,
      forma: despesa.formaPagamento,
      contraparte: despesa.fornecedorNome,
      contaDoTitulo: contaSoDoTitulo(despesa, pagamentosDaDespesa(despesa)),
      mes: mesDaData(despesa.dataCompetencia),
    })),
  )
  // Sorting works on the new joined list and leaves the inputs alone. The sort is stable, so with
  // equal dates receipts stay ahead of payments. The account recorded on the movement wins over
  // the one taken from the title, and a title without a number is identified by its id.
  return [...recebimentos, ...pagamentos]
    .sort((a, b) => a.em.localeCompare(b.em))
    .map(baixa => ({
      Tipo: baixa.tipo,
      Data: dataParaCsv(baixa.em),
      Documento: baixa.documento || baixa.titulo.id,
      Contraparte: baixa.contraparte ?? '',
      Competencia_Do_Titulo: baixa.mes,
      Valor_Total: reais(baixa.totalCentavos),
      Encargos_Juros_Multa: reais(baixa.encargosCentavos),
      Principal: reais(baixa.principalCentavos),
      Forma: baixa.forma ?? '',
      Conta_Bancaria: nomeDaConta(baixa.contaBancariaId || baixa.contaDoTitulo),
    }))
}

/**
 * A credit note counts in its own month, or in that of its bill when it has none. A note for
 * 2026-10 on a bill of 2026-09 is listed in October, with both months in their columns. For that
 * reason the bills passed in must not be limited to the month; those neither issued nor paid are
 * skipped here.
 */
export const linhasDasNotasDeCredito = (
  faturas: readonly Fatura[],
  competencia: Mes,
  nomeDoCliente: Nome,
): LinhaDoPacote[] =>
  faturas.filter(faturaEmitidaOuPaga).flatMap(fatura =>
    notasDeCreditoParaExibir(fatura)
      .filter(nota => (normalizarCompetencia(nota.competencia) || competenciaDaFatura(fatura)) === competencia)
      .map(nota => ({
        Numero_Nota_Original: fatura.numero || fatura.id,
        Cliente: nomeDoCliente(fatura.clienteId),
        Competencia_Da_Fatura: competenciaDaFatura(fatura),
        Competencia_Do_Abatimento: competencia,
        Emitida_Em: diaBr(nota.em),
        Emitida_Por: nota.por,
        Motivo: nota.motivo,
        Descricao: nota.descricao,
        Valor_Abatido: reais(nota.centavos),
      })),
  )
