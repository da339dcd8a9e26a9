/*
 * Exercises joined charges from the choice of invoices to the split of a payment, plus the Pix of
 * a single invoice with no company. The fatura factory gives an issued invoice of 700,00 and each
 * case overrides only what it is about. One charge built from FATURAS serves the payment and
 * status tests, which pass their own invoice map under the same ids 2 and 9.
 */
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { retencoesDosItens } from '../../retencoes/contas'
import type { Fatura, ItemDeRetencao } from '../../tipos'
import { dadosDeRecebimento, empresaQueEmite, pixDoSaldo } from '../recebimento'
import { distribuirRecebimento } from './distribuirRecebimento'
import { montarCobranca, pagadorPelosCadastros, sugerirCobrancas, validarCobrancaAgrupada } from './juntar'
import { situacaoDaCobranca } from './situacaoDaCobranca'

const hoje = '2026-05-01'
const fatura = (id: string, resto: Partial<Fatura> = {}): Fatura => ({
  id,
  numero: id,
  status: 'Emitida',
  clienteId: 'c',
  empresaId: 'e',
  valorCentavos: 700_00,
  dataVencimento: '2026-05-10',
  ...resto,
})
const pagadorDe = (uma: Fatura) => uma.clienteId
/**
 * Invoice 9 is listed second but falls due first, so the order of payment cannot be mistaken for
 * the order of the list. Together they are worth 1.300,00.
 */
const FATURAS = [fatura('2'), fatura('9', { valorCentavos: 600_00, dataVencimento: '2026-05-05' })]
const { cobranca } = montarCobranca(
  'g',
  1,
  { pagadorClienteId: 'c', empresaId: 'e', vencimento: hoje, vencimentoEscolhido: true },
  FATURAS,
  hoje,
)

/**
 * The due day here is only an estimate, so joining such an invoice needs a chosen due date even
 * though dataVencimento is filled in.
 */
const POR_ATESTAR: Partial<Fatura> = {
  vencimentoPor: { condicao: { tipo: 'apos-atesto', dias: 30 }, regra: '30 dias após o atesto', estimado: true },
}

// Each row gives changes to the second invoice, extra arguments for the validation and a piece of
// the expected refusal; null means the join is accepted. The first invoice stays valid, so the
// refusal comes from the row's own change.
test.each<[Partial<Fatura>, object, string | null]>([
  [{}, {}, null],
  [{ dataVencimento: '' }, { vencimento: hoje }, null],
  [{ id: '1' }, {}, 'duas vezes'],
  [{ status: 'Prevista' }, {}, 'ainda é PREVISTA'],
  [{ descontoCentavos: 700_00 }, {}, 'nada a receber'],
  [{ agrupamento: { id: 'g', numero: 'CB1', pagadorClienteId: 'c' } }, {}, 'já está na cobrança CB1'],
  [{ contestacao: { em: '', por: '', motivo: '', valorCentavos: null } }, {}, 'CONTESTADA'],
  [{ empresaId: 'outra' }, {}, 'EMISSORAS diferentes'],
  [{ clienteId: 'outro' }, {}, 'PAGADORES diferentes'],
  [{}, { pagadorDaFicha: () => ({ nome: 'Sol' }) }, 'O pagador (Sol) está sem e-mail'],
  [{}, { pagadorDaFicha: () => ({ nome: 'Sol', email: 'sol@' }) }, 'não é válido ("sol@")'],
  [{ dataVencimento: '2026-05-05' }, {}, '(05/05/2026, 10/05/2026)'],
  [POR_ATESTAR, {}, 'A fatura 2 vence 30 dias após o atesto — escolha um vencimento'],
  [POR_ATESTAR, { vencimento: hoje }, null],
  [{}, { vencimento: '2026-04-30' }, 'no passado'],
  [{}, { vencimento: '2027-02-30' }, 'data de calendário'],
])('juntar uma fatura %j com %j: %s', (segunda, resto, frase) => {
  const faturas = [fatura('1'), fatura('2', segunda)]
  const { recusa } = validarCobrancaAgrupada({
    faturaIds: faturas.map(({ id }) => id),
    faturas,
    pagadorDe,
    hoje,
    ...resto,
  })
  // A null frase passes through the && and demands a null refusal; otherwise the text only has to
  // contain the phrase.
  expect(recusa).toEqual(frase && expect.stringContaining(frase))
})

test('a tela e o servidor cobram do mesmo: de quem paga pelo cliente que o contrato tem agora', () => {
  const contrato = { id: 'k', numero: 'CT-1', clienteId: 'novo', cobranca: { pagadorClienteId: 'matriz' } }
  const quemPaga = pagadorPelosCadastros([contrato], [])
  // The first invoice belongs to the contract's present client and is charged to matriz. The
  // second still names c, so the contract's payer does not apply and, with no client records, c
  // pays.
  const deCada = ['novo', 'c'].map(clienteId => quemPaga({ clienteId, contratoId: 'k' } as Fatura))
  expect(deCada).toEqual(['matriz', 'c'])
})

test('as que ainda esperam pelo atesto não se juntam sozinhas: cada uma vence no seu dia', () => {
  const faturas = ['1', '2'].map(id => fatura(id, POR_ATESTAR))
  expect(sugerirCobrancas(faturas, pagadorDe)).toEqual({ grupos: [], ficamSeparadas: 2 })
})

// Chunks start at 0 and 30; a third would start at 60 and hold a single invoice, which is not a
// group.
test('61 faturas iguais dão duas cobranças de 30, e uma fica sozinha', () => {
  const { grupos, ficamSeparadas } = sugerirCobrancas(
    Array.from({ length: 61 }, (_, i) => fatura(`f${i}`)),
    pagadorDe,
  )
  expect([grupos.map(({ faturaIds }) => faturaIds.length), ficamSeparadas]).toEqual([[30, 30], 1])
})

// Columns are the amount paid, the amount withheld from each note and what is left on the last
// one. By the notes each is worth 2.000,00 - 93,00 = 1.907,00, so 3.814,00 settles both and
// 3.813,99 leaves one cent. On the January basis each is worth 1.980,00: 3.960,00 settles both,
// and 3.500,00 leaves 460,00.
test.each([
  [3_814_00, 93_00],
  [3_813_99, 93_00, 1],
  [3_960_00, 20_00],
  [3_500_00, 20_00, 460_00],
])(
  'a cobrança de dezembro paga em janeiro com %i fecha com os %i que o cliente reteve de cada nota',
  (valor, retido, falta = 0) => {
    // The ids repeat those of FATURAS because the charge finds its invoices by id; only the
    // amounts and withholdings are new.
    const notas = ['2', '9'].map(id => {
      const pcc = { id: 'pcc', pct: 4.65, baseCentavos: 2_000_00, valorCentavos: 93_00 } as ItemDeRetencao
      return fatura(id, { valorCentavos: 2_000_00, retencoes: retencoesDosItens(2_000_00, [pcc]) })
    })
    const feito = distribuirRecebimento(cobranca, mapaPorId(notas), { em: '2027-01-04', valorCentavos: valor })
    const comORetido = { patch: { retencoesNoPagamento: { totalRetidoCentavos: retido } } }
    // The first line is settled in all rows; a shortfall falls on the last.
    const [quitada, ultima] = [0, falta].map(saldoDepoisCentavos => ({ ...comORetido, saldoDepoisCentavos }))
    expect(feito).toMatchObject({ linhas: [quitada, { ...ultima, quitou: !falta }] })
  },
)

const receber = (valorCentavos: number, encargosCentavos: number) =>
  distribuirRecebimento(cobranca, mapaPorId(FATURAS), { em: hoje, valorCentavos, encargosCentavos })

// Of the 1.000,00 received, 50,00 are charges and 950,00 principal. Invoice 9 takes 600,00 plus
// the charges, so 650,00; invoice 2 takes the remaining 350,00 and still owes 350,00.
test('a que vencia antes recebe primeiro, e leva os encargos', () =>
  expect(receber(1000_00, 50_00)).toMatchObject({
    linhas: [
      { faturaId: '9', patch: { status: 'Paga', valorPagoCentavos: 650_00, recebimentos: [{ agrupamentoId: 'g' }] } },
      { faturaId: '2', encargosCentavos: 0, saldoDepoisCentavos: 350_00 },
    ],
    explicacao: expect.arrayContaining(['Faltam R$ 350,00 para quitar a cobrança inteira.']),
  }))

// The last row exceeds the 1.300,00 of the charge by one cent, which is enough to refuse it.
test.each([
  [0, 0, 'maior que zero'],
  [50_00, 50_00, 'valor inteiro'],
  [1300_01, 0, 'em R$ 0,01'],
])('receber %i com %i de encargos é recusado', (valor, encargos, frase) =>
  expect(receber(valor, encargos).recusa).toContain(frase),
)

// A cancelled invoice does not keep the charge open, but it has to show up in the notices.
test('cancelada a única que faltava, a cobrança está paga e avisa', () =>
  expect(
    situacaoDaCobranca(
      cobranca,
      mapaPorId([fatura('2', { status: 'Cancelada' }), fatura('9', { status: 'Paga' })]),
      hoje,
    ),
  ).toMatchObject({
    estado: 'paga',
    avisos: [expect.stringContaining('2 foi CANCELADA')],
  }))

const EMPRESA: Empresa = {
  id: 'e',
  nome: 'Guarda',
  cnpj: '11222333000181',
  chavePix: '11.222.333/0001-81',
  pixCidade: 'Rio',
}

/**
 * Inactive today, yet its history has it active until 2026-05-03, so it still counts for an
 * invoice of April.
 */
const FECHOU_EM_MAIO: Empresa = {
  ...EMPRESA,
  id: 'x',
  ativo: false,
  anteriores: [{ campo: 'ativo', ate: '2026-05-03', valor: true }],
}

// The pattern is matched against the Pix code or, when there is none, the reason for its absence.
// The company key is written with punctuation and expected as bare digits, with the amount as
// 700.00.
test.each<[string, Empresa[], string | undefined, RegExp]>([
  ['a única ativa', [EMPRESA, { ...EMPRESA, id: 'x', ativo: false }], undefined, /011411222333000181.*5406700\.00/],
  ['a chave da conta', [EMPRESA], 'pix@guarda.example', /pix@guarda\.example/],
  ['duas empresas', [EMPRESA, { ...EMPRESA, id: 'x' }], undefined, /não diz qual empresa/],
  ['uma que fechou depois do mês dela', [EMPRESA, FECHOU_EM_MAIO], undefined, /não diz qual empresa/],
  ['chave de outro CNPJ', [EMPRESA], '11444777000161', /OUTRO CNPJ/],
])('o Pix da fatura sem empresa, com %s', (_, empresas, chavePix, esperado) => {
  // Without empresaId the issuer has to be deduced from the companies active in the invoice's
  // month, April 2026.
  const semEmpresa = fatura('1', { empresaId: undefined, competencia: '2026-04' })
  const contas = [{ id: 'b', apelido: 'B', empresaId: 'e', recebimentoPadrao: true, chavePix }]
  const pix = pixDoSaldo({
    fatura: semEmpresa,
    recebimento: dadosDeRecebimento(empresaQueEmite(semEmpresa, empresas), contas),
  })
  expect(pix.copiaECola ?? pix.motivo).toMatch(esperado)
})
