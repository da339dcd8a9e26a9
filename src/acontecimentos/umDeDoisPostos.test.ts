/*
 * Follows one payroll through a change of posts: Ana's day post ends, she works overtime at the
 * night post, November is closed, and a new day post is created in December. Recalculating the
 * closed month must then propose nothing.
 */
import { expect, test } from 'vitest'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { criarLotacao, encerrarLotacao } from '@/escalas/lotar/gravarLotacao'
import type { Lotacao } from '@/escalas/tipos'
import { abrirCasa, anaNaPortaria } from './paraTestes'

/* Ana trabalha de dia na portaria e à noite na loja. Deixa a portaria a 19 de novembro, e só a 7 de dezembro tem outro posto de dia. */

test('o posto que só começa depois de paga a folha não faz devolver as horas extras dela', async () => {
  const casa = await abrirCasa('2026-10-01')
  const { em, gravar, ler } = casa
  const { empresaId } = await anaNaPortaria(casa, '2026-01-05')
  await gravar('funcionarios/ana', { esocial: { jornada: { qtdHrsSem: null } } })
  const lotacoes = () => ler<Lotacao>('escalas')
  // Taken before the night posting exists, so the first item can only be the gatehouse one.
  const [naPortaria] = await lotacoes()
  const deAna = { funcionarioId: 'ana', status: 'Ativo', tipoJornada: '5x2', intervaloMin: 60 } as const
  await criarLotacao({ ...deAna, postoId: 'loja', horaEntrada: '18:00', horaSaida: '23:00' }, await lotacoes())

  em('2026-11-20')
  await encerrarLotacao(naPortaria!, await lotacoes(), true, '2026-11-19')
  // Six nights, the 23rd to the 27th and the 30th, each punched 50 minutes past the 23:00 end.
  const noites = diasDoMes('2026-11').filter(dia => dia > '2026-11-20' && diaDaSemana(dia) % 6)
  await casa.baterPonto('ana', noites, 'E18:00 S23:50')
  em('2026-12-02')
  const novembro = await casa.fecharFolha('2026-11', empresaId, '2026-12-04')

  em('2026-12-07')
  await criarLotacao({ ...deAna, postoId: 'doca', horaEntrada: '08:00', horaSaida: '17:00' }, await lotacoes())
  // Ana must be the one entry, with no proposals.
  expect(await casa.diferencas('2026-11', novembro)).toMatchObject([{ funcionarioId: 'ana', propostas: [] }])
})
