/*
 * Posts staffed by two alternating 12x36 porters lose one of them from 18 November, someone else
 * covers his days, and on 1 December that person takes the place for good. The tests then check
 * which daily payments stay payable, which shifts remain, and what the monthly billing counts. The
 * setup runs once at module level, and the tests share one store and one clock that moves on to 10
 * December. They need the written order: the billing test reads the records after the first test
 * has already hired the freelancer. Transfers and hirings wait for the triggers, so the assertions
 * see settled data.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { idDoTurno } from '@/escalas/agenda/turno'
import { gravarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { Extra, Jornada, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { gravarRemanejo } from '@/escalas/trocar/gravarRemanejo'
import { validarRemanejo } from '@/escalas/trocar/remanejo'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { apurarMedicao } from '@/faturamento/medir/apurarMedicao'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import type { Ponto } from '@/ponto/tipos'
import { abrirCasa } from './paraTestes'

/*
 * O cliente já não quer um vigilante, de amanhã em diante. Quem o cobre vem de longe, por um mês; a meio, fica com o lugar. Dali em
 * diante o posto é o emprego dela: a diária já marcada não se paga outra vez, e ninguém a espera nos dias que eram do posto de antes.
 */

const casa = await abrirCasa('2026-10-01')
const { gravar, ler, em, rotina, servidor } = casa
const [SAI, FICA, ATE] = ['2026-11-18', '2026-12-01', '2026-12-17']
const DIARIA = 160_00
const REMANEJADAS = ['remanejada', 'de-duas-vezes']
/**
 * João's 12x36 starts on 1 November, so he works the odd days. November has 30 days, so the rhythm
 * goes on unbroken with 1, 3 and 5 December; after December's 31 days it would fall on even ones.
 */
const impar = (dia: Dia) => Number(dia.slice(8)) % 2 === 1
/**
 * Both ends count, hence the + 1. From 18 November to 17 December there are 30 days, and the
 * default filter keeps 15 of them: 6 in November and 9 in December.
 */
const entre = (de: Dia, ate: Dia, conta = impar) =>
  Array.from({ length: diasEntre(de, ate)! + 1 }, (_, i) => somarDias(de, i)).filter(conta)

const EMPREGADA = {
  ...{ cargo: 'Porteiro', status: 'Ativo', vinculo: 'CLT - Prazo Indeterminado' },
  ...{ admissao: '2026-10-01', salarioCentavos: 2200_00 },
}
const plantao = (diaBase: Dia): Jornada => ({
  ...{ tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00', diaBase },
})
/**
 * The allocation takes the same id as the person, which is what lets lotacaoDe and transferir find
 * it by the person's id.
 */
const lotar = (id: string, postoId: string, diaBase: Dia) =>
  gravar(`escalas/${id}`, { funcionarioId: id, postoId, postoNome: postoId, status: 'Ativo', ...plantao(diaBase) })
const lotacaoDe = async (id: string) => (await ler<Lotacao>('escalas')).find(lotacao => lotacao.id === id)!
/**
 * The allocation is read again on each call, because a second transfer has to start from what the
 * first one left. Without a jornada only the post is sent, and no new base day.
 */
async function transferir(id: string, postoId: string, aPartirDe: Dia, jornada: Jornada = {}) {
  const atual = await lotacaoDe(id)
  await gravarLotacao(id, { postoId, postoNome: postoId, ...jornada }, { troca: { atual, aPartirDe } })
  await servidor.gatilhos.esperar()
}
/**
 * The post id doubles as the worker's id unless como names another funcionarioId. The published
 * state and the reason are spread after como, so a caller can change who and when, but not those.
 */
const cobrir = async (id: string, dias: readonly Dia[], como: Partial<Turno>) => {
  for (const data of dias)
    await gravar(`turnos/${idDoTurno(id, data, como.funcionarioId ?? id)}`, {
      ...{
        postoId: id,
        data,
        funcionarioId: id,
        funcao: 'Porteiro',
        horario: '07:00–19:00',
        origem: 'avulso',
        ...como,
      },
      ...{ estado: 'publicado', publicadoEm: '2026-11-17T18:00:00Z', cobre: { motivo: 'vaga', grupoId: 'g' } },
    })
}

await gravar('extras_tabela/Porteiro', { funcao: 'Porteiro', valorCentavos: DIARIA })
const previstos = [
  { funcao: 'Porteiro', quantidade: 2, escala: '12x36', horaInicio: '07:00', horaFim: '19:00', horario: '' },
]
await gravar('postos/longe', { nome: 'Longe', clienteId: 'outro', regimeEscala: 'escala' })
for (const id of ['freelancer', 'tardia', 'empregada', ...REMANEJADAS]) {
  await gravar(`postos/${id}`, { nome: id, clienteId: 'c', regimeEscala: 'escala', previstos })
  await gravar(`dispositivos/${id}`, { postoId: id, ativo: true })
  // Base days one apart make the two porters alternate: joao has the odd days of November and par
  // the even ones.
  for (const [quem, diaBase] of Object.entries({ joao: '2026-11-01', par: '2026-11-02' })) {
    await gravar(`funcionarios/${quem}-${id}`, { nome: quem, ...EMPREGADA })
    await lotar(`${quem}-${id}`, id, diaBase)
  }
  const ehFreelancer = ['freelancer', 'tardia'].includes(id)
  await gravar(`funcionarios/${id}`, { nome: id, ...(ehFreelancer ? { vinculo: 'Freelancer' } : EMPREGADA) })
  // Base day 2 November puts her on even days at the distant post, so the odd days she covers are
  // her days off there.
  if (!ehFreelancer) await lotar(id, 'longe', '2026-11-02')
}

em('2026-11-17', '15:00')
const dias = entre(SAI, ATE)
for (const id of ['freelancer', 'tardia']) await cobrir(id, dias, { vinculo: 'freelancer' })
await cobrir('empregada', dias, { vinculo: 'clt', avisoClt: true })
// A colega que lá trabalha nos outros dias também veio num dos de folga.
await cobrir('empregada', ['2026-12-19'], { funcionarioId: 'par-empregada', vinculo: 'clt', avisoClt: true })
// E ficou uma noite: as horas do seu turno, só o posto as diz.
await gravar('escalas/par-empregada', { horaEntrada: '', horaSaida: '' })
// The 20th is an even day, when par-empregada already works by her own rota, so this shift must
// carry its own night hours instead of the default 07:00–19:00.
await cobrir('empregada', ['2026-12-20'], {
  ...{ funcionarioId: 'par-empregada', vinculo: 'clt', avisoClt: true, horario: '19:00–07:00' },
})
// These two cover by reassignment, not by loose shifts: the allocation at the distant post is lent
// to the post from SAI to ATE, and the validated result goes along with the request to be written.
for (const id of REMANEJADAS) {
  const pedido = {
    ...{ escala: await lotacaoDe(id), paraPostoId: id, paraPostoNome: 'P', destinoAtivo: true },
    ...{ deISO: SAI, ateISO: ATE, horario: '07:00–19:00', funcao: 'Porteiro', motivo: 'pedido-do-cliente' },
    ...{ motivoTexto: '', hojeISO: hoje(), ehFreelancer: false, foraDoQuadro: false, outros: [], turnosDaPessoa: [] },
    ...{
      ausentes: new Set<Dia>(),
      expedientes: expedientesDosPostos({ postos: await ler<Posto>('postos'), config: null }),
    },
  }
  await gravarRemanejo(pedido, validarRemanejo(pedido), 'Longe')
}
em(SAI, '06:00')
// At 06:00 the 07:00 shift has not begun, so the 18th is the first day without João. In 'tardia'
// he is not moved.
for (const id of ['freelancer', 'empregada', ...REMANEJADAS]) await transferir(`joao-${id}`, 'longe', SAI)

/**
 * The contract goes in first, with admission on 1 December, and then a new allocation (null id)
 * whose base day is that same date, so her own rota falls on the odd days she was covering.
 */
async function contratar(id: string) {
  const contrato: Partial<Funcionario> = { vinculo: 'CLT - Prazo Indeterminado', admissao: FICA }
  await gravar(`funcionarios/${id}`, { ...contrato, valeDesde: FICA })
  await gravarLotacao(null, { funcionarioId: id, postoId: id, status: 'Ativo', ...plantao(FICA) })
  await servidor.gatilhos.esperar()
}

const diariasPagas = async (id: string) =>
  (await ler<Extra>('extras'))
    .filter(({ funcionarioId, status }) => funcionarioId === id && status === 'a_pagar')
    .map(({ data }) => data)
    .sort()

test('a que fica recebe as diárias até à véspera, e daí em diante só o salário', async () => {
  expect(await diariasPagas('freelancer')).toEqual(dias)
  em(FICA, '06:00')
  await contratar('freelancer')
  await transferir('empregada', 'empregada', FICA, plantao(FICA))
  // Of the 15 dates only 19, 21, 23, 25, 27 and 29 November stay payable. From 1 December the same
  // odd days belong to each one's own rota.
  for (const id of ['freelancer', 'empregada']) expect(await diariasPagas(id)).toEqual(entre(SAI, '2026-11-30'))

  // The colleague did not change post, so what she is owed for the day off and for the night must
  // survive the other's transfer.
  expect(await diariasPagas('par-empregada')).toEqual(['2026-12-19', '2026-12-20'])

  // Desfeita a transferência, volta a cobrir nas folgas.
  await transferir('empregada', 'longe', FICA, plantao('2026-11-02'))
  expect(await diariasPagas('empregada')).toEqual(dias)
})

test('a remanejada que fica com os dias do lugar já não se espera nos que trazia do posto de antes', async () => {
  await transferir('remanejada', 'remanejada', FICA, plantao(FICA))
  // This first move keeps the old rota, and only the second brings the new base day. The result
  // must be the same as when both change at once.
  await transferir('de-duas-vezes', 'de-duas-vezes', FICA)
  await transferir('de-duas-vezes', 'de-duas-vezes', FICA, plantao(FICA))
  // 2 December is an even day, a working day in the rota she brought from the distant post, and by
  // 21:00 a 07:00 start is long past.
  em('2026-12-02', '21:00')
  await rotina('alarmeDeFalta')
  for (const id of REMANEJADAS) {
    const dela = (await ler<Turno>('turnos')).filter(({ funcionarioId }) => funcionarioId === id)
    expect(dela.filter(({ data }) => data >= FICA)).toEqual([])
    // Without this check the empty list above could pass merely because no shifts had been created
    // for her.
    expect(dela.filter(({ data }) => data < FICA).length).toBeGreaterThan(0)
  }
})

test('o cliente teve gente todos os dias: a medição não diz que faltou', async () => {
  // Someone clocks in on each day of November: joao on 9 odd days up to the 17th, the freelancer
  // on the 6 odd days after it, and par on the 15 even days.
  const pontos = (['freelancer', 'joao-freelancer', 'par-freelancer'] as const).flatMap(id => {
    const meus = { freelancer: entre(SAI, '2026-11-30'), 'joao-freelancer': entre('2026-11-01', '2026-11-17') }
    const doMes = id in meus ? meus[id as keyof typeof meus] : entre('2026-11-01', '2026-11-30', dia => !impar(dia))
    return doMes.flatMap(dia =>
      batidasDoTexto('E07:00 S19:00', dia).map(
        (batida): Ponto => ({ ...batida, id: id + dia + batida.id, funcionarioId: id, postoId: 'freelancer' }),
      ),
    )
  })
  const avulsos = (await ler<Turno>('turnos')).filter(({ postoId }) => postoId === 'freelancer')
  // It uses registros, declared further down; that works because medir is first called after that
  // declaration has run.
  const medir = (pontos: readonly Ponto[]) =>
    apurarMedicao({ competencia: '2026-11', postos: [{ postoId: 'freelancer' }] }, { ...registros, avulsos, pontos })
  const fichas = await ler<Funcionario>('funcionarios')
  const registros = {
    ...{ postos: await ler<Posto>('postos'), lotacoes: await ler<Lotacao>('escalas') },
    ...{ feriados: null, fichaDe: (id: string) => fichas.find(ficha => ficha.id === id) },
  }
  // The 24 are joao's 9 days plus par's 15. The freelancer's 6 stay outside both counts and raise
  // no warning while complete.
  expect(medir(pontos)).toMatchObject({ postos: [{ turnosPrevistos: 24, turnosCobertos: 24 }], avisos: [] })
  // The prefix takes out both the entry and the exit of 19 November, and leaves joao-freelancer
  // alone. With 5 of the 6 cover days left, the warning has to name 5.
  const semUmDia = pontos.filter(({ id }) => !id.startsWith('freelancer2026-11-19'))
  expect(medir(semUmDia).avisos).toEqual([
    expect.stringContaining('e conte também em Turnos cobertos 5 turnos de quem cobriu a vaga'),
  ])
})

test('contratada no dia 1º, e só escalada no dia 10, recebe o mesmo', async () => {
  em('2026-12-10', '10:00')
  // The clock says 10 December but the admission says the 1st, so the payments for 1, 3, 5, 7 and
  // 9 December must go as well, although those days are already past.
  await contratar('tardia')
  expect(await diariasPagas('tardia')).toEqual(entre(SAI, '2026-11-30'))
})
