/*
 * Follows a guard whose licence expires while her shifts are already published: she stops coming,
 * someone covers her, she renews, and the payroll is checked. The tests share one house and must
 * run in order, since each builds on the shifts, punches and alarms left by the one before. The
 * absence alarm is run by hand at 18:00 on chosen days, and what it marks on the shifts is
 * compared with what the payroll later asks about.
 */
import { expect, test } from 'vitest'
import { conferirDeclaracao, oQueFicaNoCadastro, temImpedimento } from '@/cadastro/regularidade/declaracaoDaPf'
import { registrarConferencia } from '@/cadastro/regularidade/gravarConferencias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { avisoDeQuemAindaCobreORenovado } from '@/escalas/agenda/cobrir/quemAindaCobre'
import { idDoTurno, presencaDoTurno } from '@/escalas/agenda/turno'
import type { Turno } from '@/escalas/tipos'
import { gravarAjusteDoDia } from '@/ponto/corrigir/gravarAjusteDoDia'
import { abrirCasa } from './paraTestes'

/* A carteira de uma vigilante vence com a semana publicada; cobrem-na, e renova-a tarde, com um papel de dias antes. */

const { em, gravar, ler, rotina, baterPonto, aConferir, servidor } = await abrirCasa('2026-11-02', 'RH')
const VENCE = '2026-11-10'
const COBERTA_DESDE = '2026-11-16'
/**
 * Weekdays only, without 2 and 20 November, which is why the 20th is missing from every list
 * below.
 */
const UTEIS = diasDoMes('2026-11').filter(
  dia => ![0, 6].includes(diaDaSemana(dia)) && !['2026-11-02', '2026-11-20'].includes(dia),
)
const ANA = {
  cargo: 'Vigilante',
  empresaId: 'e1',
  salarioCentavos: 2000_00,
  usaVR: false,
  cnvValidade: VENCE,
  reciclagemValidade: '2027-11-10',
}

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
await gravar('postos/p1', { nome: 'Portaria', clienteId: 'c', regimeEscala: 'escala' })
await gravar('dispositivos/p1', { postoId: 'p1', ativo: true })
await gravar('funcionarios/ana', {
  nome: 'Ana',
  status: 'Ativo',
  admissao: '2025-07-01',
  pontoDesde: '2025-07-01',
  ...ANA,
})
await gravar('funcionarios/joao', { nome: 'João', status: 'Ativo', vinculo: 'Freelancer', cargo: 'Vigilante' })
const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
await gravar('escalas/ana', { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo', ...jornada })

/**
 * The person is part of the shift's id, so João's shift on a day sits beside Ana's instead of
 * replacing it.
 */
const publicar = async (funcionarioId: string, dias: readonly Dia[], resto: Partial<Turno> = {}) => {
  const turno = { postoId: 'p1', funcionarioId, horario: '08:00–17:00', estado: 'publicado', ...resto }
  for (const data of dias)
    await gravar(`turnos/${idDoTurno('p1', data, funcionarioId)}`, {
      ...turno,
      data,
      publicadoEm: new Date().toISOString(),
    })
}
/**
 * 18:00 is an hour after the shift ends. The clock is moved before each run, so every day is
 * judged on its own evening.
 */
const ateAsSeis = async (dias: readonly Dia[]) => {
  for (const dia of dias) {
    em(dia, '18:00')
    await rotina('alarmeDeFalta')
  }
}
const entre = (de: Dia, ate: Dia) => UTEIS.filter(dia => de <= dia && dia <= ate)
/**
 * Lists each shift that has a presence mark, as person and date. The later tests compare this
 * whole list, so any new mark would show.
 */
const naoApareceu = async () =>
  (await ler<Turno>('turnos')).flatMap(turno => (presencaDoTurno(turno) ? `${turno.funcionarioId} ${turno.data}` : []))

await publicar('ana', UTEIS)

test('coberta por outro, já ninguém a esperava: só não apareceu nos dias em que o posto ficou sem ninguém', async () => {
  // She works up to and including the day the licence expires. The alarm runs from the 9th to the
  // 12th, so only the 11th and 12th can be marked.
  await baterPonto('ana', entre('2026-11-03', VENCE))
  await ateAsSeis(entre('2026-11-09', '2026-11-12'))
  em('2026-11-13', '20:00')
  const cobre = { funcionarioId: 'ana', nome: 'Ana', motivo: 'outro', grupoId: 'g' } as const
  // João is published until the 27th but punches only until the 23rd. The days left over are what
  // the renewal has to warn about.
  await publicar('joao', entre(COBERTA_DESDE, '2026-11-27'), { funcionarioNome: 'João', origem: 'avulso', cobre })
  await baterPonto('joao', entre(COBERTA_DESDE, '2026-11-23'))
  await ateAsSeis(entre(COBERTA_DESDE, '2026-11-19'))
  expect(await naoApareceu()).toEqual(['ana 2026-11-11', 'ana 2026-11-12'])
})

test('renovada, diz-se quem continua no lugar dela, e os dias que passaram não a acusam', async () => {
  em('2026-11-23', '07:00')
  const ana = (await ler<Funcionario>('funcionarios')).find(({ id }) => id === 'ana')!
  const papel = { ok: true, tipo: 'VIGILANTE', situacao: 'ATIVO', cpf: '', nome: 'Ana', uf: 'RJ' } as const
  const declaracao = { ...papel, habilitacoes: [], cnvValidadeISO: '2031-11-18', emitidaEmISO: '2026-11-18' }

  // No mesmo papel, a reciclagem já tinha passado: nada se grava, e a carteira nova tem de se escrever na ficha.
  const vencida = conferirDeclaracao({ ...declaracao, reciclagemValidadeISO: '2026-11-18' }, ana, hoje())
  // The declaration carries two dates, and one of them blocks the whole check. The new licence
  // date is therefore not saved either, and each item gets its own sentence saying what to correct
  // by hand.
  expect(vencida.map(um => oQueFicaNoCadastro(um, ana, temImpedimento(vencida)))).toEqual([
    ' Corrija-o na ficha da pessoa: esta conferência não se grava.',
    ' O cadastro ainda diz 10/11/2027: corrija-o na ficha da pessoa.',
  ])
  // With the training expired she cannot return yet, so nobody is told to take João off.
  expect(await avisoDeQuemAindaCobreORenovado(ana, { ...ana, reciclagemValidade: '2026-11-18' })).toBe('')

  // This time the training date equals the one on record, so nothing blocks and the check is
  // recorded.
  const emDia = conferirDeclaracao({ ...declaracao, reciclagemValidadeISO: ANA.reciclagemValidade }, ana, hoje())
  const quem = { hoje: hoje(), nome: 'Marta' }
  // João's cover began on the 16th, but the notice counts from today, the 23rd, to his last
  // published day.
  expect(await registrarConferencia({ ...ana, colecao: 'funcionarios' }, emDia, quem, '')).toBe(
    'Ana: João continua na escala no lugar desta pessoa de 23/11/2026 a 27/11/2026. Tire da Agenda da Escala quem já não for preciso.',
  )
  await servidor.gatilhos.esperar()
  await ateAsSeis(['2026-11-23'])
  // Ana has no punch on the 23rd either, but João was in her place, so the list stays as it was.
  expect(await naoApareceu()).toEqual(['ana 2026-11-11', 'ana 2026-11-12'])
})

test('a folha não desconta sem perguntar os dias em que já havia outra pessoa no lugar dela', async () => {
  await baterPonto('ana', entre('2026-11-24', '2026-11-30'))
  em('2026-12-02')
  const cobertas = async () => (await aConferir('2026-11', 'e1'))['falta-coberta']
  // Only the covered days are asked about here. The 11th, 12th and 13th had nobody in her place
  // and are not in this question.
  expect(await cobertas()).toEqual(['Ana: 16/11, 17/11, 18/11, 19/11, 23/11'])
  const dias = entre('2026-11-11', '2026-11-23')
  // The allowance covers the uncovered days as well, from the 11th to the 23rd, eight working days
  // in all.
  for (const dia of dias) await gravarAjusteDoDia('ana', dia, 'abono', 'sem carteira', { uid: 'u', nome: 'Marta' })
  await servidor.gatilhos.esperar()
  expect(await cobertas()).toBeUndefined()
})

test('coberta o mês inteiro, pergunta-se por ela uma vez só', async () => {
  // The remainder by 6 is 0 for both Sunday and Saturday, so this keeps weekdays, less 25
  // December.
  const dezembro = diasDoMes('2026-12').filter(dia => diaDaSemana(dia) % 6 > 0 && dia !== '2026-12-25')
  em('2026-11-30', '20:00')
  const cobre = { funcionarioId: 'ana', nome: 'Ana', motivo: 'outro', grupoId: 'g' } as const
  await publicar('joao', dezembro, { funcionarioNome: 'João', origem: 'avulso', cobre })
  em('2027-01-04')
  const perguntas = await aConferir('2026-12', 'e1')
  // Looks at every kind of question and keeps those with a case about Ana. Exactly one kind may
  // remain, so the same absence is not raised twice under different names.
  expect(Object.keys(perguntas).filter(chave => perguntas[chave]!.some(caso => caso.startsWith('Ana')))).toEqual([
    'falta-coberta',
  ])
})
