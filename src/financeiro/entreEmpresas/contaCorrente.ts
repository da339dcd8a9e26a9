/*
 * Works out the current account between companies of the group from payments, receipts and
 * transfers. `baixasDosTitulos` flattens the titles into single payments, and
 * `movimentosEntreEmpresas` keeps those where the account and the title belong to different
 * companies, adding the marked transfers. From that sorted list, `paresEntreEmpresas` totals the
 * debt per pair, `linhasDoPar` gives the running balance and `csvDoPar` exports it. Amounts are
 * whole cents throughout, and a positive balance means `b` owes `a`.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { BOM_UTF8, celulaCsv, centavosParaCsv } from '@/data/csv/csv'
import { faturaCancelada } from '@/data/empresa/faturas'
import type { Despesa, PagamentoDaDespesa } from '@/data/lancamentos/despesa'
import { recebimentosDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import type { ContaFinanceira, Transferencia } from '../contas/tipos'
import { contaSoDoTitulo } from '../demonstrativos/dinheiroDosTitulos'
import { pagamentosDaDespesa } from '../saldoDaDespesa'

interface Origem {
  tipo: 'despesa' | 'fatura' | 'transferencia'
  id: string
  descricao: string
}

/**
 * One amount that `credoraId` put in and `devedoraId` owes back; the two differ in the movements
 * built here. `confirmado` tells whether the companies were recorded on the payment or transfer
 * itself or had to be deduced from the accounts.
 */
export interface MovimentoEntreEmpresas {
  data: Dia
  credoraId: string
  devedoraId: string
  valorCentavos: number
  origem: Origem
  contaId: string
  confirmado: boolean
}

/**
 * A payment where just one of the two companies is known, so it shows that something crossed but
 * not between whom.
 */
export interface ForaDoMutuo extends Origem {
  motivo: 'conta-sem-empresa' | 'titulo-sem-empresa'
}

export interface ParEntreEmpresas {
  a: string
  b: string
  /** Positivo: `b` deve a `a`. */
  saldoCentavos: number
  /**
   * Gross totals put in by each side, so that `saldoCentavos` equals `aPosCentavos -
   * bPosCentavos`.
   */
  aPosCentavos: number
  bPosCentavos: number
  movimentos: number
}

export interface Registros {
  despesas: readonly Despesa[]
  faturas: readonly Fatura[]
  transferencias: readonly Transferencia[]
  contas: readonly ContaFinanceira[]
}

interface Baixa extends Pick<PagamentoDaDespesa, 'em' | 'valorCentavos' | 'contaBancariaId'> {
  entreEmpresas?: PagamentoDaDespesa['entreEmpresas'] | null
}

/** O dinheiro que de fato andou pelos títulos que valem, baixa por baixa. */
export function baixasDosTitulos({ despesas, faturas }: Pick<Registros, 'despesas' | 'faturas'>) {
  // Cents are rounded before the filter, so an amount that rounds to zero is dropped along with
  // negative ones. The date is cut to its first ten characters, which lets days be compared as
  // text.
  const doTitulo = (origem: Origem, titulo: Despesa | Fatura, baixas: readonly Baixa[]) =>
    baixas
      .map(baixa => ({
        ...baixa,
        origem,
        empresaId: titulo.empresaId?.trim(),
        contaDoTitulo: contaSoDoTitulo(titulo, baixas),
        data: baixa.em.slice(0, 10),
        valorCentavos: Math.round(baixa.valorCentavos),
      }))
      .filter(({ valorCentavos }) => valorCentavos > 0)
  // Cancelled expenses and invoices are left out here, before their payments are read, so those
  // payments create no debt.
  return [
    ...despesas
      .filter(({ status }) => status !== 'Cancelada')
      .flatMap(uma =>
        doTitulo(
          { tipo: 'despesa', id: uma.id, descricao: uma.descricao?.trim() || 'Despesa' },
          uma,
          pagamentosDaDespesa(uma),
        ),
      ),
    ...faturas
      .filter(uma => !faturaCancelada(uma))
      .flatMap(uma =>
        doTitulo(
          { tipo: 'fatura', id: uma.id, descricao: `Fatura ${uma.numero || uma.id}` },
          uma,
          recebimentosDaFatura(uma),
        ),
      ),
  ]
}

export function movimentosEntreEmpresas(registros: Registros) {
  // Ids are trimmed here as they are on the title; otherwise a stray space would make one company
  // look like two.
  const empresaDaConta = new Map(registros.contas.map(({ id, empresaId }) => [id, empresaId?.trim()]))
  const movimentos: MovimentoEntreEmpresas[] = []
  const foraDoMutuo: ForaDoMutuo[] = []

  for (const baixa of baixasDosTitulos(registros)) {
    const { origem, data, valorCentavos, contaBancariaId: contaId, empresaId: doTitulo, entreEmpresas } = baixa
    // With no account there is no way to tell whose money moved.
    if (!contaId) continue
    // O carimbo diz de quem a conta era no dia da baixa, mesmo que ela tenha mudado de empresa depois.
    const daConta = entreEmpresas?.empresaDaContaId || empresaDaConta.get(contaId)
    // Covers the same company on both sides and also the case where neither is known: both become
    // an empty string and the payment is skipped without being listed as left out.
    if ((daConta || '') === (doTitulo || '')) continue
    if (!daConta || !doTitulo) {
      foraDoMutuo.push({ ...origem, motivo: daConta ? 'titulo-sem-empresa' : 'conta-sem-empresa' })
      continue
    }
    // For an expense, the owner of the account paid for someone else and is the creditor. For an
    // invoice it is the reverse: the title's money landed in another company's account, so the
    // title's company is owed.
    const [credoraId, devedoraId] = origem.tipo === 'despesa' ? [daConta, doTitulo] : [doTitulo, daConta]
    movimentos.push({ data, credoraId, devedoraId, valorCentavos, origem, contaId, confirmado: !!entreEmpresas })
  }

  for (const uma of registros.transferencias) {
    // The company stored on the transfer comes before the account's present one, so moving an
    // account to another company does not rewrite old debts.
    const credoraId = uma.empresaDeId || empresaDaConta.get(uma.deContaId)
    const devedoraId = uma.empresaParaId || empresaDaConta.get(uma.paraContaId)
    const valorCentavos = Math.round(uma.valorCentavos)
    // Written as a negated comparison so that `NaN` is rejected too.
    if (!uma.entreEmpresas || uma.canceladaEm || !(valorCentavos > 0)) continue
    if (!credoraId || !devedoraId || credoraId === devedoraId) continue
    movimentos.push({
      data: uma.em.slice(0, 10),
      credoraId,
      devedoraId,
      valorCentavos,
      origem: { tipo: 'transferencia', id: uma.id, descricao: uma.descricao || 'Transferência entre empresas' },
      contaId: uma.deContaId,
      confirmado: !!uma.empresaDeId && !!uma.empresaParaId,
    })
  }
  // `linhasDoPar` adds up in the order it receives, so this sort is what makes its balances
  // chronological. The id settles ties within a day.
  movimentos.sort((x, y) => x.data.localeCompare(y.data) || x.origem.id.localeCompare(y.origem.id))
  return { movimentos, foraDoMutuo }
}

export function paresEntreEmpresas(movimentos: readonly MovimentoEntreEmpresas[]): ParEntreEmpresas[] {
  const pares = new Map<string, ParEntreEmpresas>()
  for (const { credoraId, devedoraId, valorCentavos } of movimentos) {
    // Putting the smaller id first makes a debt from A to B and one from B to A fall on the same
    // key. `idDoContratoDeMutuo` depends on this order as well.
    const [a, b] = credoraId < devedoraId ? [credoraId, devedoraId] : [devedoraId, credoraId]
    const par = pares.get(`${a}|${b}`) ?? { a, b, saldoCentavos: 0, aPosCentavos: 0, bPosCentavos: 0, movimentos: 0 }
    // If A put in 130,00 and B 200,00, the balance is -70,00: A owes B 70,00.
    par[credoraId === a ? 'aPosCentavos' : 'bPosCentavos'] += valorCentavos
    par.saldoCentavos = par.aPosCentavos - par.bPosCentavos
    par.movimentos++
    pares.set(`${a}|${b}`, par)
  }
  // Largest debt first, whichever side owes it.
  return [...pares.values()].sort(
    (x, y) => Math.abs(y.saldoCentavos) - Math.abs(x.saldoCentavos) || x.a.localeCompare(y.a),
  )
}

export interface LinhaDoPar extends MovimentoEntreEmpresas {
  ordem: number
  saldoDepoisCentavos: number
}

/**
 * Expects movements already sorted and starting from the first one, since the balance begins at
 * zero. Contributions of 30,00 by `a`, then 100,00 by `b`, leave 30,00 and then -70,00.
 */
export function linhasDoPar({ a, b }: ParEntreEmpresas, movimentos: readonly MovimentoEntreEmpresas[]): LinhaDoPar[] {
  let saldo = 0
  return movimentos
    .filter(({ credoraId, devedoraId }) => [credoraId, devedoraId].every(id => id === a || id === b))
    .map((movimento, ordem) => {
      saldo += movimento.credoraId === a ? movimento.valorCentavos : -movimento.valorCentavos
      return { ...movimento, ordem, saldoDepoisCentavos: saldo }
    })
}

/**
 * The balance keeps its sign in the file, so the heading of the last column spells out which
 * company owes when it is positive.
 */
export function csvDoPar(
  { a, b }: ParEntreEmpresas,
  linhas: readonly LinhaDoPar[],
  nome: (empresaId: string) => string,
) {
  const tabela = [
    [
      'Data',
      'Origem',
      'Descrição',
      'Quem pôs o dinheiro',
      'Quem ficou devendo',
      'Valor (R$)',
      `Saldo depois (+ = ${nome(b)} deve a ${nome(a)})`,
    ],
    ...linhas.map(({ data, origem, credoraId, devedoraId, valorCentavos, saldoDepoisCentavos }) => [
      diaBr(data),
      origem.tipo,
      origem.descricao,
      nome(credoraId),
      nome(devedoraId),
      ...[valorCentavos, saldoDepoisCentavos].map(centavosParaCsv),
    ]),
  ]
  // The byte order mark lets spreadsheet programs recognise UTF-8 and keep the accents. Cells go
  // through `celulaCsv` because a description may contain quotes.
  return {
    texto: BOM_UTF8 + tabela.map(celulas => celulas.map(celulaCsv).join(';')).join('\n'),
    nomeArquivo: `conta-corrente-${nome(a)}-${nome(b)}.csv`,
  }
}
