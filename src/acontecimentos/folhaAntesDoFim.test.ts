/*
 * Closes November's payroll on the 26th, when a colleague is already booked to cover two later
 * days, and checks that December's payroll lists those days for someone to decide on. The single
 * test moves the clock through the story: cover booked, payroll closed, following month examined.
 * The order matters, since the cover has to be on record before the closing.
 */
import { expect, test } from 'vitest'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { idDoTurno } from '@/escalas/agenda/turno'
import { abrirCasa } from './paraTestes'

/* A folha fecha-se antes do fim do mês, para se pagar a tempo: os últimos dias contam na seguinte, com tudo o que deles se sabia. */

const { em, gravar, baterPonto, fecharFolha, aConferir } = await abrirCasa('2026-10-30', 'Admin')
const FERIADOS = ['2026-11-02', '2026-11-20', '2026-12-25']
/**
 * A remainder of 0 drops both 0 and 6, the weekend, and keeps 1 to 5.
 */
const UTEIS = [...diasDoMes('2026-11'), ...diasDoMes('2026-12')].filter(
  dia => diaDaSemana(dia) % 6 > 0 && !FERIADOS.includes(dia),
)
/**
 * A Friday and the Monday after it, both later than the closing day; Ana has no punches on either.
 */
const COBERTA = ['2026-11-27', '2026-11-30']

test('o dia em que já havia outra pessoa no lugar dela não se desconta no mês seguinte sem perguntar', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('postos/p1', { nome: 'Portaria', clienteId: 'c', regimeEscala: 'escala' })
  const desde = { admissao: '2025-07-01', pontoDesde: '2025-07-01' }
  await gravar('funcionarios/ana', {
    nome: 'Ana',
    status: 'Ativo',
    empresaId: 'e1',
    salarioCentavos: 2000_00,
    ...desde,
  })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar('escalas/ana', { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo', ...jornada })
  await baterPonto(
    'ana',
    UTEIS.filter(dia => !COBERTA.includes(dia)),
  )
  em('2026-11-25')
  const cobre = { funcionarioId: 'ana', nome: 'Ana', motivo: 'outro', grupoId: 'g' }
  // The outer funcionarioId is who works the shift; cobre names who is being replaced.
  for (const data of COBERTA)
    await gravar(`turnos/${idDoTurno('p1', data, 'joao')}`, {
      ...{ postoId: 'p1', data, funcionarioId: 'joao', horario: '08:00–17:00', origem: 'avulso', cobre },
      ...{ estado: 'publicado', publicadoEm: new Date().toISOString() },
    })
  em('2026-11-26')
  await fecharFolha('2026-11', 'e1', '2026-11-30', [], 'pagar antes do feriado')
  em('2027-01-04')
  expect(await aConferir('2026-12', 'e1')).toMatchObject({ 'falta-coberta': ['Ana: 27/11, 30/11'] })
})
