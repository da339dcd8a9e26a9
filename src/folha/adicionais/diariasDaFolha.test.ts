/*
 * Checks, against a test server with its triggers running, that a day paid as a daily rate is not
 * also paid as overtime in the monthly payroll. Each step writes a record, waits for the triggers,
 * then recomputes the payroll month, the average for the 13th salary and the attendance minutes.
 * The tests share one database and build on what earlier ones left behind, such as Ana's punches,
 * so they must run in order and each clears just what would disturb it.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { apuradorDoDecimo } from '@/afastamentos/decimo/apuracao'
import { lerBatidasDoAno, lerRegistrosDoDecimo } from '@/afastamentos/decimo/servidor/lerDecimo'
import { fonteDaBase } from '@/data/base/fonte'
import { somarDias } from '@/data/calendario/dias'
import type { Extra, Turno } from '@/escalas/tipos'
import { frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { calcularMes } from '../calculo/calcularMes'
import { lerMesDaFolha } from '../calculo/servidor/mesDaFolha'

const { banco, gatilhos } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const HOJE = '2026-12-29'
const DOMINGO = '2026-11-08'
// `Date` alone is faked: timers stay real, so asynchronous work in the server can still finish.
// Noon at -03:00 keeps the local date and the UTC date the same.
vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${HOJE}T12:00:00-03:00`) })

/**
 * An object is merged into the stored record, so a step can name just the fields it changes; null
 * deletes the record. Waiting for the triggers matters because the records they derive are what
 * the next reading depends on.
 */
async function gravar(caminho: string, dados: object | null) {
  await (dados ? banco.mesclar(`${RAIZ}/${caminho}`, dados) : banco.apagar(`${RAIZ}/${caminho}`))
  await gatilhos.esperar()
}

/** As horas extras de novembro, a média que delas leva o 13º, e os minutos que não vão para o banco de horas. */
async function pagoNaFolha() {
  const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, {
    competencia: '2026-11',
    empresaId: null,
    hoje: HOJE,
  })
  // The first person is taken without a search, which holds while Ana is the one employee these
  // tests have recorded. The tests that add other people come later and do not use this helper.
  const [ana] = (await calcularMes(contexto)).pessoas
  const registros = await lerRegistrosDoDecimo(banco, AMBIENTE_DE_TESTE, 2026, ['ana'])
  const batidas = await lerBatidasDoAno(banco, AMBIENTE_DE_TESTE, 2026, 'ana')
  const { entrada } = apuradorDoDecimo(registros, 2026, HOJE, fonteDaBase())(registros.funcionarios[0]!, batidas)
  const { ponto, escalas, calendarios, diarias } = contexto
  // Attendance is computed from the same context the payroll used, so the daily-rate minutes and
  // the overtime describe the same data.
  const { freq } = frequenciaDaPessoa({ ...ponto, escalas, calendarios, diarias, mes: '2026-11' }, ana!.func)
  // The order here is the order of the expected triples: overtime in cents, monthly average in
  // cents, daily-rate minutes.
  return [ana!.r.horaExtra, entrada.mediaVariaveisCentavos, freq.horasDeDiariaMin]
}

type Passo = [como: string, caminho: string, dados: object | null, pago: number[]]
/**
 * Steps are cumulative: each runs on the state the previous one left, so inserting or reordering
 * one changes what the following ones test.
 */
async function conferirPassos(passos: Passo[]) {
  for (const [como, caminho, dados, pago] of passos) {
    await gravar(caminho, dados)
    // The label sits on both sides of the comparison so that a failure shows which step broke.
    expect([como, ...(await pagoNaFolha())]).toEqual([como, ...pago])
  }
}

// Das doze horas, quatro passam da jornada: a R$ 10,00, em dobro.
const NA_FOLHA = [80_00, 7_27, 0]
/**
 * All twelve hours, 12 × 60 = 720 minutes, go to the daily rate and nothing is left for the
 * payroll.
 */
const SO_DIARIA = [0, 0, 720]

test('o dia que um empregado faz na sua segunda lotação, de freelancer, paga-se só como diária', async () => {
  const ana = { nome: 'Ana', status: 'Ativo', vinculo: 'CLT - Prazo Indeterminado', admissao: '2024-01-10' }
  const dela = { funcionarioId: 'ana', postoId: 'outro' }
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '16:00', intervaloMin: 0, diasFolga: [0, 6] }
  // Kept as a full record because later steps put the shift back after deleting it, when a partial
  // merge would have nothing to complete.
  const turno = { ...dela, data: DOMINGO, horario: '08:00–20:00', estado: 'confirmado' }
  await gravar('funcionarios/ana', { ...ana, salarioCentavos: 2200_00 })
  // `postoId` is repeated after the spreads so that it overrides the one in `dela`: this is her
  // main post, while the shift, the punches and the freelance schedule belong to the other.
  await gravar('escalas/ana', { ...dela, ...jornada, postoId: 'seu', postoNome: 'Sede', status: 'Ativo' })
  const noAnexo = { postoNome: 'Anexo', horaEntrada: '08:00', horaSaida: '20:00' }
  await gravar('escalas/diaria', { ...dela, ...noAnexo, tipoJornada: 'Freelancer', status: 'Ativo' })
  // The id becomes the record's path and is left out of its data. The punches stay at 08:00 to
  // 20:00 through every step, whatever happens to the shift.
  for (const { id, ...batida } of batidasDoTexto('E08:00 S20:00', DOMINGO))
    await gravar(`pontos/${id}`, { ...batida, ...dela })

  // The end date falls after the Sunday worked, so the schedule was still in force that day and
  // the daily rate must stand.
  const acabou = { status: 'Inativo', alteracaoDaEscala: { em: '', encerradaEm: '2026-11-16' } }
  // Before sending, the state of the shift decides: confirmed means daily rate, published or
  // refused means payroll. Once the payment is marked as sent, refusing or deleting the shift
  // changes nothing until the sending is cancelled. In the shortened case 600 minutes go to the
  // daily rate and the two remaining punched hours are overtime: 2 × 1000 cents, doubled, is 4000.
  await conferirPassos([
    ['publicado', 'turnos/t', { ...turno, estado: 'publicado' }, NA_FOLHA],
    ['confirmado', 'turnos/t', { estado: 'confirmado' }, SO_DIARIA],
    ['recusado', 'turnos/t', { estado: 'recusado' }, NA_FOLHA],
    [
      'aceito outra vez, e mais curto',
      'turnos/t',
      { estado: 'confirmado', horario: '08:00–18:00' },
      [40_00, 3_64, 600],
    ],
    ['tirado da escala', 'turnos/t', null, NA_FOLHA],
    ['posto de novo', 'turnos/t', turno, SO_DIARIA],
    ['de uma lotação que acabou depois', 'escalas/diaria', acabou, SO_DIARIA],
    ['e mudado', 'turnos/t', { funcao: 'Copa' }, SO_DIARIA],
    ['enviado para pagamento', 'extras/t', { status: 'enviado' }, SO_DIARIA],
    ['e recusado depois', 'turnos/t', { estado: 'recusado' }, SO_DIARIA],
    ['e por fim tirado da escala', 'turnos/t', null, SO_DIARIA],
    ['desfeito o envio', 'extras/t', { status: 'cancelado' }, NA_FOLHA],
    ['outra vez na escala', 'turnos/t', turno, SO_DIARIA],
    ['e enviado de novo', 'extras/t', { status: 'enviado' }, SO_DIARIA],
    ['com o mês fechado', 'meses_fechados/2026-11', { competencia: '2026-11' }, SO_DIARIA],
    ['e mudado depois', 'turnos/t', { funcao: 'Portaria' }, SO_DIARIA],
    ['com o mês reaberto', 'meses_fechados/2026-11', { reabertaEm: 'ontem' }, SO_DIARIA],
  ])
})

test('a cobertura que já foi para pagamento paga as horas, façam ao turno o que fizerem', async () => {
  // Removes the previous test's shift, payment and freelance schedule, which would claim the same
  // Sunday. Ana's file, her main schedule and the punches are kept on purpose.
  for (const registro of ['turnos/t', 'extras/t', 'escalas/diaria']) await gravar(registro, null)
  const deAna = { funcionarioId: 'ana', postoId: 'x', data: DOMINGO, horario: '08:00–20:00' }
  const cobertura = { ...deAna, origem: 'avulso', avisoClt: true, estado: 'publicado' }
  const recusada = { ...cobertura, estado: 'recusado' }
  // Before sending, `avisoClt` moves the day between daily rate and payroll. After sending, the
  // flag, a refusal and a deletion no longer do, yet a correction of the hours still counts: ten
  // hours leave two for overtime.
  await conferirPassos([
    ['por enviar', 'turnos/c', cobertura, SO_DIARIA],
    ['passada à folha antes do envio', 'turnos/c', { avisoClt: false }, NA_FOLHA],
    ['outra vez por diária', 'turnos/c', { avisoClt: true }, SO_DIARIA],
    ['enviada', 'extras/c', { status: 'enviado' }, SO_DIARIA],
    ['e corrigidas as horas depois', 'turnos/c', { horario: '08:00–18:00' }, [40_00, 3_64, 600]],
    ['e outra vez', 'turnos/c', { horario: '08:00–20:00' }, SO_DIARIA],
    ['passada à folha depois', 'turnos/c', { avisoClt: false }, SO_DIARIA],
    ['recusada', 'turnos/c', { avisoClt: true, estado: 'recusado' }, SO_DIARIA],
    ['tirada da escala', 'turnos/c', null, SO_DIARIA],
    ['posta de novo', 'turnos/c', cobertura, SO_DIARIA],
    ['tirada outra vez', 'turnos/c', null, SO_DIARIA],
    ['posta de novo, já recusada', 'turnos/c', recusada, SO_DIARIA],
  ])
  // Quem paga o dia só a diária o diz.
  expect(await banco.ler<Turno>(`${RAIZ}/turnos/c`)).toEqual({ id: 'c', ...recusada })
  // The shift is already stored as refused, so once the sending is cancelled nothing holds the day
  // as a daily rate and the hours return to the payroll.
  await conferirPassos([['sem o envio', 'extras/c', { status: 'cancelado' }, NA_FOLHA]])
})

const JORNADA = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '16:00', intervaloMin: 0, diasFolga: [0, 6] }
/**
 * Carries the same keys as `JORNADA`, with nulls for the hours, so either can serve as the current
 * or the previous schedule in the cases below.
 */
const POR_DIARIA = {
  tipoJornada: 'Freelancer',
  horaEntrada: null,
  horaSaida: null,
  intervaloMin: null,
  diasFolga: null,
}
// In every case Ana was a freelancer on Sunday the 8th: twice because the change to employee takes
// effect on the 20th, once because she stopped being one on the 5th. The columns after the label
// are the shift's hours, the contract before, the contract after and the effective date.
test.each([
  ['passou a empregado depois', '08:00–20:00', 'Freelancer', 'CLT - Prazo Indeterminado', '2026-11-20'],
  ['passou a empregado depois de uma sem horário', '', 'Freelancer', 'CLT - Prazo Indeterminado', '2026-11-20'],
  ['já tinha deixado de ser empregado', '08:00–20:00', 'CLT - Prazo Indeterminado', 'Freelancer', '2026-11-05'],
])('a diária de quem, no mesmo mês, %s não se paga também na folha', async (_, horario, antes, vinculo, valeDesde) => {
  const [jornadaAntes, jornada] = antes === 'Freelancer' ? [POR_DIARIA, JORNADA] : [JORNADA, POR_DIARIA]
  const deAna = { funcionarioId: 'ana', postoId: 'seu' }
  for (const registro of ['turnos/c', 'extras/c', 'turnos/t', 'extras/t', 'escalas/ana', 'funcionarios/ana'])
    await gravar(registro, null)
  const ana = { nome: 'Ana', status: 'Ativo', admissao: '2024-01-10', salarioCentavos: 2200_00 }
  await gravar('funcionarios/ana', { ...ana, vinculo: antes })
  // The old schedule ends the day before the new one starts, for example 2026-11-19 for a change
  // on 2026-11-20, leaving neither gap nor overlap.
  const jornadasAnteriores = [{ ...jornadaAntes, ate: somarDias(valeDesde, -1) }]
  await gravar('escalas/ana', { ...deAna, ...jornada, jornadasAnteriores, status: 'Ativo' })
  // Já confirmado quando a ficha muda.
  await gravar('turnos/t', { ...deAna, data: DOMINGO, horario, estado: 'confirmado' })
  await gravar('funcionarios/ana', { vinculo, valeDesde })
  // The payment record must carry the contract in force on the day worked, not the one just
  // written to the file.
  expect(await banco.ler(`${RAIZ}/extras/t`)).toMatchObject({ status: 'sem_valor', vinculo: 'freelancer' })
  expect((await pagoNaFolha())[0]).toBe(0)
})

// November is closed, so a day in it stays with the payroll if Eva was then employed. With a
// departure on the 5th, the payroll did not cover the 10th, and that day becomes a daily rate
// along with the December one.
test.each([
  ['nenhum, se era empregado', '', ['2026-12-10']],
  ['os de depois da saída', '2026-11-05', ['2026-11-10', '2026-12-10']],
])('de quem passa a freelancer, do mês que a folha já pagou passam a diária: %s', async (_, desligamentoEm, dias) => {
  const status = desligamentoEm ? 'Desligado' : 'Ativo'
  const eva = { nome: 'Eva', vinculo: 'CLT - Prazo Indeterminado', admissao: '2024-01-10', status, desligamentoEm }
  await gravar('funcionarios/eva', eva)
  for (const data of ['2026-11-10', '2026-12-10']) {
    // The payment record from the previous case is deleted before the shift is written again;
    // otherwise it would be counted in this case's result.
    await gravar(`extras/${data}`, null)
    await gravar(`turnos/${data}`, { funcionarioId: 'eva', postoId: 'x', data, estado: 'confirmado' })
  }
  // The null is needed because the first test merged a reopening mark into this same record, and
  // merging without the field would leave it there.
  await gravar('meses_fechados/2026-11', { competencia: '2026-11', reabertaEm: null })
  await gravar('funcionarios/eva', { vinculo: 'Freelancer', status: 'Ativo', desligamentoEm: '', valeDesde: 'sempre' })
  const extras = await banco.buscar<Extra>(`${RAIZ}/extras`, { filtros: [['funcionarioId', '==', 'eva']] })
  // Sorted because the query asks for no order.
  expect(extras.map(({ data }) => data).sort()).toEqual(dias)
})

// One accepted day falls before the hiring date of the 28th and one after. The contract is changed
// first and the schedule afterwards, so for a moment the new employee still has a freelance
// schedule; the final statuses must come out right all the same.
test('o freelancer contratado a quem só depois se muda a escala recebe pela folha os dias que já tinha aceitado', async () => {
  const deGil = { funcionarioId: 'gil', postoId: 'x' }
  await gravar('funcionarios/gil', { nome: 'Gil', vinculo: 'Freelancer', status: 'Ativo' })
  await gravar('escalas/gil', { ...deGil, ...POR_DIARIA, status: 'Ativo' })
  const dias = ['2026-12-17', '2026-12-30']
  for (const data of dias) await gravar(`turnos/gil${data}`, { ...deGil, data, estado: 'confirmado' })
  const admissao = '2026-12-28'
  await gravar('funcionarios/gil', { vinculo: 'CLT - Prazo Indeterminado', admissao, valeDesde: admissao })
  await gravar('escalas/gil', { ...JORNADA, jornadasAnteriores: [{ ...POR_DIARIA, ate: '2026-12-27' }] })
  const extras = await Promise.all(dias.map(data => banco.ler<Extra>(`${RAIZ}/extras/gil${data}`)))
  // The 17th keeps its payment record, with no value set, while the 30th is cancelled because by
  // then Gil is an employee.
  expect(extras.map(extra => extra?.status)).toEqual(['sem_valor', 'cancelado'])
})
