/*
 * Checks the saved monthly indicators against records written to a test environment. The setup at
 * the top creates one post, two employees on the same schedule and one patrol, and the tests share
 * it. Each test looks at its own months and passes a fixed instant to `medirOperacao`, so the
 * results do not depend on the day the suite runs. Punches written by one test remain for the
 * next.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { MesMedido } from '../../propostas/tipos'
import { medirOperacao } from './medirOperacao'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const lerMes = (mes: string) => banco.ler<MesMedido>(`${RAIZ}/indicadores_operacao/${mes}`)
/**
 * Turns a local time at -03:00 into a UTC instant: '2026-12-02' at '22:01' becomes
 * 2026-12-03T01:01:00.000Z, already the next day in UTC.
 */
const as = (dia: string, hora: string) => new Date(`${dia}T${hora}:00-03:00`).toISOString()

/**
 * The defaults describe Ana's facial entry at the post. Ids keep counting across the tests so that
 * no punch lands on an earlier one.
 */
const bater = (id: string, dia: string, hora: string, tipo = 'Entrada', metodo = 'facial') =>
  banco.gravar(`${RAIZ}/pontos/${id}`, {
    funcionarioId: 'ana',
    tipo,
    data: as(dia, hora),
    postoId: 'p',
    metodo,
  })

await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', admissao: '2026-01-01', pontoDesde: '2026-01-01' })
await banco.gravar(`${RAIZ}/postos/p`, { nome: 'Sede', clienteId: 'c' })
// Da Bia, que só bate o ponto desde o dia 7, não se sabe se os turnos de antes tiveram gente.
await banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', admissao: '2026-01-01', pontoDesde: '2026-12-07' })
for (const funcionarioId of ['ana', 'bia'])
  await banco.gravar(`${RAIZ}/escalas/${funcionarioId}`, {
    funcionarioId,
    postoId: 'p',
    status: 'Ativo',
    tipoJornada: '5x2',
    horaEntrada: '08:00',
    horaSaida: '17:00',
    diaBase: '2026-01-01',
  })
await banco.gravar(`${RAIZ}/rondas/r`, {
  nome: 'Perímetro',
  tipo: 'percurso',
  status: 'Ativo',
  horarios: ['22:00', '23:00'],
  checkpoints: [],
  criadoEm: as('2026-12-01', '08:00'),
})

test('conta os dias que já acabaram, pelas regras do relógio, da medição e das rondas', async () => {
  // Uma terça no horário, uma quarta com vinte minutos de atraso, e a quinta em que não veio.
  await bater('1', '2026-12-01', '07:58')
  await bater('2', '2026-12-01', '17:01', 'Saída')
  await bater('3', '2026-12-02', '08:20')
  await bater('4', '2026-12-02', '17:00', 'Saída')
  await banco.gravar(`${RAIZ}/rondas_execucoes/e`, {
    rondaId: 'r',
    data: '2026-12-02',
    iniciadaEm: as('2026-12-02', '22:01'),
    finalizadaEm: as('2026-12-02', '22:20'),
    status: 'concluida',
    totalCheckpoints: 1,
    passagens: [{}],
  })
  // The execution is written to `rondas_execucoes`, but the measurement reads `rondas_sem_trilha`.
  // Waiting for the triggers lets the completed round get there first.
  await servidor.gatilhos.esperar()
  await medirOperacao(banco, lerOrgIdAtual(), new Date(as('2026-12-04', '04:30')))
  // Thursday's absence is missing from punctuality, hence 1 of 2, but leaves a shift uncovered,
  // hence 2 of 3. Bia's shifts in these days are left out. Two rounds a day over three days make
  // 6.
  expect(await lerMes('2026-12')).toMatchObject({
    competencia: '2026-12',
    medidoAte: '2026-12-03',
    pontualidade: { sim: 1, total: 2, pessoas: 1, soPeloRosto: true },
    cobertura: { sim: 2, total: 3, postos: 1 },
    rondas: { sim: 1, total: 6 },
  })
})

test('o dia em que se esqueceu a entrada não conta como entrada no horário, nem como turno sem ninguém', async () => {
  await bater('5', '2026-11-03', '08:00')
  await bater('6', '2026-11-03', '17:00', 'Saída')
  await bater('7', '2026-11-04', '08:20', 'Entrada', 'manual')
  await bater('8', '2026-11-05', '17:00', 'Saída')
  await servidor.gatilhos.esperar()
  // Run on the 1st, this measures November and skips December, whose document from the previous
  // test is not rewritten.
  await medirOperacao(banco, lerOrgIdAtual(), new Date(as('2026-12-01', '04:30')))
  // The manual entry on the 4th clears `soPeloRosto`. The 5th has just an exit, so it leaves the
  // coverage total, 19 minus 1, while the 3rd and 4th are the covered shifts.
  expect(await lerMes('2026-11')).toMatchObject({
    pontualidade: { sim: 1, total: 2, pessoas: 1, soPeloRosto: false },
    // Dos 19 dias úteis de novembro.
    cobertura: { sim: 2, total: 18, postos: 1 },
  })
})

test('no dia 1º só se mede o mês que acabou, e quem pede agora recebe os dois', async () => {
  await medirOperacao(banco, lerOrgIdAtual(), new Date(as('2027-02-01', '04:30')))
  // January has 31 days with two rounds each and no executions: 0 of 62.
  expect(await lerMes('2027-01')).toMatchObject({ medidoAte: '2027-01-31', rondas: { sim: 0, total: 62 } })
  expect(await lerMes('2027-02')).toBeNull()
  await noServidor<typeof import('./medirOperacaoAgora.funcao')>('medirOperacaoAgora')({})
})
