/*
 * Checks, against a test server with a fixed clock, which days each ronda and checklist is marked
 * as having no service. The seed goes through the normal writes, so the triggers do the marking,
 * and each reading waits for them first. The second test changes the seeded records step by step,
 * and its later expectations build on the earlier changes.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeAll, expect, test, vi } from 'vitest'
import type { NumLugar } from '@/escalas/valendo/lugarSemServico'

// Only Date is faked, so real timers still run. From 20 December, 60 days ahead is 18 February,
// and whole months carry the judged days to 28 February 2027.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-20T12:00:00-03:00') })
const { banco, gatilhos, rotinas } = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
const SEMANA = [1, 2, 3, 4, 5]

const guardar = async (registros: Record<string, object>) => {
  for (const [caminho, dados] of Object.entries(registros)) await banco.gravar(`${RAIZ}/${caminho}`, dados)
}
/** Os dias de dezembro em diante; de antes, só o último. */
const semServico = async (caminho: string) => {
  // The marks are written by triggers after the save, so reading earlier could return the old
  // ones.
  await gatilhos.esperar()
  const { semServico: trechos = [] } = (await banco.ler<NumLugar>(`${RAIZ}/${caminho}`))!
  return trechos
    .filter(({ ate }) => ate >= '2026-11-01')
    .map(({ de, ate }) => (de < '2026-11-01' ? `–${ate}` : `${de}–${ate}`))
}

beforeAll(() =>
  guardar({
    'contratos/velho': { clienteId: 'c1', vigenciaInicio: '2020-01-01' },
    'contratos/novo': { clienteId: 'c2', vigenciaInicio: '2026-11-09' },
    'postos/escritorio': { nome: 'Escritório', clienteId: 'c1', contratoId: 'velho', fechaNoFeriado: true },
    'postos/condominio': { nome: 'Condomínio', clienteId: 'c1', contratoId: 'velho' },
    'postos/estreia': { nome: 'Estreia', clienteId: 'c2', contratoId: 'novo' },
    'rondas/semana': { clienteId: 'c1', postoId: 'escritorio', checkpoints: [], diasSemana: SEMANA },
    'rondas/sempre': { clienteId: 'c1', postoId: 'escritorio', checkpoints: [] },
    'rondas/aberta': { clienteId: 'c1', postoId: 'condominio', checkpoints: [], diasSemana: SEMANA },
    'rondas/estreia': { clienteId: 'c2', postoId: 'estreia', checkpoints: [] },
    'rondas/solta': { clienteId: 'c2', postoId: null, checkpoints: [] },
    'checklists/abertura': { clienteId: 'c1', postoId: 'escritorio', itens: [] },
  }),
)

test('a ronda e o checklist sabem em que dias o lugar deles não funciona', async () => {
  // 15 November 2026 is a Sunday and still appears for a Monday to Friday ronda: the marks
  // describe the place, not the days on which the ronda runs.
  const feriados = ['2026-11-02', '2026-11-15', '2026-11-20', '2026-12-25', '2027-01-01']
  expect(await semServico('rondas/semana')).toEqual(feriados.map(dia => `${dia}–${dia}`))
  expect(await semServico('checklists/abertura')).toEqual(await semServico('rondas/semana'))
  // A que também se faz ao domingo vigia um lugar fechado.
  expect(await semServico('rondas/sempre')).toEqual([])
  expect(await semServico('rondas/aberta')).toEqual([])
  // The contract starts on 9 November, so the last day without service is the 8th.
  expect(await semServico('rondas/estreia')).toEqual(['–2026-11-08'])
  // With no posto, the start comes from the client's earliest contract.
  expect(await semServico('rondas/solta')).toEqual(['–2026-11-08'])
})

test('o que muda no posto, no contrato, nos feriados ou na própria ronda muda esses dias', async () => {
  const mudar = (caminho: string, dados: object) => banco.atualizar(`${RAIZ}/${caminho}`, dados)
  await mudar('contratos/novo', { vigenciaInicio: '2026-11-16' })
  expect(await semServico('rondas/estreia')).toEqual(['–2026-11-15'])
  await banco.gravar(`${RAIZ}/config/dp`, { feriadosExtras: ['2026-12-24'] })
  // The extra holiday on the 24th touches the 25th, so both merge into one period.
  expect(await semServico('checklists/abertura')).toContain('2026-12-24–2026-12-25')
  await mudar('rondas/aberta', { postoId: 'escritorio' })
  expect(await semServico('rondas/aberta')).toContain('2026-12-24–2026-12-25')
  // O contrato que acaba fecha o posto de janeiro em diante; a noite traz os meses que se aproximam.
  await mudar('postos/condominio', { fechaEm: '2027-01-01' })
  await mudar('rondas/sempre', { postoId: 'condominio' })
  // Closing applies even to a ronda that runs on Sundays; only holidays are waived for it.
  expect(await semServico('rondas/sempre')).toEqual(['2027-01-01–2027-02-28'])
  vi.setSystemTime(new Date('2027-01-05T00:05:00-03:00'))
  await rotinas.rodar('semServico', 'alfa')
  // No record changed here, only the date: 5 January plus 60 days is 6 March, so the judged days
  // now reach 31 March.
  expect(await semServico('rondas/sempre')).toEqual(['2027-01-01–2027-03-31'])
})
