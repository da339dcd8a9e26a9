/*
 * Checks how routines are judged late, how alerts and routines add up in the summary, and how
 * client names are shortened. One test also compares the watched list with the source tree on
 * disk. Times are fixed constants, so the results don't depend on the clock.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { type AlertaDaPlataforma, ondeFalha, resumirAlertas } from './alertas'
import { julgarRotina, ROTINAS_VIGIADAS } from './rotinasVigiadas'

/**
 * With a two-hour limit and AGORA at 15:00, the last acceptable run is 13:00 sharp; one second
 * earlier is late.
 */
const ROTINA = { id: 'a', rotulo: 'A', limiteHoras: 2 }
const AGORA = Date.parse('2026-12-27T15:00:00Z')
const HORA = 3_600_000

test.each([
  ['no limite', { ultimaRodadaEm: '2026-12-27T13:00:00Z' }, 'emDia'],
  ['um segundo depois dele', { ultimaRodadaEm: '2026-12-27T12:59:59Z' }, 'atrasado'],
  ['nova neste servidor', { desde: AGORA - HORA }, 'emDia'],
  ['conhecida há dias, e nunca rodou', { desde: AGORA - 72 * HORA }, 'nuncaRodou'],
  ['com uma hora que não é texto', { ultimaRodadaEm: AGORA }, 'nuncaRodou'],
  ['sem registro', {}, 'nuncaRodou'],
])('a rotina %s', (_, andamento, situacao) => {
  expect(julgarRotina(ROTINA, andamento, AGORA).situacao).toBe(situacao)
})

test('toda rotina vigiada existe', () => {
  // The path is relative, so the tests must run from the project root.
  const arquivos = readdirSync('src', { recursive: true, encoding: 'utf8' })
  // Files that aren't routines put undefined in the set, which matches no id.
  const nomes = new Set(arquivos.map(arquivo => /([^/\\]+)\.rotina\.ts$/.exec(arquivo)?.[1]))
  expect(ROTINAS_VIGIADAS.filter(({ id }) => !nomes.has(id))).toEqual([])
})

test('um alerta resolvido não conta; uma rotina atrasada é crítica, e a que nunca rodou só está pendente', () => {
  const alerta = (id: string, mudancas: Partial<AlertaDaPlataforma>) =>
    ({ id, especie: 'gatilho', nome: id, gravidade: 'critico', ambientes: [], ...mudancas }) as AlertaDaPlataforma
  const resumo = resumirAlertas(
    [alerta('a', {}), alerta('b', { gravidade: 'atencao' }), alerta('c', { resolvidoEm: '2026-12-27T10:00:00Z' })],
    (['emDia', 'atrasado', 'nuncaRodou'] as const).map(situacao => ({ ...ROTINA, situacao, horasSemRodar: null })),
  )
  // Critical are alert a and the late routine. Pending are a, b, the late routine and the one that
  // never ran; c is resolved and counts nowhere.
  expect(resumo).toMatchObject({ criticos: 2, pendentes: 4, abertos: [{ id: 'a' }, { id: 'b' }] })
})

test('de muitos clientes, lê-se o nome de três', () => {
  const nome = (id: string) => id.toUpperCase()
  expect(ondeFalha([''], nome)).toBe('')
  expect(ondeFalha(['a', 'b', 'c', 'd'], nome)).toBe('A, B, C e mais 1 cliente')
})
