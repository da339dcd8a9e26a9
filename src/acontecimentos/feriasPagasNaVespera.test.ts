/*
 * Follows one holiday receipt, paid in the month before the days are taken, through the payroll,
 * the eSocial events and the tax guides. Each test calls viver for a fresh house and gets back
 * steps that pay, close the payroll, send, close or reopen a month with the government, and
 * dismiss. The steps share one database and one clock, so their order is the scenario: whether
 * February was already closed when the payment was recorded decides which month carries the tax.
 * The expected rubric lists say what the accepted events must then contain.
 */
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { fonteDaBase } from '@/data/base/fonte'
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { guiasDoMes } from '@/esocial/mes/guiasDoMes'
import type { EntradaDaRemuneracao } from '@/esocial/mes/montarPeriodicos'
import type { EntradaDoDesligamento } from '@/esocial/pessoas/desligamento/desligamento'
import type { EventoEsocial } from '@/esocial/tipos'
import { reciboDeFerias, valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { filtrosDasPagasAntes } from '@/folha/ferias/recibosDoMes'
import { FOLHA_COM_LINHAS, idDaFolhaFechada } from '@/folha/folhaFechada'
import { abrirCasa, anaNaPortaria } from './paraTestes'

/* Ana sai de férias a 2 de março, por trinta dias, e recebe-as a 27 de fevereiro. */

const [FEVEREIRO, MARCO] = ['2026-02', '2026-03']
/**
 * With 30 days taken and nothing sold, the gross is 5400,00 plus one third, 1800,00, which makes
 * 7200,00.
 */
const MENSAL = 5400_00

async function viver() {
  // A house per test, because payments, closed months and sent events stay in the base and would
  // change what the next scenario declares.
  const casa = await abrirCasa('2026-02-27', 'RH', undefined, onTestFinished)
  const { em, gravar, ler, banco, raiz, servidor } = casa
  const { empresaId } = await anaNaPortaria(casa, '2025-02-01')
  await gravar(`esocial_config/${empresaId}`, { ambiente: 'falso' })
  for (const { id } of await ler<RubricaDaEmpresa>('esocial_tabelas'))
    await gravar(`esocial_tabelas/${id}`, { noGoverno: 'aceita' })
  // The time clock starts after every date used here, and no test in this group records a punch.
  await gravar('funcionarios/ana', { salarioCentavos: MENSAL, pontoDesde: '2027-06-01' })

  // Reads the base again at each call, so it must come after the triggers have settled. It does
  // not filter by month; callers that need one month do so themselves.
  const eventos = async (codigo: string, ...situacoes: string[]) =>
    (await ler<EventoEsocial>('esocial_eventos')).filter(
      evento => evento.codigo === codigo && situacoes.includes(evento.situacao),
    )
  const pedido = (competencia: Mes) => ({ empresaId, competencia })

  return {
    ...casa,
    eventos,

    // The id is fixed, so a second call rewrites the same holiday with other dates instead of
    // adding one. The payment date stays 27 February whatever the dates are, which is how a test
    // postpones days that are already paid.
    async pagarAsFerias(inicio = '2026-03-02', fim = '2026-03-31') {
      const dias = { diasGozados: 30, diasAbono: 0, adiantar13: false }
      const doPagamento = { inicioISO: inicio, pagamentoISO: '2026-02-27', dependentesIrrf: 0, descontos: [] }
      const mensal = { remuneracaoBaseCentavos: MENSAL, mediaVariaveisCentavos: 0 }
      const recibo = reciboDeFerias({ ...dias, ...doPagamento, ...mensal }, fonteDaBase())
      // The values are frozen on the record at payment: 7200,00 − 809,51 − 828,67 = 5561,82 net.
      const valores = valoresCongeladosDasFerias(recibo, MENSAL, 0)
      await gravar('ferias/f1', {
        ...{ funcionarioId: 'ana', aquisitivoDe: '2025-02-01', inicio, fim, ...dias },
        ...{ status: 'Paga', pagoEm: '2026-02-27', valores },
      })
      return valores
    },

    async fecharAFolha(mes: Mes, pagamentoEm: string) {
      // The clock moves to payday and stays there, so the steps that follow run on that date.
      em(pagamentoEm)
      await casa.fecharFolha(mes, empresaId, pagamentoEm)
    },

    /** "Gerar o mês" e "Aprovar os rascunhos"; responde o que a conferência diz. */
    async mandar(mes: Mes) {
      const { pendencias } = await pedirAoEsocial<typeof import('@/esocial/mes/servidor/gerarMes.acao')>({
        ...{ acao: 'gerarMes', ...pedido(mes) },
      })
      // Drafts of any month are taken, so one left over from an earlier step is approved along
      // with those of this month.
      const rascunhos = [...(await eventos('S-1200', 'rascunho')), ...(await eventos('S-1210', 'rascunho'))]
      const eventoIds = rascunhos.map(({ id }) => id)
      // When generating changes nothing there may be no draft, and then no approval is requested.
      if (eventoIds.length)
        await pedirAoEsocial<typeof import('@/esocial/eventos/servidor/aprovar.acao')>({ acao: 'aprovar', eventoIds })
      await servidor.gatilhos.esperar()
      // These are the pending items found while generating, before the approval ran.
      return pendencias.map(({ oQueFalta }) => oQueFalta)
    },

    async fecharNoGoverno(mes: Mes) {
      await pedirAoEsocial<typeof import('@/esocial/mes/servidor/fecharMes.acao')>({
        ...{ acao: 'fecharMes', ...pedido(mes) },
      })
      await servidor.gatilhos.esperar()
      // The middle part of the key matches the environment written to esocial_config above; a
      // different one there would leave this read without a record.
      const registro = await banco.ler<CompetenciaDoEsocial>(`${raiz}/esocial_competencias/${empresaId}_falso_${mes}`)
      return registro!.conferencia!
    },

    async reabrirNoGoverno(mes: Mes) {
      await pedirAoEsocial<typeof import('@/esocial/mes/servidor/reabrirMes.acao')>({
        ...{ acao: 'reabrirMes', ...pedido(mes) },
      })
      await servidor.gatilhos.esperar()
    },

    async sair(dia: Dia) {
      em(dia)
      const origem = await congelarAcerto(banco, 'ana', { motivo: 'pedido-demissao', vale: '0', desligamento: dia })
      await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
        ...{ acao: 'confirmarDesligamento', funcionarioId: 'ana', origem },
      })
      await servidor.gatilhos.esperar()
      // The termination event is read while still a draft and is not approved here, so the tests
      // see what it would declare together with the warnings shown to whoever sends it.
      const [saida] = await eventos('S-2299', 'rascunho')
      const { doMes } = saida!.entrada as unknown as EntradaDoDesligamento
      return { doMes, oQueAvisa: (saida!.avisos ?? []).map(({ oQueFalta }) => oQueFalta) }
    },

    /** O recibo das férias, como o governo o tem num mês. */
    async declarado(mes: Mes) {
      // Only accepted events count, so a draft or a replaced version in another state does not
      // show up. FERf1 below is the receipt of holiday f1, and a month without it yields an empty
      // list.
      const remuneracoes = (await eventos('S-1200', 'aceito')).filter(({ competencia }) => competencia === mes)
      return remuneracoes
        .flatMap(({ entrada }) => (entrada as unknown as EntradaDaRemuneracao).demonstrativos)
        .filter(({ ideDmDev }) => ideDmDev === 'FERf1')
        .flatMap(({ itens }) => itens.map(({ codRubr, vrRubrCentavos }) => [codRubr, vrRubrCentavos]))
    },

    /** As guias como a tela as estima, antes de o governo responder. */
    async estimadas(mes: Mes) {
      const folhaDe = (qual: Mes) =>
        lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, idDaFolhaFechada(qual, empresaId))
      const feriasPagasAntes = await banco.buscar<Ferias>(`${raiz}/ferias`, { filtros: filtrosDasPagasAntes(mes) })
      // The previous payroll is needed too: February's salaries are paid in March, so their
      // payment falls in March's guides.
      const folhas = { folhaDoMes: await folhaDe(mes), folhaAnterior: await folhaDe(mesAnterior(mes)) }
      return guiasDoMes({ ...folhas, feriasPagasAntes }, mapaPorId(await ler<Funcionario>('funcionarios')), mes)?.guias
    },
  }
}

/**
 * The month of payment carries the whole gross in one line, followed by the two deductions, 809,51
 * and 828,67.
 */
const RECIBO_INTEIRO = [
  ['TV103', 7200_00],
  ['TV602', 809_51],
  ['TV603', 828_67],
]
/**
 * The month of the days splits the gross into 5400,00 and 1800,00. The last line takes out what
 * was already paid: 7200,00 − 809,51 = 6390,49, which is the 5561,82 net plus the 828,67 tax, so
 * nothing is left to pay.
 */
const SO_OS_DIAS = [
  ['TV101', 5400_00],
  ['TV102', 1800_00],
  ['TV601', 809_51],
  ['TV604', 6390_49],
]
/**
 * When February closed without the receipt, the days' month keeps the tax line in place of the
 * 6390,49.
 */
const INTEIRO_EM_MARCO = [...SO_OS_DIAS.slice(0, 3), ['TV603', 828_67]]

test('fevereiro declara o pagamento, e tem o imposto dele na guia; março declara os dias, e não paga nada', async () => {
  const { pagarAsFerias, fecharAFolha, mandar, fecharNoGoverno, declarado, estimadas, eventos } = await viver()
  expect(await pagarAsFerias()).toMatchObject({
    ...{ brutoCentavos: 7200_00, inssCentavos: 809_51, irrfCentavos: 828_67, liquidoCentavos: 5561_82 },
  })
  await fecharAFolha(FEVEREIRO, '2026-03-05')
  expect(await mandar(FEVEREIRO)).toEqual([])
  expect(await declarado(FEVEREIRO)).toEqual(RECIBO_INTEIRO)
  expect((await eventos('S-1210', 'aceito')).map(({ entrada }) => entrada?.pagamentos)).toMatchObject([
    [{ dtPgto: '2026-02-27', perRef: FEVEREIRO, ideDmDev: 'FERf1', vrLiqCentavos: 5561_82 }],
  ])
  const deFevereiro = await fecharNoGoverno(FEVEREIRO)
  expect(deFevereiro).toMatchObject({ empresa: { diferencas: [] }, guias: { dctfweb: { irrfCentavos: 828_67 } } })
  // The screen's estimate must equal what the government returned, or the user would see one
  // amount and owe another.
  expect((await estimadas(FEVEREIRO))?.dctfweb).toEqual(deFevereiro.guias?.dctfweb)

  await fecharAFolha(MARCO, '2026-04-06')
  expect(await mandar(MARCO)).toEqual([])
  expect(await declarado(MARCO)).toEqual(SO_OS_DIAS)
  const deMarco = await fecharNoGoverno(MARCO)
  expect(deMarco).toMatchObject({ empresa: { diferencas: [] }, totais: { baseCp: 7200_00, baseFgts: 7200_00 } })
  expect((await estimadas(MARCO))?.dctfweb).toEqual(deMarco.guias?.dctfweb)
  const pagosEmMarco = (await eventos('S-1210', 'aceito')).find(({ competencia }) => competencia === MARCO)
  // Only February's payroll is listed as paid in March; a second FERf1 here would declare the same
  // payment twice.
  expect(pagosEmMarco?.entrada?.pagamentos).toMatchObject([{ ideDmDev: `FOLHA-${FEVEREIRO}` }])
})

test.each([
  ['com fevereiro já declarado', SO_OS_DIAS, []],
  ['com fevereiro ainda por declarar', SO_OS_DIAS, []],
  // Ninguém declara o imposto, e quem manda o desligamento tem de o saber.
  ['com fevereiro fechado sem elas', INTEIRO_EM_MARCO, [expect.stringContaining('não sai no S-1210 daqui')]],
] as const)(
  'de quem sai no mês das férias, o desligamento também só declara os dias: %s',
  async (quando, itens, avisos) => {
    const { pagarAsFerias, fecharAFolha, mandar, fecharNoGoverno, sair, declarado } = await viver()
    // The case title steers the steps below, so rewording a title changes which branch runs.
    const semElas = quando.endsWith('sem elas')
    if (!semElas) await pagarAsFerias()
    await fecharAFolha(FEVEREIRO, '2026-03-05')
    if (!quando.endsWith('por declarar')) await mandar(FEVEREIRO)
    if (semElas) {
      await fecharNoGoverno(FEVEREIRO)
      // Paid only after the government closed February, so that month can no longer take the
      // receipt.
      await pagarAsFerias()
    }
    const { doMes, oQueAvisa } = await sair('2026-03-31')
    expect(doMes!.map(({ ideDmDev }) => ideDmDev)).toEqual(['FERf1'])
    expect(doMes![0]!.itens.map(({ codRubr, vrRubrCentavos }) => [codRubr, vrRubrCentavos])).toEqual(itens)
    expect(oQueAvisa).toEqual(avisos)
    // In the case still to be declared this is February's first sending; it must come out whole
    // even though the termination already exists.
    if (!semElas) await mandar(FEVEREIRO)
    expect(await declarado(FEVEREIRO)).toEqual(semElas ? [] : RECIBO_INTEIRO)
  },
)

test('as de quem sai antes de elas começarem não se declaram: o acerto devolve à pessoa o imposto delas', async () => {
  const { pagarAsFerias, fecharAFolha, mandar, declarado, estimadas, sair } = await viver()
  // These days start on 16 March, six days after the dismissal below, so none of them is ever
  // taken.
  await pagarAsFerias('2026-03-16', '2026-04-14')
  await fecharAFolha(FEVEREIRO, '2026-03-05')
  await mandar(FEVEREIRO)
  expect(await declarado(FEVEREIRO)).toHaveLength(3)
  await sair('2026-03-10')
  // February has to be sent again: the dismissal alone does not replace the S-1200 already
  // accepted.
  await mandar(FEVEREIRO)
  expect(await declarado(FEVEREIRO)).toEqual([])
  expect((await estimadas(FEVEREIRO))?.dctfweb.irrfCentavos).toBe(0)
})

test('o pagamento que só se registra com fevereiro no governo fica em março, com aviso, até se reabrirem os dois', async () => {
  const { pagarAsFerias, fecharAFolha, mandar, fecharNoGoverno, reabrirNoGoverno, declarado } = await viver()
  await fecharAFolha(FEVEREIRO, '2026-03-05')
  await mandar(FEVEREIRO)
  await fecharNoGoverno(FEVEREIRO)
  await pagarAsFerias()
  await fecharAFolha(MARCO, '2026-04-06')
  expect(await mandar(MARCO)).toEqual([expect.stringContaining('não sai no S-1210 daqui')])
  expect(await declarado(MARCO)).toEqual(INTEIRO_EM_MARCO)
  await fecharNoGoverno(MARCO)

  await reabrirNoGoverno(FEVEREIRO)
  await mandar(FEVEREIRO)
  // Reopening February is not enough: March, still closed, holds the receipt with its tax, and
  // declaring it in both would count it twice.
  expect(await declarado(FEVEREIRO)).toEqual([])

  await reabrirNoGoverno(MARCO)
  await mandar(FEVEREIRO)
  expect(await declarado(FEVEREIRO)).toEqual(RECIBO_INTEIRO)
  // March's accepted S-1200 still carries the tax that has just moved to February, so closing is
  // refused until the month is generated again.
  await expect(fecharNoGoverno(MARCO)).rejects.toMatchObject({ pendencias: [{ chave: 'S-1200.desatualizado' }] })
  await mandar(MARCO)
  expect(await declarado(MARCO)).toEqual(SO_OS_DIAS)
})

test('adiadas com fevereiro já fechado no governo, só declaram os dias no mês novo; canceladas, saem de fevereiro ao refazê-lo', async () => {
  const { pagarAsFerias, fecharAFolha, mandar, fecharNoGoverno, reabrirNoGoverno, declarado, gravar } = await viver()
  await pagarAsFerias()
  await fecharAFolha(FEVEREIRO, '2026-03-05')
  await mandar(FEVEREIRO)
  await fecharNoGoverno(FEVEREIRO)
  // Same holiday, new dates: February's receipt stands, March has nothing to declare and April
  // gets the days.
  await pagarAsFerias('2026-04-01', '2026-04-30')
  await fecharAFolha(MARCO, '2026-04-06')
  await fecharAFolha('2026-04', '2026-05-06')
  expect([await mandar(MARCO), await mandar('2026-04')]).toEqual([[], []])
  expect([await declarado(MARCO), await declarado('2026-04')]).toEqual([[], SO_OS_DIAS])

  // Clearing the payment and the values leaves February nothing to declare, but the accepted event
  // only changes once the month is reopened and sent.
  await gravar('ferias/f1', { status: 'Cancelada', pagoEm: null, valores: null })
  await reabrirNoGoverno(FEVEREIRO)
  await mandar(FEVEREIRO)
  expect(await declarado(FEVEREIRO)).toEqual([])
})
