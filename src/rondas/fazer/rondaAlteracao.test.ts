/*
 * Vitest checks for the rules that accept an alteration, number the laps and print the night's
 * paper, plus how a patrol's trail is written as it grows. The second test hands the same laps to
 * the numbering and to the report, so the paper must show the numbers that the map gives. The last
 * one compares the write for a short trail with the write for a long one, then thins a full trail.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { expect, test } from 'vitest'
import { afinarTrilha, MAX_LEITURAS_NA_TRILHA } from '../baseamento/pontoBase'
import type { AlteracaoDaRonda, ExecucaoRonda, PosicaoDaRonda } from '../tipos'
import { comPosicao } from './gravarVolta'
import { numerarVoltas, pontoMaisProximo, validarAlteracao } from './rondaAlteracao'
import { relatorioDeAlteracoes } from './rondaAlteracaoRelatorio'

const FOTO = 'data:image/jpeg;base64,'

// The cases sit right on the limits: '  abcd  ' trims to 4 letters and is refused, 2,000 letters
// pass and 2,001 do not, and a photo padded to exactly 350,000 characters is already too big.
test.each([
  ['Nada', 'Portão aberto', [], 'Escolha o tipo da alteração.'],
  ['Outro', '  abcd  ', [], 'Escreva o que aconteceu (pelo menos 5 letras).'],
  ['Outro', 'a'.repeat(2_000), [FOTO], null],
  ['Outro', 'a'.repeat(2_001), [], 'O texto ficou muito longo — resuma em até 2.000 letras.'],
  ['Outro', 'Portão', [FOTO, FOTO, FOTO, FOTO], 'No máximo 3 fotos.'],
  ['Outro', 'Portão', ['data:image/png;base64,'], 'Foto em formato inválido — tire de novo.'],
  ['Outro', 'Portão', [FOTO.padEnd(350_000, 'a')], 'Uma das fotos ficou grande demais — tire de novo.'],
])('confere a alteração: %s, %.10s', (categoria, descricao, fotos, erro) =>
  expect(validarAlteracao({ categoria, descricao, fotos })).toBe(erro),
)

/**
 * The name carries markup so that the report check further down can see it come out escaped.
 */
const volta = (id: string, iniciadaEm: string, resto: Partial<ExecucaoRonda> = {}) =>
  ({
    id,
    iniciadaEm,
    finalizadaEm: null,
    funcionarioNome: 'Ana <b>',
    passagens: [],
    totalCheckpoints: 0,
    ...resto,
  }) as ExecucaoRonda
const marca = { empresa: 'Atalaia' }
const daNoite = { rondaNome: 'Noite', postoNome: 'Galpão', clienteNome: '', data: '2026-11-30', marca }

test('o papel da noite numera as voltas, conta as alterações de cada uma e as que ficaram soltas', () => {
  // Given out of order on purpose: 'a' started first and must be lap 1, while 'x' has an
  // unreadable start and gets no number at all.
  const voltas = [volta('c', '2026-12-01T04:05:00Z'), volta('a', '2026-12-01T01:10:00Z'), volta('x', '?')]
  expect([...numerarVoltas(voltas)]).toEqual([
    ['a', 1],
    ['c', 2],
  ])
  const achado = (id: string, execucaoId: string, resto: object = {}) =>
    ({
      id,
      execucaoId,
      em: '2026-12-01T01:20:00Z',
      categoria: 'Outro',
      descricao: '<i>muro</i>',
      fotos: [],
      lat: null,
      lng: null,
      pontoNome: null,
      pontoDistanciaM: null,
      guardaNome: 'Ana',
      ...resto,
    }) as unknown as AlteracaoDaRonda
  // The second alteration names a lap that is not in the list, so it must be counted as loose; the
  // first belongs to lap 1, and its 01:20 UTC prints as 22:20.
  const html = relatorioDeAlteracoes({
    ...daNoite,
    execucoes: voltas,
    alteracoes: [achado('1', 'a', { pontoNome: 'Doca', pontoDistanciaM: 12, lat: 1, lng: 2 }), achado('2', 'outra')],
  })
  for (const trecho of [
    '1ª volta · 22:20 — Outro',
    'perto de <b>Doca</b> (a 12 m) · GPS 1.00000, 2.00000',
    'sem GPS no momento',
    '&lt;i&gt;muro',
    'Ana &lt;b&gt;',
    'ponto base',
    '<b>1 alteração</b>',
    '1 alteração sem a volta correspondente',
  ])
    expect(html).toContain(trecho)
  const vazia = relatorioDeAlteracoes({ ...daNoite, execucoes: [], alteracoes: [] })
  expect(vazia).toContain('Nenhuma volta registrada nesta data.')
  expect(vazia).toContain('<b>Nenhuma alteração registrada.</b>')
  // A point with a NaN coordinate is dropped before measuring, so the answer is null and not a NaN
  // distance.
  expect(pontoMaisProximo([{ nome: 'a', lat: Number.NaN, lng: 0 }], { lat: 0, lng: 0 })).toBeNull()
})

test('na décima hora uma posição nova pesa o mesmo que na primeira, e a trilha cheia rareia', () => {
  const aos = (minuto: number) => new Date(Date.parse('2026-11-30T22:00:00Z') + minuto * 60_000).toISOString()
  const trilha = Array.from(
    { length: MAX_LEITURAS_NA_TRILHA },
    (_, i): PosicaoDaRonda => ({ lat: 1, lng: 1, em: aos(i) }),
  )
  // Takes the first `ate` readings, at minutes 0 to ate - 1, and adds a new position at `minuto`.
  const partes = (ate: number, minuto = ate) =>
    comPosicao(
      { trilha: trilha.slice(0, ate), ultimaPosicao: null },
      { lat: 1, lng: 1, precisaoM: 8 },
      aos(minuto),
      'a',
    )
  // With 1 or 600 readings stored, the write is the same single union of one reading, so its size
  // does not follow the length of the trail.
  for (const minuto of [1, 600])
    expect(partes(minuto).map(campos => campos.trilha)).toEqual([
      unirNaLista({ lat: 1, lng: 1, em: aos(minuto), precisaoM: 8, origem: 'tela', aparelho: 'a' }),
    ])
  // The last stored reading is at minute 9, and half a minute later the trail is left out of the
  // write.
  expect(partes(10, 9.5)).toEqual([expect.not.objectContaining({ trilha: expect.anything() })])
  const rara = afinarTrilha(trilha, [{ lat: 1, lng: 1, em: aos(MAX_LEITURAS_NA_TRILHA) }])
  expect(rara.length).toBeLessThan(MAX_LEITURAS_NA_TRILHA * 0.75)
  // As duas últimas horas ficam inteiras.
  expect(rara.slice(-120).map(({ em }) => em)).toEqual([...trilha.slice(-119).map(({ em }) => em), aos(720)])
})
