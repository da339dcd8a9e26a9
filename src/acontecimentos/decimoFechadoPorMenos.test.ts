/*
 * Takes the 2026 13th salary through wrong payments, reopenings and new closings, and checks that
 * what was overpaid is recovered once: by the next instalment, the monthly payroll or the
 * termination statement. `decimoDe2026` opens a house for each test, and its helpers share that
 * house's database and the clock moved by `em`. The usual path is `fechar` or `fecharPor`, then
 * `reabrir` and another closing, after which the tests read closures, payroll entries, frozen
 * statements and eSocial statements. Order matters, because a later closing has to find what an
 * earlier one paid.
 */
import { atualizarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { temDecimoNoAno } from '@/afastamentos/decimo/apuracao'
import { passoDaParcela } from '@/afastamentos/decimo/passoDaParcela'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { todosOsDemonstrativos } from '@/esocial/mes/demonstrativos'
import {
  COLECAO_DECIMOS_FECHADOS,
  DECIMO_COM_LINHAS,
  idDoDecimoFechado,
  type ParcelaDoDecimo,
  totaisDoDecimo,
} from '@/folha/decimo/decimoFechado'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { abrirCasa } from './paraTestes'

/* O 13º pagou-se pelo salário errado da Ana, e só depois se viu. A Bia ganha o mesmo, e nunca teve engano nenhum. */

const apurarDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')
const fecharDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/fecharDecimo.funcao')>('fecharDecimo')
const fichaDeColaborador =
  noServidor<typeof import('@/cadastro/servidor/fichaDeColaborador.funcao')>('fichaDeColaborador')

/**
 * Integer cents. Half of each salary gives the 1,200.00 and 1,500.00 first instalments expected
 * below.
 */
const [CERTO, ERRADO] = [2400_00, 3000_00]
const DIAS = { primeira: '2026-11-30', anual: '2026-12-18' }

async function decimoDe2026(fichas = ['ana', 'bia']) {
  const casa = await abrirCasa('2026-11-20', 'RH', undefined, onTestFinished)
  const { gravar, ler, banco, servidor, folha } = casa
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  for (const id of fichas) {
    const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: CERTO }
    // Admission in 2025 gives a full 13th for 2026. No punches are written, and clock control
    // starts in June 2027, after the last month these tests read.
    const contrato = { vinculo: 'CLT - Prazo Indeterminado', admissao: '2025-07-01', pontoDesde: '2027-06-01' }
    await gravar(`funcionarios/${id}`, { ...ficha, ...contrato })
  }
  // Read by id with no filter on status, so a reopened closure comes back too. It gives nothing
  // before the first closing, hence the `??` in `fechar`.
  const fechado = (parcela: ParcelaDoDecimo) =>
    lerComLinhas(banco, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, idDoDecimoFechado(2026, parcela, 'e1'))

  /** Como a página, que manda os totais que mostrou. */
  async function fechar(parcela: ParcelaDoDecimo, pagamentoEm: Dia = DIAS[parcela], marcadas?: string[]) {
    // The staff is read again at each closing, so a salary, admission or departure changed since
    // the last one counts.
    const quadro = await ler<Funcionario>('funcionarios')
    const daLista = quadro.filter(ficha => temDecimoNoAno(ficha, 2026))
    const apuradas = await apurarDecimo({ ano: 2026, pessoas: daLista.map(({ id }) => id) })
    const fechamentos = (await Promise.all([fechado('primeira'), fechado('anual')])).flatMap(um => um ?? [])
    // Leaving `marcadas` out means everybody. An empty list does not: `[]` is truthy, so it gives
    // 'escolhidos' with nobody marked.
    const { linhas, escolhidos } = passoDaParcela(
      apuradas.map(um => ({ ...um, func: quadro.find(({ id }) => id === um.funcionarioId)! })),
      { ano: 2026, fechamentos, ferias: [], quadro },
      {
        ...{ empresaId: 'e1', parcela, hoje: hoje() },
        escolha: { alcance: marcadas ? 'escolhidos' : 'todos', marcadas: marcadas ?? [] },
      },
      fonteDaBase(),
    )
    const pedido = { ano: 2026, parcela, empresaId: 'e1', pagamentoEm, escolhidos }
    await fecharDecimo({ ...pedido, totaisVistos: totaisDoDecimo(linhas) })
    await servidor.gatilhos.esperar()
  }
  // Writes only the status and who, when and why; the amounts are replaced when `fechar` runs
  // again. The instant follows the clock, so call `em` first.
  const reabrir = (parcela: ParcelaDoDecimo) =>
    atualizarDocumento(docDoAmbiente(COLECAO_DECIMOS_FECHADOS, idDoDecimoFechado(2026, parcela, 'e1')), {
      ...{ situacao: 'reaberta', reabertaEm: agoraEmISO(), reabertaPor: 'RH', motivoReabertura: 'salário errado' },
    })

  return {
    ...casa,
    fechado,
    fechar,
    reabrir,
    /** Só enquanto se fecha: a folha de dezembro paga-se pelo certo. */
    async fecharPor(salarioCentavos: number, ...como: Parameters<typeof fechar>) {
      // The salary has to go back after the closing, or the monthly payroll would also use the
      // wrong one and blur the difference being measured.
      await gravar('funcionarios/ana', { salarioCentavos })
      await fechar(...como)
      await gravar('funcionarios/ana', { salarioCentavos: CERTO })
    },
    // Returns all the entries in Ana's payroll, not just those of the 13th, so an expected `[]` or
    // single pair rules out any other. She must be in that company's payroll for the month, or the
    // destructuring throws.
    async descontadoPeloDecimo(mes: Mes, empresaId = 'e1') {
      const { r } = (await folha(mes, empresaId)).pessoas.find(({ func }) => func.id === 'ana')!
      return r.lancamentos.map(({ descricao, pedidoCentavos }) => [descricao, pedidoCentavos])
    },
    /** O que o banco levou a mais, ou a menos, pela Ana do que pela Bia. */
    async aMaisDoQueABia() {
      // The window covers both instalments and the payrolls up to March 2027. What both received
      // alike cancels out, so zero means Ana ended with the same money as Bia, and a positive
      // result is money still to recover.
      const devidos = await lerDevidos(leitorDeUmaVez(banco, AMBIENTE_DE_TESTE), {
        de: '2026-11-01',
        ate: '2027-03-31',
      })
      const de = (quem: string) =>
        somaDe(devidos, ({ funcionarioId, centavos }) => (funcionarioId === quem ? centavos : 0))
      return de('ana') - de('bia')
    },
  }
}

test('a 1ª parcela fechada de novo por menos: a 2ª, e o termo de quem sai antes dela, abatem o que se pagou', async () => {
  const { em, fecharPor, reabrir, fechar, fechado, banco, aMaisDoQueABia } = await decimoDe2026()
  await fecharPor(ERRADO, 'primeira')
  em('2026-12-02')
  await reabrir('primeira')
  // The line now says 1,200.00, but 1,500.00 had already been paid. The closure shows the
  // recalculated instalment, while the statement and the annual closing deduct the amount paid.
  await fechar('primeira')
  expect((await fechado('primeira'))!.linhas[0]).toMatchObject({ primeiraParcelaCentavos: 1200_00 })
  const termo = await congelarAcerto(banco, 'ana', { desligamento: '2026-12-10' })
  expect(termo.verbas).toContainEqual(expect.objectContaining({ id: 'decimo-adiant', centavos: 1500_00 }))

  em('2026-12-15')
  await fechar('anual')
  expect((await fechado('anual'))!.linhas[0]).toMatchObject({ primeiraParcelaCentavos: 1500_00 })
  // With 191.69 of INSS, Ana gets 1,500.00 and then 708.31, Bia 1,200.00 and then 1,008.31:
  // 2,208.31 each.
  expect(await aMaisDoQueABia()).toBe(0)
  // O FGTS do que se adiantou já se recolheu com ela: ao governo diz-se o mesmo nas duas.
  const decimos = [(await fechado('primeira'))!, (await fechado('anual'))!]
  const itens = todosOsDemonstrativos({ folhas: [], decimos, pessoas: new Map() }).flatMap(um =>
    um.funcionarioId === 'ana' ? um.itens : [],
  )
  // The advance is declared at 1,500.00 although its line reads 1,200.00, so that it matches the
  // deduction in the annual closing.
  expect(itens).toContainEqual({ verba: 'adiantamentoDecimo', vrRubrCentavos: 1500_00 })
  expect(itens).toContainEqual({ verba: 'descontoAdiantamentoDecimoAnual', vrRubrCentavos: 1500_00 })
})

/** Com o INSS que a conta certa já não retém. */
const A_MAIS = 543_09

// Each row gives the payroll month that must deduct, then the closings after the wrong one as day,
// salary and payment date. In the third row 2,000.00 comes before 2,400.00 and the balance is
// still 543.09: it depends on what was paid and on the last amount, not on the steps between.
test.each<[string, Mes, [Dia, number, Dia][]]>([
  ['com o mesmo dia', '2026-12', [['2026-12-22', CERTO, '2026-12-18']]],
  ['com outro', '2026-12', [['2026-12-22', CERTO, '2026-12-23']]],
  [
    'por menos do que o certo, e depois por mais',
    '2026-12',
    [
      ['2026-12-22', 2000_00, '2026-12-18'],
      ['2026-12-23', CERTO, '2026-12-28'],
    ],
  ],
  ['já com a folha de dezembro paga', '2027-01', [['2027-01-08', CERTO, '2026-12-18']]],
])('o 13º completo pago a mais e fechado de novo, %s: a folha de %s desconta-o, uma vez', async (_, mes, vezes) => {
  const casa = await decimoDe2026()
  const { em, fecharPor, reabrir, fechar, fechado, descontadoPeloDecimo, aMaisDoQueABia } = casa
  const fecharDezembro = async () => {
    em('2027-01-05')
    await casa.fecharFolha('2026-12', 'e1', '2027-01-06')
  }
  await fechar('primeira')
  em('2026-12-15')
  await fecharPor(ERRADO, 'anual')
  // With December already paid, the deduction has to fall in January.
  if (mes === '2027-01') await fecharDezembro()
  for (const [dia, salario, pagamentoEm] of vezes) {
    em(dia)
    await reabrir('anual')
    await fecharPor(salario, 'anual', pagamentoEm, ['ana'])
  }
  // The gross difference is 600.00; less the 56.91 of INSS withheld only on the higher amount,
  // 543.09 remains.
  expect(await descontadoPeloDecimo(mes)).toEqual([['13º de 2026', A_MAIS]])
  const termo = await congelarAcerto(casa.banco, 'ana', { desligamento: '2026-12-31' })
  expect(termo.verbas).toContainEqual(expect.objectContaining({ rotulo: 'Saldo do 13º a descontar', centavos: A_MAIS }))
  const decimos = [(await fechado('anual'))!]
  expect(todosOsDemonstrativos({ folhas: [], decimos, pessoas: new Map() }).flatMap(um => um.pendencias)).toEqual([])

  // December is closed here unless the row did it earlier. Once January is closed too, the balance
  // has been withheld, and February must find nothing left.
  if (mes === '2026-12') await fecharDezembro()
  em('2027-02-04')
  await casa.fecharFolha('2027-01', 'e1', '2027-02-05')
  expect(await descontadoPeloDecimo('2027-02')).toEqual([])
  expect(await aMaisDoQueABia()).toBe(0)
})

test('de quem mudou de empresa, o saldo do 13º desconta-o a nova, uma vez', async () => {
  const { em, gravar, fecharPor, reabrir, fechar, fecharFolha, folha, descontadoPeloDecimo } = await decimoDe2026()
  await gravar('empresas/e2', { nome: 'Beta', cnpj: '12ABC34501DE35' })
  await fechar('primeira')
  em('2026-12-15')
  await fecharPor(ERRADO, 'anual')
  em('2027-01-05')
  await fecharFolha('2026-12', 'e1', '2027-01-06')
  em('2027-01-08')
  await reabrir('anual')
  await fechar('anual')
  // Written after the corrected closing. Her time in e1 ends with December, already paid, so
  // January is the first month in e2 and the company that deducts is not the one that overpaid.
  const passagem = { transferenciaId: 't', empresaId: 'e1', ate: '2026-12', ultimoDia: '2026-12-31' }
  await gravar('funcionarios/ana', { empresaId: 'e2', empresasAnteriores: [passagem] })
  expect((await folha('2027-01', 'e1')).pessoas.map(({ func }) => func.id)).toEqual(['bia'])
  expect(await descontadoPeloDecimo('2027-01', 'e2')).toEqual([['13º de 2026', A_MAIS]])
  em('2027-02-04')
  await fecharFolha('2027-01', 'e2', '2027-02-05')
  expect(await descontadoPeloDecimo('2027-02', 'e2')).toEqual([])
})

test('quem sai em janeiro, com dezembro por fechar, tem o saldo do 13º no termo, e só nele', async () => {
  const { em, fecharPor, reabrir, fechar, banco, descontadoPeloDecimo } = await decimoDe2026()
  await fechar('primeira')
  em('2026-12-15')
  await fecharPor(ERRADO, 'anual')
  em('2026-12-22')
  await reabrir('anual')
  await fechar('anual')
  em('2027-01-05')
  const termoDe = async (desligamento: Dia) => {
    const origem = await congelarAcerto(banco, 'ana', { desligamento })
    const saldo = origem.verbas.find(({ rotulo }) => rotulo === 'Saldo do 13º a descontar')?.centavos
    return { origem, saldo }
  }
  const { origem, saldo } = await termoDe('2027-01-04')
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: 'ana', origem } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  // December is still open and could deduct as well. The confirmed statement already did, so its
  // list must be empty, or she would return 543.09 twice.
  expect([saldo, await descontadoPeloDecimo('2026-12')]).toEqual([A_MAIS, []])
  // Refeito com a saída ainda em dezembro, o termo não o perde.
  expect((await termoDe('2026-12-30')).saldo).toBe(A_MAIS)
})

// After the admission day come the instalments paid, those closed again without her, and the
// amount received. From 20 December she has 12 days in the year, short of the 15 that make a
// twelfth; from 4 January she has none in 2026. The whole 13th is 2,400.00 less 191.69, or
// 2,208.31.
test.each<[string, Dia, ParcelaDoDecimo[], ParcelaDoDecimo[], number]>([
  ['a 1ª parcela', '2026-12-20', ['primeira'], [], 1200_00],
  ['a 1ª parcela, fechada de novo sem ela', '2026-12-20', ['primeira'], ['primeira'], 1200_00],
  ['o 13º inteiro, fechado de novo sem ela', '2026-12-20', ['primeira', 'anual'], ['anual'], 2400_00 - 191_69],
  ['a 1ª parcela, e só entra noutro ano', '2027-01-04', ['primeira'], [], 1200_00],
  ['o 13º inteiro, e só entra noutro ano', '2027-01-04', ['primeira', 'anual'], ['anual'], 2400_00 - 191_69],
])('quem recebeu %s, e afinal não tem 13º, devolve tudo', async (_, admissao, pagas, reabertas, recebeu) => {
  const { em, gravar, fechar, reabrir, fechado, descontadoPeloDecimo } = await decimoDe2026()
  for (const parcela of pagas) await fechar(parcela)
  em('2026-12-22')
  await gravar('funcionarios/ana', { admissao })
  for (const parcela of reabertas) {
    await reabrir(parcela)
    await fechar(parcela)
  }
  // Rows that paid only the first instalment still need an annual closing, now without Ana;
  // `fechado('anual')!` below relies on it.
  if (!pagas.includes('anual')) await fechar('anual')
  expect(await descontadoPeloDecimo(admissao.slice(0, 7))).toEqual([['13º de 2026', recebeu]])
  const decimos = [(await fechado('primeira'))!, (await fechado('anual'))!]
  expect(todosOsDemonstrativos({ folhas: [], decimos, pessoas: new Map() }).flatMap(um => um.pendencias)).toEqual([])
})

/**
 * Each departure comes before the payment date in `DIAS`. `abatido` maps statement entries to
 * cents: for the whole 13th, 1,200.00 and 1,008.31. `declarado` lists the net amounts that the
 * statements of the reclosed instalment must carry for Ana, none for the annual one.
 */
const JA_TINHA_SAIDO = {
  primeira: { saida: '2026-11-20', pagas: ['primeira'], abatido: { 'decimo-adiant': 1200_00 }, declarado: [1200_00] },
  anual: {
    saida: '2026-12-10',
    pagas: ['primeira', 'anual'],
    abatido: { 'decimo-adiant': 1200_00, 'decimo-pago': 1200_00 - 191_69 },
    declarado: [],
  },
} as const

test.each<[ParcelaDoDecimo, string, string[] | undefined]>([
  ['primeira', 'todos', undefined],
  ['primeira', 'ela', ['ana']],
  ['anual', 'todos', undefined],
  ['anual', 'ela', ['ana']],
])(
  'quem já tinha saído quando se pagou (%s, fechada de novo para %s): o termo abate tudo o que recebeu',
  async (...caso) => {
    const [parcela, , marcadas] = caso
    const { saida, pagas, abatido, declarado } = JA_TINHA_SAIDO[parcela]
    const { em, gravar, fechar, reabrir, fechado, banco, descontadoPeloDecimo, aMaisDoQueABia } = await decimoDe2026()
    for (const paga of pagas) await fechar(paga)
    const fecharDeNovo = async () => {
      await reabrir(parcela)
      await fechar(parcela, DIAS[parcela], marcadas)
      return (await fechado(parcela))!
    }
    em('2026-12-22')
    await gravar('funcionarios/ana', { desligamentoEm: saida })
    // The second round starts from a closure already made without her, and what she received must
    // survive that too.
    for (const _vez of ['uma', 'outra']) {
      const decimo = await fecharDeNovo()
      const { verbas } = await congelarAcerto(banco, 'ana', { desligamento: saida })
      const do13 = verbas.filter(({ id, tipo }) => tipo === 'desconto' && id.startsWith('decimo'))
      expect(Object.fromEntries(do13.map(({ id, centavos }) => [id, centavos]))).toEqual(abatido)
      expect(verbas.map(({ id }) => id)).toContain('decimo')
      expect([decimo.totais.pessoas, await aMaisDoQueABia()]).toEqual([1, 0])
      const demonstrativos = todosOsDemonstrativos({ folhas: [], decimos: [decimo], pessoas: new Map() })
      expect(demonstrativos.flatMap(um => (um.funcionarioId === 'ana' ? um.liquidoCentavos : []))).toEqual(declarado)
    }
    // Afinal não saiu: a folha não lhe tira nada enquanto não se fecha com ela, e depois não se lhe paga outra vez.
    await gravar('funcionarios/ana', { desligamentoEm: '' })
    expect(await descontadoPeloDecimo('2026-12')).toEqual([])
    // Going from 1 person to 2 proves that she is back in the closure; without it, the zeros that
    // follow would say little.
    expect((await fecharDeNovo()).totais.pessoas).toBe(2)
    expect([await descontadoPeloDecimo('2026-12'), await aMaisDoQueABia()]).toEqual([[], 0])
  },
)

test('quem recebeu o 13º por duas fichas, que se juntaram, devolve um deles, ainda que ninguém a marque ao fechar de novo', async () => {
  const { em, fechar, reabrir, servidor, descontadoPeloDecimo } = await decimoDe2026(['ana', 'repetida'])
  await fechar('primeira')
  em('2026-12-15')
  await fechar('anual')
  em('2026-12-22')
  for (const parcela of ['anual', 'primeira'] as const) await reabrir(parcela)
  const juntar = { orgId: AMBIENTE_DE_TESTE, acao: 'juntar', manterId: 'ana', sairId: 'repetida' } as const
  expect(await fichaDeColaborador(juntar)).toMatchObject({ ok: true })
  await servidor.gatilhos.esperar()
  for (const parcela of ['primeira', 'anual'] as const) await fechar(parcela, DIAS[parcela], [])
  // Two payments of 2,208.31 were made and one was due, so one comes back in full.
  expect(await descontadoPeloDecimo('2026-12')).toEqual([['13º de 2026', 2400_00 - 191_69]])
})

test('quem voltou já depois de paga a 1ª parcela, e saíra antes dela: abate-se no termo do contrato que acabou, e só nele', async () => {
  const { em, gravar, fechar, fechado, banco } = await decimoDe2026()
  await fechar('primeira')
  const anterior = { admissao: '2025-07-01', desligamentoEm: '2026-11-20', matricula: '1' }
  em('2026-12-15')
  // The 30 November payment now falls between two contracts: the old one ended on the 20th and the
  // new one starts on 1 December.
  await gravar('funcionarios/ana', { admissao: '2026-12-01', contratosAnteriores: [anterior] })
  const abatido = async (desligamento: Dia) =>
    (await congelarAcerto(banco, 'ana', { desligamento })).verbas.find(({ id }) => id === 'decimo-adiant')?.centavos
  // The departure day picks the contract. 20 November belongs to the old one and deducts 1,200.00;
  // 28 December belongs to the new one, which has no such entry at all, hence undefined and not 0.
  expect([await abatido('2026-11-20'), await abatido('2026-12-28')]).toEqual([1200_00, undefined])
  await fechar('anual')
  expect((await fechado('anual'))!.linhas[0]).toMatchObject({ avos: 1, primeiraParcelaCentavos: 0 })
})
