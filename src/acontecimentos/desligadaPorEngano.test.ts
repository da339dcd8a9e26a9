/*
 * Confirms a dismissal on 18 November with the 10th as last day, undoes it five minutes or a week
 * later, and checks the warnings, the absences and the days the post had nobody. Both cases share
 * one house and one company, so each has its own employee id and looks itself up by it in the
 * payroll. The punches for the whole month are written before the dismissal, and the payroll is
 * read in December.
 */
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { type Dia, diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { abrirCasa } from './paraTestes'

/* No dia 18 o DP desliga-a, com o dia 10 por último; era outra pessoa. Ela trabalhou sempre, menos no dia 12. */

const { em, gravar, ler, baterPonto, folha, banco } = await abrirCasa('2026-10-01', 'RH')
await gravar('empresas/e1', { nome: 'Um' })
await gravar('postos/p', { nome: 'Portaria', status: 'Ativo', uf: 'RJ', municipio: 'Rio de Janeiro' })
const [ficha, jornada] = [
  { empresaId: 'e1', status: 'Ativo', salarioCentavos: 3000_00, admissao: '2025-03-03', pontoDesde: '2025-03-03' },
  { postoId: 'p', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60, status: 'Ativo' },
]

test.each<[string, volta: Dia, fora: Dia[]]>([
  ['na mesma hora', '2026-11-18', []],
  ['uma semana depois', '2026-11-25', ['18', '19', '20', '21', '22', '23', '24']],
])('desfeito o engano %s, só se desconta o dia em que faltou', async (quando, volta, fora) => {
  // The clock goes back because the previous case left it in December.
  em('2026-10-01')
  const [funcionarioId, cadastrada] = [`ana-${volta}`, { criadoEm: new Date() }]
  await gravar(`funcionarios/${funcionarioId}`, { nome: quando, ...ficha })
  await gravar(`escalas/${funcionarioId}`, { funcionarioId, ...jornada, ...cadastrada })
  // The remainder by 6 is zero for Sunday (0) and Saturday (6), so only weekdays pass. The 12th is
  // a Thursday, a real absence.
  const veio = (dia: Dia) => dia !== '2026-11-12' && !fora.includes(dia.slice(8)) && diaDaSemana(dia) % 6 > 0
  await baterPonto(funcionarioId, diasDoMes('2026-11').filter(veio), 'E08:00 S12:00 E13:00 S17:00')

  em('2026-11-18', '07:00')
  const origem = await congelarAcerto(banco, funcionarioId, { vale: '0', desligamento: '2026-11-10' })
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
    ...{ acao: 'confirmarDesligamento', funcionarioId, origem },
  })
  em(volta, '07:05')
  const { avisos } = await pedirAoEsocial<
    typeof import('@/afastamentos/rescisao/servidor/desfazerConfirmacaoDoDesligamento.acao')
  >({ acao: 'desfazerConfirmacaoDoDesligamento', funcionarioId, motivo: 'era outra pessoa' })
  expect(avisos).toEqual([
    expect.stringContaining('De 11/11/2026 a 17/11/2026, os dias de trabalho sem ponto contam como falta'),
    ...(fora.length ? [expect.stringContaining('De 18/11/2026 até ontem')] : []),
  ])

  em('2026-12-01')
  const { pessoas } = await folha('2026-11', 'e1')
  // In the second case the weekdays from 18 to 24 have no punches either, yet they are not
  // absences: she had no post then, as the last assertion shows.
  expect(pessoas.find(({ func }) => func.id === funcionarioId)?.faltas).toBe(1)
  const dela = (await ler<Lotacao>('escalas')).filter(lotacao => lotacao.funcionarioId === funcionarioId)
  const semNinguem = diasDoMes('2026-11').filter(dia => !lotadosNoDia(dela, 'p', dia).length)
  expect(semNinguem.map(dia => dia.slice(8))).toEqual(fora)
})
