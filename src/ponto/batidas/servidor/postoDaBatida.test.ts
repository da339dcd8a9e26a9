/*
 * Exercises the trigger that fills in a punch's post against a test server, from the write to the
 * stored result. Each test records schedules or clock punches, writes the typed ones without a
 * post, waits for the triggers and reads back what they left. The database is shared by both
 * tests, which is why they use different people.
 */
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Ponto, TipoDeBatida } from '../../tipos'

const { banco, gatilhos } = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const gravar = (caminho: string, dados: object) => banco.mesclar(`${RAIZ}/${caminho}`, dados)
// Uma terça-feira.
const as = (hora: string) => new Date(`2026-08-11T${hora}:00-03:00`).toISOString()

/**
 * Writes one at a time, in the order given, and returns the posts in that same order. Ana is the
 * default person and `dados` may replace her. Without the wait, the reading could come before the
 * trigger's write.
 */
async function postosDepoisDe(batidas: Record<string, object>): Promise<(string | null | undefined)[]> {
  for (const [id, dados] of Object.entries(batidas)) await gravar(`pontos/${id}`, { funcionarioId: 'ana', ...dados })
  await gatilhos.esperar()
  return Promise.all(Object.keys(batidas).map(async id => (await banco.ler<Ponto>(`${RAIZ}/pontos/${id}`))?.postoId))
}
const digitada = (tipo: TipoDeBatida, hora: string) => ({ tipo, data: as(hora), metodo: 'manual' })

test('a batida digitada fica no posto em que a pessoa estava a essa hora, e muda com ela', async () => {
  await gravar('postos/a', { nome: 'A' })
  await gravar('postos/b', { nome: 'B' })
  const lotar = (postoId: string, horaEntrada: string, horaSaida: string) =>
    gravar(`escalas/${postoId}`, {
      funcionarioId: 'ana',
      postoId,
      status: 'Ativo',
      tipoJornada: '5x2',
      horaEntrada,
      horaSaida,
    })
  await lotar('a', '08:00', '12:00')
  await lotar('b', '13:00', '17:00')
  const dia = {
    e1: digitada('Entrada', '08:05'),
    s1: digitada('Saída', '12:10'),
    e2: digitada('Entrada', '12:50'),
    // Saiu cedo de B: pela hora, seria de A.
    s2: digitada('Saída', '13:30'),
  }
  // By time alone the 13:30 exit is 90 minutes from A's end and 210 from B's; the entry at 12:50
  // opened the shift at B, and that prevails.
  expect(await postosDepoisDe(dia)).toEqual(['a', 'a', 'b', 'b'])
  // Only the time changes, which is enough to run the trigger again: 12:40 is nearer to 13:00 than
  // to 08:00.
  expect(await postosDepoisDe({ e1: { data: as('12:40') } })).toEqual(['b'])
  expect(await postosDepoisDe({ ninguem: { ...digitada('Entrada', '08:00'), funcionarioId: 'sem-posto' } })).toEqual([
    undefined,
  ])
})

test('a que corrige a hora de uma cobertura continua no posto coberto', async () => {
  const cobertura = { origem: 'relogio', postoId: 'c', dia: '2026-08-11', noLugarDeId: null, noLugarDeNome: null }
  const doRelogio = { funcionarioId: 'bia', tipo: 'Entrada', metodo: 'facial', nsr: 1, postoId: 'c', cobertura }
  const desconsiderada = { por: 'Rita', em: as('18:00') }
  // Bia has no schedule, so 'c' can only come from the disregarded punch: same type, 25 minutes
  // away, within the four-hour margin.
  expect(
    await postosDepoisDe({
      dita: { ...doRelogio, data: as('07:25'), desconsiderada },
      certa: { ...digitada('Entrada', '07:00'), funcionarioId: 'bia' },
    }),
  ).toEqual(['c', 'c'])
})
