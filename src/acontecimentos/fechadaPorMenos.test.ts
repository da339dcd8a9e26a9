/*
 * Pays October on one set of facts, changes those facts afterwards, and checks where the
 * difference ends up: on the next open payroll, in the termination settlement, or nowhere.
 * outubroPago builds the paid month with Ana and Bia on equal salaries, so Bia's net is mostly the
 * yardstick for Ana's. A test then alters an entry or a date, reopens and closes October, and
 * calls corrigirSemReabrir to post the correction. Two things are watched throughout: a second
 * correction must find nothing more to post, and what the bank paid on the day must stay as it
 * was.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { type Dia, diaDaSemana, diasDoMes, type Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { todosOsDemonstrativos } from '@/esocial/mes/demonstrativos'
import { novaLinhaDoExtrato } from '@/financeiro/conciliacao/casar/linha'
import { servicoDeConciliacao as servico } from '@/financeiro/conciliacao/casar/servicoDeConciliacao'
import { loteDeDespesas } from '@/financeiro/conciliacao/linhas/lote'
import { montarLinhasNaTela } from '@/financeiro/conciliacao/linhas/montarLinhasNaTela'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { contrachequesCongelados } from '@/folha/contracheques/contrachequesCongelados'
import { lerAcertos } from '@/folha/diferencas/servidor/conferirDiferencas'
import { quemMudou } from '@/folha/fechamento/fechar/quemRecalcular'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { lancamentoDeTeste } from '@/folha/lancamentos/paraTestes'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { abrirCasa, type Casa, mesPago } from './paraTestes'

/* Outubro pagou-se a 5 de novembro, e só depois se viu que alguém recebeu mais, ou menos, do que devia. */

const OUTUBRO = '2026-10__e1'
const MOTIVO = 'estava no nome errado'
const VINTE_HORAS = { natureza: 'horaExtraMes', quantidadeMinutos: 1200 }

/**
 * Keeps the ids the window ticks from the start. Returning an empty array from flatMap drops the
 * others, who are listed but not selected.
 */
const marcados = (naJanela: ReturnType<typeof quemMudou>) => naJanela.flatMap(({ id, deSaida }) => (deSaida ? id : []))

/**
 * Opens a fresh house, enters noMes for Ana, closes October on 5 November and leaves the date at
 * the 10th. The antes hook runs after the people and the entry exist but before the closing, so
 * whatever it writes counts in the month first paid. An empty pagamentoEm closes the month with no
 * payment day.
 */
async function outubroPago(noMes: object, pagamentoEm = '2026-11-05', antes = async (_: Casa) => {}) {
  const casa = await abrirCasa('2026-10-01', 'RH', undefined, onTestFinished)
  const { em, gravar, banco, folha, fecharFolha } = casa
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  for (const id of ['ana', 'bia']) {
    const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 2200_00 }
    // The pontoDesde date lies beyond the months used here. The absence test brings Bia's back to
    // October and gives her a schedule and clock-ins.
    await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
  }
  // The id names the stored entry, so writing 'engano' again changes the same one instead of
  // adding another. Because lancado is spread last it overrides the defaults: passing situacao
  // 'cancelado' cancels the entry, and leaving it out makes it 'ativo' again.
  const lancarEmOutubro = (id: string, lancado: object) =>
    gravar(`lancamentos_previa/${id}`, {
      ...{ competencia: '2026-10', empresaId: 'e1', funcionarioId: 'ana', funcionarioNome: 'ana', situacao: 'ativo' },
      ...{ origem: 'avulso', descricao: id, valorCentavos: 0, referencia: null, criadoEm: id, ...lancado },
    })
  await lancarEmOutubro('engano', noMes)
  await antes(casa)
  em('2026-11-05')
  await fecharFolha('2026-10', 'e1', pagamentoEm)
  em('2026-11-10')

  const doMesPago = mesPago(casa, '2026-10')
  const reabrir = () => mudarFechamento({ id: OUTUBRO, acao: 'reabrir', motivo: MOTIVO })
  // For everyone the list of people goes as undefined; otherwise just the given ids are closed
  // again. An empty list is not the same as undefined, so the two must not be swapped.
  const fecharDeNovo = (quem: 'todo mundo' | readonly string[], dia = pagamentoEm) =>
    fecharFolha('2026-10', 'e1', dia, [], '', quem === 'todo mundo' ? undefined : [...quem])
  const liquidoDe = async (quem: string, mes: Mes) =>
    (await folha(mes, 'e1')).pessoas.find(({ func }) => func.id === quem)!.r.liquido

  /** Quem a janela de fechar mostra, com o mês reaberto. */
  async function quemMudouNoMes() {
    const mes = { competencia: '2026-10', empresaId: 'e1', hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, mes)
    const previa = { contexto, ...(await folha('2026-10', 'e1')) }
    // The corrections already posted go in too. Through them the window can tell that someone's
    // difference was settled on a later payroll and leave that person unticked.
    return quemMudou(previa, true, await lerAcertos(banco, AMBIENTE_DE_TESTE, '2026-10'))
  }

  return {
    ...casa,
    ...doMesPago,
    lancarEmOutubro,
    liquidoDe,
    reabrir,
    quemMudouNoMes,
    fecharDeNovo,
    // Ana alone goes through the helper that reopens one person; the other two ways reopen the
    // whole month first. The window is read only after that, since it shows who changed while the
    // month is open, and its ticked ids decide who is closed again.
    async reabrirEFechar(quem: 'só ela' | 'todo mundo' | 'quem a janela marca') {
      if (quem === 'só ela') return doMesPago.reabrirEFecharSo('ana')
      await reabrir()
      await fecharDeNovo(quem === 'todo mundo' ? quem : marcados(await quemMudouNoMes()))
    },
    /** O que o banco leva por cada um num dia. */
    async pagosEm(dia: Dia) {
      const devidos = await lerDevidos(leitorDeUmaVez(banco, AMBIENTE_DE_TESTE), { de: dia, ate: dia })
      // The double brackets survive flatMap's single level of flattening, so the result is a list
      // of pairs of id and cents. Amounts due on another day or without an employee are left out.
      return devidos.flatMap(um => (um.em === dia && um.funcionarioId ? [[um.funcionarioId, um.centavos]] : []))
    },
  }
}

const devidosDoExtrato =
  noServidor<typeof import('@/financeiro/conciliacao/linhas/servidor/devidosDoExtrato.funcao')>('devidosDoExtrato')

/**
 * Net value, in cents, of the twenty hours: 327,60. It is what Ana's pay differs from Bia's by
 * once the correction is posted.
 */
const POR_ELAS = 327_60

test.each([{ quem: 'só ela' }, { quem: 'todo mundo' }, { quem: 'quem a janela marca' }] as const)(
  'o que se pagou a mais desconta-se no mês aberto, se afinal era dela devolve-se, e se não era torna a descontar-se: $quem',
  async ({ quem }) => {
    const casa = await outubroPago(VINTE_HORAS)
    const { em, lancarEmOutubro, reabrirEFechar, aRever, corrigirSemReabrir, liquidoDe } = casa
    // The hours were paid and now turn out not to be hers, so October closes with less than she
    // received and November has to take 327,60 back.
    await lancarEmOutubro('engano', { ...VINTE_HORAS, situacao: 'cancelado' })
    await reabrirEFechar(quem)
    expect(await aRever('2026-11')).toEqual(['ana'])
    expect(await corrigirSemReabrir()).toEqual([['ana', 'recebidoAMaisAnterior', POR_ELAS]])
    expect(await corrigirSemReabrir()).toEqual([])
    expect(await aRever('2026-11')).toEqual([])
    expect((await liquidoDe('bia', '2026-11')) - (await liquidoDe('ana', '2026-11'))).toBe(POR_ELAS)

    // November is closed first so that December becomes the open month. The hours then return as
    // hers, and the refund has to appear in December because November can no longer take it.
    em('2026-12-03')
    await casa.fecharFolha('2026-11', 'e1', '2026-12-04')
    em('2026-12-10')
    await lancarEmOutubro('engano', VINTE_HORAS)
    await reabrirEFechar(quem)
    expect(await aRever('2026-12')).toEqual(['ana'])
    expect(await corrigirSemReabrir()).toEqual([['ana', 'estornoRecebidoAMaisAnterior', POR_ELAS]])
    expect(await corrigirSemReabrir()).toEqual([])
    expect((await liquidoDe('ana', '2026-12')) - (await liquidoDe('bia', '2026-12'))).toBe(POR_ELAS)

    // Cancelled a second time within the same open month: December now holds a refund of 327,60
    // and a deduction of 327,60, which cancel out, so both nets are equal again.
    em('2026-12-18')
    await lancarEmOutubro('engano', { ...VINTE_HORAS, situacao: 'cancelado' })
    await reabrirEFechar(quem)
    expect(await corrigirSemReabrir()).toEqual([['ana', 'recebidoAMaisAnterior', POR_ELAS]])
    expect(await liquidoDe('ana', '2026-12')).toBe(await liquidoDe('bia', '2026-12'))
  },
)

test.each([
  ['todo mundo', '2026-11-05', '2026-11-05'],
  ['todo mundo', '', '2026-11-05'],
  ['todo mundo', '', '2026-11-09'],
  ['só ela', '', '2026-11-09'],
] as const)(
  'o desconto que faltou, lançado no mês reaberto, leva-o a folha seguinte, ou o termo de quem sai antes dela: %s, fechada com o dia "%s", paga a %s',
  async (quem, dia, pagou) => {
    const casa = await outubroPago({}, dia)
    const { lancarEmOutubro, corrigirSemReabrir, liquidoDe, banco } = casa
    await lancarEmOutubro('esquecido', { natureza: 'descontoAvulso', valorCentavos: 150_00 })
    await casa.reabrirEFechar(quem)
    const acerto = () => congelarAcerto(banco, 'ana', { desligamento: '2026-11-20' })
    // Taken before the correction is posted, as the settlement reads what is stored. The second
    // one, after it, must come out exactly 150,00 lower; calculated in the other order, the
    // difference would vanish.
    const antes = await acerto()
    expect(await corrigirSemReabrir()).toEqual([['ana', 'recebidoAMaisAnterior', 150_00]])
    expect((await liquidoDe('bia', '2026-11')) - (await liquidoDe('ana', '2026-11'))).toBe(150_00)
    expect(antes.liquidoCentavos - (await acerto()).liquidoCentavos).toBe(150_00)

    // Dito só depois, o dia em que se pagou é o de todos, também dela.
    if (!dia) await mudarFechamento({ id: OUTUBRO, acao: 'pagamento', dia: pagou })
    // Bia has no entry in October, so her net is also what Ana was really paid. The 150,00 added
    // on reopening must not lower the amount shown as paid on the day.
    const inteiro = await liquidoDe('bia', '2026-10')
    expect(await casa.pagosEm(pagou)).toEqual([
      ['ana', inteiro],
      ['bia', inteiro],
    ])
  },
)

test('o que se lança no mês reaberto de quem nele saiu, já pago, vai no termo; o que a folha já descontou, não', async () => {
  const casa = await outubroPago({ natureza: 'descontoAvulso', valorCentavos: 80_00 })
  await casa.gravar('funcionarios/ana', { desligamentoEm: '2026-10-28' })
  await casa.reabrir()
  await casa.lancarEmOutubro('esquecido', { natureza: 'descontoAvulso', valorCentavos: 150_00 })
  // The 80,00 was already deducted in the October that was paid, while the 150,00 came in after
  // the reopening. Only the second may reach the settlement, otherwise the first would be charged
  // twice.
  await casa.fecharDeNovo('todo mundo')
  const { verbas } = await congelarAcerto(casa.banco, 'ana', { desligamento: '2026-10-28' })
  expect(verbas.flatMap(({ id, centavos }) => (id.startsWith('lanc-') ? centavos : []))).toEqual([150_00])
})

test.each([{ quem: 'só ela' }, { quem: 'todo mundo' }, { quem: 'quem a janela marca' }] as const)(
  'quem só entrou depois do mês que já se pagou devolve-o no mês aberto, e o extrato ainda o reconhece; se afinal era dela, recebe-o de volta: $quem',
  async ({ quem }) => {
    const casa = await outubroPago({})
    const { corrigirSemReabrir, gravar } = casa
    // Read before the admission date changes, because afterwards October no longer has her and
    // liquidoDe would fail on a person it cannot find.
    const recebeu = await casa.liquidoDe('ana', '2026-10')
    const fecharCom = async (admissao: Dia) => {
      await gravar('funcionarios/ana', { admissao })
      await casa.reabrirEFechar(quem)
    }
    await fecharCom('2026-11-03')
    // The payment did happen, so the bank side still lists her, while the statements and payslips
    // built from the closed month below must show Bia alone.
    expect(await casa.pagosEm('2026-11-05')).toContainEqual(['ana', recebeu])
    expect(await casa.aRever('2026-11')).toEqual(['ana'])
    const folhas = [await casa.lerPaga()]
    expect(todosOsDemonstrativos({ folhas, pessoas: new Map() }).map(um => um.funcionarioId)).toEqual(['bia'])
    const cadastros = { fichas: [], empresas: [], rubricas: [] }
    const { itens } = contrachequesCongelados({ ...cadastros, fechamentos: folhas, competencia: '2026-10' })
    expect(itens.map(({ funcionarioId }) => funcionarioId)).toEqual(['bia'])
    expect(await corrigirSemReabrir()).toEqual([['ana', 'recebidoAMaisAnterior', recebeu]])
    expect(await corrigirSemReabrir()).toEqual([])

    await fecharCom('2025-07-01')
    expect(await corrigirSemReabrir()).toEqual([['ana', 'estornoRecebidoAMaisAnterior', recebeu]])
    // Assumes the payroll lists Ana before Bia. Deduction and refund are both in November, so the
    // net and also the total cost must match those of someone who had neither.
    const [ana, bia] = (await casa.folha('2026-11', 'e1')).pessoas.map(({ r }) => [r.liquido, r.custoTotal])
    expect(ana).toEqual(bia)
  },
)

test.each([
  { admissao: '2026-11-03', lancou: true },
  { admissao: '2026-11-03', lancou: false },
  { admissao: '2026-10-20', lancou: true },
])(
  'corrigida outra vez a admissão, ninguém perde os dias que eram seus por não se reabrir de novo o mês: $admissao, $lancou',
  async ({ admissao, lancou }) => {
    const casa = await outubroPago(VINTE_HORAS)
    const recebeu = await casa.liquidoDe('ana', '2026-10')
    await casa.gravar('funcionarios/ana', { admissao })
    await casa.reabrirEFechar('só ela')
    // Takes the third item of the first row, the deducted amount. When nothing was posted the
    // outer array is empty, the default applies and descontado stays undefined.
    const [[, , descontado] = []] = lancou ? await casa.corrigirSemReabrir() : []
    casa.em('2026-11-11')
    await casa.gravar('funcionarios/ana', { admissao: '2025-07-01' })
    expect(await casa.aRever('2026-11')).toEqual(['ana'])
    // With the old admission restored but October not reopened, two things are pending: the refund
    // of what was deducted, if it was, and a notice in place of an entry type, asking to reopen
    // this person, with the full amount she had received. Reopening her below settles the rest.
    expect(await casa.corrigirSemReabrir()).toEqual([
      ...(lancou ? [['ana', 'estornoRecebidoAMaisAnterior', descontado]] : []),
      ['ana', expect.stringContaining('reabra só esta pessoa'), recebeu],
    ])
    await casa.reabrirEFechar('só ela')
    expect(await casa.corrigirSemReabrir()).toEqual([])
    expect(await casa.liquidoDe('ana', '2026-11')).toBe(await casa.liquidoDe('bia', '2026-11'))
  },
)

test('reaberta só ela antes do dia do pagamento, quem só entrou depois não tem nada a acertar', async () => {
  // Payment is set for the 20th and she is reopened on the 11th, so no money has left yet and
  // there is nothing to give back.
  const casa = await outubroPago({}, '2026-11-20')
  await casa.gravar('funcionarios/ana', { admissao: '2026-11-03' })
  casa.em('2026-11-11')
  await casa.reabrirEFechar('só ela')
  expect(await casa.aRever('2026-11')).toEqual([])
})

test.each([
  { quem: 'só entrou depois', datas: { admissao: '2026-11-03' }, devolve: true },
  { quem: 'saiu no mês', datas: { desligamentoEm: '2026-10-28' }, devolve: false },
])('o mês pago em que só estava quem afinal $quem torna a fechar', async ({ datas, devolve }) => {
  // Bia is admitted only in December, before the first closing, so October has Ana alone. Once her
  // dates change, the month may be left with nobody, and it must still close and keep the payment
  // on record.
  const casa = await outubroPago({}, '2026-11-05', ({ gravar }) =>
    gravar('funcionarios/bia', { admissao: '2026-12-01' }),
  )
  const recebeu = await casa.liquidoDe('ana', '2026-10')
  await casa.gravar('funcionarios/ana', datas)
  await casa.reabrirEFechar('quem a janela marca')
  expect(await casa.pagosEm('2026-11-05')).toEqual([['ana', recebeu]])
  expect(await casa.corrigirSemReabrir()).toEqual(devolve ? [['ana', 'recebidoAMaisAnterior', recebeu]] : [])
})

test('o que recebeu quem só entrou depois do mês leva-o a primeira folha dela, ou o termo, se entretanto saiu', async () => {
  const caio = { nome: 'caio', status: 'Ativo', empresaId: 'e1', salarioCentavos: 2200_00, admissao: '2025-07-01' }
  // Caio stays in October throughout, so the month still has someone in it after Ana and Bia are
  // moved out.
  const casa = await outubroPago({}, '2026-11-05', ({ gravar }) => gravar('funcionarios/caio', caio))
  const recebeu = await casa.liquidoDe('ana', '2026-10')
  for (const [id, datas] of Object.entries({
    ana: { admissao: '2026-11-03', desligamentoEm: '2026-11-20' },
    bia: { admissao: '2026-12-01' },
  }))
    await casa.gravar(`funcionarios/${id}`, datas)
  casa.em('2026-11-25')
  await casa.reabrirEFechar('todo mundo')
  // Quem ainda a via admitida em novembro: lá, ninguém lho descontava, e ficava como acertado.
  const acerto = {
    natureza: 'recebidoAMaisAnterior',
    valorCentavos: recebeu,
    referencia: '2026-10',
    origem: 'diferenca',
  }
  // Bia's first payroll is December's, so an entry in November would never be deducted and yet
  // count as settled. The write has to be refused with a reason.
  const deNovembro = { ...acerto, id: 'cedo', competencia: '2026-11', funcionarioId: 'bia' }
  const { recusas } = await gravarLancamentos([{ ...lancamentoDeTeste(), ...deNovembro }])
  expect(recusas[0]?.erro).toContain('A folha de 11/2026 não leva esta pessoa')
  await casa.corrigirSemReabrir()
  const { verbas } = await congelarAcerto(casa.banco, 'ana', { desligamento: '2026-11-20' })
  expect(verbas.flatMap(({ id, centavos }) => (id.startsWith('lanc-') ? centavos : []))).toEqual([recebeu])
  // Bia earned the same as Ana, so she owes one full month's net. Her December pay is that same
  // amount, and the deduction brings it down to exactly zero.
  expect(await casa.liquidoDe('bia', '2026-12')).toBe(0)
})

const FALTOU = '2026-10-20'
const FERIADOS = ['2026-10-12', '2026-11-02', '2026-11-20', '2026-12-25']

test.each([['com quem a janela marca'], ['todo mundo']] as const)(
  'o mês que se reabre por uma pessoa não tira nem paga outra vez o que outra já acertou na folha seguinte: %s',
  async quem => {
    const casa = await outubroPago({}, '2026-11-05', async ({ gravar, baterPonto }) => {
      const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
      await gravar('escalas/bia', { funcionarioId: 'bia', postoId: 'p', status: 'Ativo', ...jornada })
      await gravar('funcionarios/bia', { pontoDesde: '2026-10-01' })
      // Weekdays of the three months except the holidays. The day of the absence is clocked too,
      // so October is first paid without any deduction for Bia.
      const uteis = ['2026-10', '2026-11', '2026-12']
        .flatMap(mes => diasDoMes(mes))
        .filter(dia => diaDaSemana(dia) % 6 && !FERIADOS.includes(dia))
      await baterPonto('bia', uteis, 'E08:00 S12:00 E13:00 S17:00')
    })
    const { em, lancarEmOutubro, corrigirSemReabrir, fecharDeNovo, liquidoDe } = casa
    const falta = { ...LANCAMENTO_EM_BRANCO, motivo: 'falta', de: FALTOU }
    await gravarDias(diasDoLancamento(falta, { funcionarioId: 'bia', postoId: 'p', grupoId: 'g' }))
    await casa.servidor.gatilhos.esperar()
    // One day of a 30-day month: 2200,00 / 30 = 73,33. October stays closed, so the amount goes to
    // November as an earlier absence.
    expect(await corrigirSemReabrir()).toEqual([['bia', 'faltasAnteriores', 73_33]])

    em('2026-12-03')
    await casa.fecharFolha('2026-11', 'e1', '2026-12-04')
    em('2026-12-10')
    // Bia's December net before October is touched, kept to prove that reopening it for Ana's taxi
    // neither charges nor repays the absence again.
    const deDezembro = await liquidoDe('bia', '2026-12')
    await lancarEmOutubro('taxi', { natureza: 'reembolso', valorCentavos: 50_00 })
    await casa.reabrir()
    const naJanela = await casa.quemMudouNoMes()
    // Ana is ticked and has no second part in her detail text; Bia is listed, unticked, with the
    // reason after the separator.
    expect(naJanela.map(({ id, deSaida, detalhe }) => [id, deSaida, detalhe.split(' · ')[1]])).toEqual([
      ['ana', true, undefined],
      ['bia', false, 'já se acertou na folha de 11/2026'],
    ])
    await fecharDeNovo(quem === 'todo mundo' ? quem : marcados(naJanela), '2026-12-11')
    await corrigirSemReabrir()
    // O INSS do que se devolve e do que se desconta arredonda-se em meses diferentes.
    expect(Math.abs((await liquidoDe('bia', '2026-12')) - deDezembro)).toBeLessThanOrEqual(1)
    // The new payment day carries just the 50,00 of the taxi. Bia was already paid on 5 November
    // and must not show up here, even when everyone is closed again.
    expect(await casa.pagosEm('2026-12-11')).toEqual([['ana', 50_00]])
  },
)

test.each([['só ela'], ['todo mundo']] as const)(
  'o que saiu do banco no dia do pagamento continua a ser o salário, e não um gasto novo: fechado de novo com %s',
  async quem => {
    const casa = await outubroPago(VINTE_HORAS)
    // Added up before the hours are cancelled, since the bank line has to equal what was paid
    // then, not what October says after being closed again.
    const saiu = (await casa.liquidoDe('ana', '2026-10')) + (await casa.liquidoDe('bia', '2026-10'))
    await casa.lancarEmOutubro('engano', { ...VINTE_HORAS, situacao: 'cancelado' })
    await casa.reabrirEFechar(quem)

    casa.em('2026-12-01')
    await entrarNoTeste(casa.servidor, 'Financeiro')
    await casa.gravar('contas_financeiras/banco', { apelido: 'Movimento', empresaId: 'e1' })
    const transacao = { fitid: 'l', data: '2026-11-05', valorCentavos: -saiu, memo: 'PAGAMENTO EM LOTE', tipo: '' }
    const { linhas } = montarLinhasNaTela({
      ...{ linhas: [novaLinhaDoExtrato(transacao)], faturas: [], despesas: [], contas: [], contaId: 'banco' },
      ...{ de: '2026-11-01', ate: '2026-11-30', resolvidas: new Map(), funcionarios: new Map(), categorias: new Map() },
      ...{ cadastrados: new Map(), sobreOTitulo: () => ({}) },
      devidos: await devidosDoExtrato({ de: '2026-11-01', ate: '2026-11-30' }),
    })
    expect(linhas[0]!.recados.map(({ texto }) => texto)).toEqual([expect.stringContaining('É o salário de 10/2026')])
    // Recognised as salary, the line must stay out of the batch that creates expenses, or the same
    // money would be counted twice. Creating the expense directly, without the screen, has to be
    // refused as well.
    expect(loteDeDespesas(linhas).itens).toEqual([])
    const linha = { contaId: 'banco', transacao }
    const gasto = servico.criarTitulo({ linha, dados: { colecao: 'despesas', categoriaId: 'des-outras' } })
    await expect(gasto).rejects.toThrow('É o salário de 10/2026')
  },
)
