/*
 * Checks how limparNome cleans and cuts names, and which layers and phrases comoFoiAssinado builds
 * for each situation, set of answers and count of digital signatures.
 */
import { expect, test } from 'vitest'
import type { RespostaDoSignatario, SituacaoDoEnvelope } from '../tipos'
import { comoFoiAssinado, limparNome } from './comoFoiAssinado'

// A hundred letters keep 79 plus the ellipsis. Three emoji fit in 3 because code points are
// counted. In the last row the cut leaves "abc " and the space goes too, so the result is shorter
// than the limit.
test.each([
  ['Ana\nLima\u200b  Souza', 80, 'Ana Lima Souza'],
  ['x'.repeat(100), 80, `${'x'.repeat(79)}…`],
  ['😀'.repeat(3), 3, '😀😀😀'],
  ['abc def', 5, 'abc…'],
])('o nome %j cabe em %i letras', (nome, limite, limpo) => expect(limparNome(nome, limite)).toBe(limpo))

// A missing situation counts as concluido, and an empty list does not count as everybody having
// signed.
test.each<[SituacaoDoEnvelope | undefined, RespostaDoSignatario[], string]>([
  [undefined, ['assinou', 'assinou'], 'As pessoas assinaram'],
  ['concluido', ['assinou', 'ciente'], 'As pessoas responderam'],
  ['concluido', [], 'As pessoas responderam'],
  ['selando', ['assinou'], 'As pessoas respondem'],
  ['recusado', ['recusou'], 'Quem respondeu'],
])('num documento "%s" em que responderam %j, começa por "%s"', (situacao, respostas, titulo) => {
  expect(comoFoiAssinado(null, situacao, respostas).camadas[0]!.titulo).toBe(titulo)
})

test.each([
  [2.7, '2 pessoas da lista usaram'],
  [1, '1 pessoa da lista usou'],
  ['abc', null],
  [-1, null],
])('com %j assinaturas digitais, diz: %s', (assinaturas, frase) => {
  // The blank titular forces the fallback name, checked in the second layer from the end.
  const { camadas } = comoFoiAssinado({ titular: '' }, 'concluido', ['assinou'], { assinaturas })
  expect(camadas).toHaveLength(frase ? 4 : 3)
  if (frase) expect(camadas[1]!.texto).toContain(frase)
  expect(camadas.at(-1)!.texto).toContain(`${frase ? 'Na cópia de leitura, em' : 'Em'} validar`)
  expect(camadas.at(-2)!.texto).toContain('ICP-Brasil de a plataforma.')
})
