/*
 * Pins down the decisions made around a face distance: who is recognised, what is learned, when a
 * registration or duplicate is stopped, and which message a failed load shows. Most cases are
 * table rows of one-number faces compared with a reading of zero, so the numbers in a row are the
 * distances themselves. Many rows sit on or just beside a threshold, so changing a constant in the
 * rules should be expected to break some of them. The last two tests cover the shared engine load
 * and the version of the installed face package.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { VERSAO_DO_MOTOR } from './arquivosDosMotores'
import { duplicidadeFacial, rostosMaisParecidos } from './duplicidadeFacial'
import { aplicarAprendizado, decidirAprendizado, forcaDasAmostras, guardarLeitura, lerAmostras } from './faceAmostras'
import { leiturasNecessarias, vereditoDoConvite } from './faceLimiar'
import { falhaDaCarga } from './falhaDaCarga'
import { matchEsperado, matchFace } from './matchFace'
import { cargaUnica } from './motor'
import { vereditoDoCadastroFacial } from './vereditoDoCadastro'

/** Rostos de um número só: lidos contra o zero, cada um é a própria distância. */
const rosto = (funcionarioId: string, cadastrado: number, ...amostras: number[]) => ({
  funcionarioId,
  descriptor: [cadastrado],
  amostras: amostras.map(amostra => [amostra]),
})

// Ana at 0.3 and Bia at 0.38 are only 0.08 apart, under the 0.1 margin, so nobody is named,
// whichever comes first. In the last row Ana's own second record at 0.31 must not count as a
// rival; the runner-up is Bia at 0.45.
test.each([
  ['ninguém com rosto', [{ funcionarioId: 'ana' }], undefined],
  ['uma só, no limite', [rosto('ana', 0.5)], 'ana'],
  ['uma só, longe', [rosto('ana', 0.51)], undefined],
  ['outra pessoa quase tão perto, depois', [rosto('ana', 0.3), rosto('bia', 0.38)], undefined],
  ['outra pessoa quase tão perto, antes', [rosto('bia', 0.38), rosto('ana', 0.35), rosto('ana', 0.3)], undefined],
  ['dois registros da mesma pessoa', [rosto('ana', 0.31), rosto('ana', 0.3), rosto('bia', 0.45)], 'ana'],
])('de quem é o rosto: %s', (_, base, quem) => expect(matchFace([0], base)?.candidate.funcionarioId).toBe(quem))

// The registered face at 0.6 is past the 0.5 limit, so the match rests on the sample at 0.35. The
// reading is a typed array here, and the distances still come back with the registered face first.
test('uma amostra aprendida reconhece quem o cadastro já não reconhecia', () =>
  expect(matchFace(new Float32Array(1), [rosto('bia', 0.7), rosto('ana', 0.6, 0.35)])).toMatchObject({
    distance: 0.35,
    confidence: 0.65,
    segundaDistancia: 0.7,
    distanciasAmostras: [0.6, 0.35],
  }))

// The gap is the outsider's distance minus Bruno's. At 0.26 - 0.42 = -0.16 the match is dropped;
// at -0.04 it survives, being within 0.05. At 0.09 the outsider still becomes the runner-up, which
// blocks learning; at 0.11 Bia stays runner-up at 0.6, and a gap of 0.3 allows it.
test.each([
  ['de outro posto, mais parecido', 0.42, 0.26, undefined, undefined],
  ['de outro posto, pouco mais parecido', 0.3, 0.26, 0.26, false],
  ['de outro posto, quase tão parecido', 0.3, 0.39, 0.39, false],
  ['de outro posto, já diferente', 0.3, 0.41, 0.6, true],
])('alguém %s: quem se espera aqui passa, e aprende, conforme', (_, daqui, deFora, segunda, aprende) => {
  const esperados = [rosto('bruno', daqui), rosto('bia', 0.6)]
  const achado = matchEsperado([0], esperados, [...esperados, rosto('caio', deFora)])
  // A row without a runner-up expects no match at all, so both values are undefined.
  expect([achado?.candidate.funcionarioId, achado?.segundaDistancia]).toEqual([segunda && 'bruno', segunda])
  const leitura = achado && guardarLeitura({ achado, leitura: [0], capturaBoa: true })
  expect(leitura ? decidirAprendizado(leitura).aprender : undefined).toBe(aprende)
})

test('fora da zona segura pede-se uma leitura a mais', () =>
  expect([0.42, 0.4201].map(leiturasNecessarias)).toEqual([2, 3]))

// At 0.41 no margin is wide enough for 'forte', and a margin of 0.05 is just enough for 'fraca'.
// NaN is refused because the rule negates its comparison.
test.each([
  [0.4, 0.1, 'forte'],
  [0.41, 0.3, 'fraca'],
  [0.3, 0.05, 'fraca'],
  [0.3, 0.04, 'recusa'],
  [0.51, 1, 'recusa'],
  [Number.NaN, 1, 'recusa'],
])('convite a %d com margem %d: %s', (d, margem, veredito) => expect(vereditoDoConvite(d, margem)).toBe(veredito))

// The 9 stands for the new reading, so its place in the result shows whether it was appended,
// swapped in or left out.
test.each([
  ['acrescenta', [0.3, 0.35], {}, [0.3, 0.35, 9]],
  ['troca a mais parecida', [0.3, 0.35, 0.2, 0.4, 0.33], {}, [0.3, 0.35, 9, 0.4, 0.33]],
  ['nunca troca o rosto cadastrado', [0.2, 0.3, 0.28, 0.4, 0.33], {}, [0.2, 9, 0.28, 0.4, 0.33]],
  ['não repete o que já sabe', [0.12, 0.3], {}, [0.12, 0.3]],
  ['não aprende de leitura difícil', [0.43], {}, [0.43]],
  ['nem com outra pessoa perto', [0.3], { distanciaOutraPessoa: 0.49 }, [0.3]],
  ['nem de imagem ruim', [0.3], { capturaBoa: false }, [0.3]],
  ['nem do que não é número', [0.3], { distanciaPessoa: Number.NaN }, [0.3]],
])('o aprendizado %s', (_, distancias, leitura, ficam) => {
  // A reading that meets the conditions unless its distances say otherwise; the row's overrides
  // are spread last, so each refusal has a single cause.
  const boa = { distanciaPessoa: Math.min(...distancias), distanciaOutraPessoa: Infinity, capturaBoa: true }
  const decisao = decidirAprendizado({ ...boa, distanciasParaAmostras: distancias, ...leitura })
  expect(
    aplicarAprendizado(
      distancias.map(d => [d]),
      [9],
      decisao,
    ).flat(),
  ).toEqual(ficam)
})

test('as amostras se leem nas duas formas, e a força delas diz quando recapturar', () => {
  expect(lerAmostras([{ d: [1] }, [2], { d: [] }, null])).toEqual([[1], [2]])
  expect(forcaDasAmostras(1, 0.45)).toEqual({ forca: 'frágil', recado: expect.stringContaining('mediana 0.450') })
  // With no median given, a single reference counts as 'ok'.
  expect([1, 2, 3].map(n => forcaDasAmostras(n).forca)).toEqual(['ok', 'ok', 'reforçada'])
})

// A null first value means there is no current face to compare with. At 0.56 and 0.5 the new face
// is also far from the current one, yet the clash with someone else is the verdict reported.
test.each([
  [null, 0.42, 'confunde-com-outro'],
  [null, 0.43, 'ok'],
  [0.56, 0.5, 'confunde-com-outro'],
  [0.3, 0.28, 'ok'],
  [0.3, 0.24, 'confunde-com-outro'],
  [0.45, null, 'ok'],
  [0.46, 0.7, 'pessoa-diferente'],
])('rosto novo a %s do atual e a %s de outra pessoa: %s', (distanciaDoAtual, distOutro, veredito) =>
  expect(vereditoDoCadastroFacial({ distanciaDoAtual, distOutro })).toMatchObject({
    veredito,
    exigeConfirmacao: veredito !== 'ok',
  }),
)

// The value after the base is the second engine's distance, null when there is none. Only part of
// the reason is matched, but the decision must be exact. In the last row a match at 0.35 drops to
// 'suspeita' because that engine puts the faces 0.85 apart.
test.each([
  [[], null, 'liberado', 'ninguém parecido na base'],
  [[rosto('ana', 0.51)], null, 'liberado', 'mais parecido a 0.510 — fora da faixa'],
  [[rosto('ana', 0.45)], null, 'suspeita', 'distância 0.450 acima de 0.4'],
  [[rosto('ana', 0.35, 0.355)], null, 'barrar', 'distância 0.350 (≤ 0.4), pessoa com referência única, margem ∞'],
  [[rosto('ana', 0.62), rosto('ana', 0.35)], null, 'suspeita', 'só UMA referência das 2 ficou perto (2ª a 0.620)'],
  [[rosto('bia', 0.38), rosto('ana', 0.35, 0.62)], null, 'barrar', 'do mesmo rosto (0.350 e 0.380)'],
  [[rosto('ana', 0.3, 0.5), rosto('bia', 0.4)], 0.8, 'barrar', '(0.500), e um SEGUNDO cadastro a 0.400, margem 0.100'],
  [[rosto('ana', 0.35)], 0.85, 'suspeita', 'o motor v2 discorda (0.850)'],
])('rosto repetido %#', (base, v2, decisao, motivo) =>
  expect(duplicidadeFacial(rostosMaisParecidos([0], base), v2)).toEqual({
    decisao,
    motivo: expect.stringContaining(motivo),
  }),
)

// The second message also contains "failed" and the last contains "load", so these rows guard the
// order of the patterns and the exception for timeouts.
test.each([
  ['Unexpected token \'<\', "<!doctype "... is not valid JSON', 'bloqueio de proxy/antivírus'],
  ['Initialization of backend wasm failed', 'WebGL indisponível'],
  ['Failed to fetch', 'Não consegui baixar a IA'],
  ['O download demorou', 'O download demorou'],
])('a falha "%s" chega à pessoa', (mensagem, frase) =>
  expect(falhaDaCarga(new Error(mensagem))).toHaveProperty('message', expect.stringContaining(frase)),
)

// The counter tells how often the loader really ran. Had the two simultaneous calls each started a
// load, the retry would give 3; had success not been kept, the final pair would be 2 and 3.
test('todos esperam a mesma carga, e a que falha pode ser tentada de novo', async () => {
  let vezes = 0
  const carregar = cargaUnica(async () => (++vezes === 1 ? Promise.reject(new Error('caiu')) : vezes))
  await expect(Promise.all([carregar(), carregar()])).rejects.toThrow('caiu')
  expect([await carregar(), await carregar()]).toEqual([2, 2])
})

// The path is relative to the working directory, so the test has to run from the project root.
// Upgrading the package fails it until VERSAO_DO_MOTOR is changed to match.
test('o endereço do motor muda com o pacote, ou os tablets ficariam com o antigo', () =>
  expect(JSON.parse(readFileSync('node_modules/@vladmandic/face-api/package.json', 'utf8')).version).toBe(
    VERSAO_DO_MOTOR,
  ))
