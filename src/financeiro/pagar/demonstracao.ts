/*
 * Builds the demonstration's expenses and the bank balances that agree with them. Paid expenses
 * already in the acervo are only completed with account, payments and receipt, while old payrolls,
 * monthly accounts and today's cases are generated whole. Both groups go through the receipt and
 * withholding steps first, because the balances are then summed from the final payments. Amounts
 * are integers in centavos.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { rotaDoArquivo } from '@nuvem/comum/rotas'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Dia } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { pdfDeExemplo } from '@/data/demonstracao/pdf'
import type { Despesa } from '@/data/lancamentos/despesa'
import { mesesAtras } from '@/faturamento/demonstracao/historia'
import { recebimentosDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { CATEGORIAS_DA_PONTE } from '@/folha/contas/categoriasDaFolha'
import { contaDeExemplo } from '../contas/demonstracao'
import type { ContaFinanceira, Transferencia } from '../contas/tipos'
import { CATEGORIA_DOS_TRIBUTOS } from '../plano/planoDeContas'
import { MESES_DE_HISTORIA } from '../recorrentes/demonstracao'
import { pagamentosDaDespesa } from '../saldoDaDespesa'
import { casosDeHoje } from './demonstracao/casos'
import { contasDeTodoMes } from './demonstracao/contasDoMes'
import { folhasAntigas } from './demonstracao/folhasAntigas'

/**
 * 60,000.00 in centavos: the lowest point that each computed balance touches up to today.
 */
const SALDO_MINIMO = 60_000_00

/** A folha, os benefícios e as rescisões não dizem de que conta saíram. */
const comAConta = (despesa: Despesa) => {
  const contaBancariaId = contaDeExemplo(despesa.empresaId ?? VIGILANCIA)
  const { valorPagoCentavos, anexoUrl } = despesa
  const pagamentos = pagamentosDaDespesa(despesa).map(pagamento => ({ ...pagamento, contaBancariaId }))
  // Returns just the id and the fields to complete. Status and category are dropped here, so
  // semORetido, which reads both, has to run before it.
  return {
    id: despesa.id,
    contaBancariaId,
    pagamentos,
    valorPagoCentavos,
    ultimoPagamentoEm: pagamentos.at(-1)?.em,
    anexoUrl,
  }
}

/** O que sai do banco por cada guia: do resto, abate-se o que os clientes já retiveram. */
const PAGO_NA_GUIA: Record<string, number> = { [CATEGORIAS_DA_PONTE.encargos]: 0.6, [CATEGORIA_DOS_TRIBUTOS]: 0.8 }

function semORetido(despesa: Despesa): Despesa {
  const parte = PAGO_NA_GUIA[despesa.categoriaId ?? '']
  if (!parte || despesa.status !== 'Pago') return despesa
  // The payments shrink while valorCentavos stays as launched: a tax expense of 10,000.00, at 0.8,
  // leaves the bank as 8,000.00.
  const pagamentos = pagamentosDaDespesa(despesa).map(um => ({
    ...um,
    valorCentavos: Math.round(um.valorCentavos * parte),
  }))
  // The total paid is read from the first payment, so a paid expense that gets here is expected to
  // have exactly one.
  return { ...despesa, pagamentos, valorPagoCentavos: pagamentos[0]!.valorCentavos }
}

/** Um papel serve a todas as pagas; às duas notas mais recentes destas compras, ainda ninguém o juntou. */
const POR_ANEXAR = ['nota-combustivel', 'nota-uniformes']

function comComprovante(despesas: readonly Despesa[], caminho: string): Despesa[] {
  const pagas = despesas.filter(({ status }) => status === 'Pago')
  // findLast treats the list's order as chronological: the last paid id with each prefix is the
  // latest note. A prefix without a match puts undefined in the set, which equals no id.
  const semEle = new Set(POR_ANEXAR.map(nota => pagas.findLast(({ id }) => id.startsWith(nota))?.id))
  const anexoUrl = rotaDoArquivo(caminho)
  return despesas.map(um => (um.status === 'Pago' && !semEle.has(um.id) ? { ...um, anexoUrl } : um))
}

/** O saldo de hoje é o que entrou menos o que saiu, partindo do que bastava para a conta nunca ficar a descoberto. */
function saldosDeHoje(despesas: readonly Pick<Despesa, 'pagamentos'>[], acervo: Acervo, hoje: Dia) {
  // One signed ledger for all accounts: receipts are positive, payments negative, and a transfer
  // enters twice, out of one account and into the other. It has to be in date order, since the
  // lowest running balance depends on it. The sort is stable, so on equal dates receipts stay
  // ahead of payments.
  const movimentos = [
    ...acervo<Fatura>('faturas').flatMap(recebimentosDaFatura),
    ...despesas.flatMap(({ pagamentos = [] }) => pagamentos.map(um => ({ ...um, valorCentavos: -um.valorCentavos }))),
    ...acervo<Transferencia>('transferencias').flatMap(({ em, deContaId, paraContaId, valorCentavos }) => [
      { em, contaBancariaId: deContaId, valorCentavos: -valorCentavos },
      { em, contaBancariaId: paraContaId, valorCentavos },
    ]),
  ].sort((a, b) => a.em.localeCompare(b.em))
  return acervo<ContaFinanceira>('contas_financeiras')
    .filter(({ id, empresaId = '' }) => id === contaDeExemplo(empresaId))
    .map(({ id, saldo }) => {
      // corrente is the running sum starting from zero; pior is the lowest it has been, and so
      // never above zero.
      let [corrente, pior] = [0, 0]
      for (const { em, contaBancariaId, valorCentavos } of movimentos) {
        // Movements dated after today are left out, as the balance is today's.
        if (contaBancariaId === id && em <= hoje) corrente += valorCentavos
        pior = Math.min(pior, corrente)
      }
      // SALDO_MINIMO - pior is the opening balance. With -50,000.00 and then +80,000.00, pior is
      // -50,000.00 and corrente ends at 30,000.00: the account opens at 110,000.00, dips to
      // 60,000.00 and closes at 140,000.00.
      return { id, saldo: { ...saldo, valorCentavos: SALDO_MINIMO - pior + corrente } }
    })
}

/** Dois anos de contas, que fecham com o saldo dos bancos, e as de hoje em cada situação. */
export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'folha/contas',
    'folha/diferencas',
    'afastamentos/rescisao',
    'faturamento',
    'faturamento/cobrar',
    'financeiro/contas',
    'financeiro/fornecedores',
    'financeiro/plano',
    'financeiro/recorrentes',
    'financeiro/reembolsar',
    'vendas/comissoes',
  ],
  gerar(hoje, acervo, ambiente) {
    const caminho = caminhoDaColecao(ambiente, 'financeiro/despesas/exemplo/comprovante.pdf')
    const bytes = pdfDeExemplo(['Comprovante de pagamento', 'Documento de exemplo, sem valor.'])
    // Oldest month first, current month last. The generators depend on this order: they start from
    // meses[0], and the purchases leave out the last entry.
    const meses = Array.from({ length: MESES_DE_HISTORIA + 1 }, (_, i) => mesesAtras(hoje, MESES_DE_HISTORIA - i))
    const despesas = [
      ...comComprovante(
        acervo<Despesa>('despesas').filter(({ status }) => status === 'Pago'),
        caminho,
      )
        .map(semORetido)
        .map(comAConta),
      ...comComprovante(
        [...folhasAntigas(meses, acervo, hoje), ...contasDeTodoMes(meses, acervo, hoje), ...casosDeHoje(hoje)],
        caminho,
      ).map(semORetido),
    ]
    // The PDF travels with the first document only; the other paid expenses point to the same path
    // through anexoUrl.
    return [
      ...despesas.map((despesa, i) => ({
        ...documento('despesas', despesa),
        ...(!i && { arquivo: { caminho, bytes } }),
      })),
      ...saldosDeHoje(despesas, acervo, hoje).map(conta => documento('contas_financeiras', conta)),
    ]
  },
}
