/*
 * Checks the estimates that let a layout choose its sizes before anything is drawn: lines, scales,
 * number sizes, content box, heading and initials. No browser is needed, because the results come
 * from text lengths and slide measures alone.
 */
import { expect, test } from 'vitest'
import { layoutsPorId } from '../layouts/catalogo'
import { cabecalhoDoSlide } from './cabecalho'
import { montarContextoDoSlide } from './contexto'
import {
  caixaDoConteudo,
  escolherEscala,
  linhasEstimadas,
  primeiroDegrauQueCabe,
  tamanhoComumDosNumeros,
  tamanhoDoNumero,
  tetoDaEscala,
} from './medidas'
import { capaDeTeste, contextoDeTeste } from './paraTestes'
import { iniciaisDoTitulo } from './pecasDosDados'
import type { ContextoDoSlide } from './tipos'

/**
 * Passes a one-slide deck through the real context builder, so margins and insets are already
 * worked out as in a finished slide.
 */
const noSlide = (espacos: object, outros: object = {}): ContextoDoSlide => {
  const contexto = contextoDeTeste([capaDeTeste('a', { espacos })], outros)
  return montarContextoDoSlide(contexto, contexto.deck.slides[0]!, 1, 1, layoutsPorId.get('capa'))
}
const texto = (v: string) => ({ t: 'texto', v })

// With 97 usable points, "abcde fghij" needs 50 + 3 + 50 = 103 and wraps. The 25 letters after
// "oi" take 250 points: they start a new line and are cut twice, which makes four.
test.each([
  ['', 0],
  ['** **', 0],
  ['uma linha', 1],
  ['um\n\ndois', 3],
  // 10 pontos por letra, 97 úteis: 9 letras por linha.
  ['abcdefghi', 1],
  ['abcde fghij', 2],
  [`oi ${'x'.repeat(25)}`, 4],
])('%j ocupa %d linhas', (frase, linhas) => expect(linhasEstimadas(frase, 100, 10, 1)).toBe(linhas))

test('a escala é a maior em que tudo cabe, até o teto; na folha em pé, o teto é mais alto', () => {
  expect(escolherEscala(k => k <= 0.8)).toBe(0.79)
  expect(escolherEscala(() => true)).toBe(1)
  expect(escolherEscala(() => true, 1.2)).toBe(1.2)
  expect(escolherEscala(() => true, tetoDaEscala({ retrato: true }, 1.2))).toBe(1.3)
  expect(escolherEscala(() => false)).toBe(0.36)
})

// "98,5%" has five characters once the bold marks are gone: 300 / (5 × 0.66) gives 91. Blank texts
// don't count, and with nothing left the rounded maximum stands.
test('números lado a lado têm o tamanho do mais comprido', () => {
  expect(tamanhoComumDosNumeros(['24h', '', '**98,5%**'], 300, 200, 40)).toBe(tamanhoDoNumero('98,5%', 300, 200, 40))
  expect(tamanhoComumDosNumeros([' '], 300, 200.4, 40)).toBe(200)
})

// The steps are 400, 300 and 200 high, so step 2 is the first within 250.
test('quando nenhum degrau cabe, vale o mais apertado', () => {
  expect(primeiroDegrauQueCabe(4, degrau => 400 - degrau * 100, 250)).toBe(2)
  expect(primeiroDegrauQueCabe(4, () => 900, 250)).toBe(3)
})

// Insets are thousandths of the slide: 100 + 150 take 400 of 1600 points in width, and 100 takes
// 90 of 900 in height.
test('a caixa do conteúdo é o slide sem as margens e sem os recuos', () => {
  expect(caixaDoConteudo(noSlide({}))).toEqual({ largura: 1380, altura: 694 })
  expect(caixaDoConteudo(noSlide({}, { deck: { formato: 'a4Retrato' } }))).toEqual({ largura: 955, altura: 1370 })
  const moldura = { livres: [], recuo: { e: 100, d: 150, b: 100 } }
  const recuado = noSlide({}, { deck: { moldura } })
  expect(caixaDoConteudo(recuado)).toEqual({ largura: 980, altura: 604 })
  expect(recuado.aperto).toBeCloseTo(1 / (0.75 * 0.9))
})

test('o título comprido do cabeçalho encolhe dois degraus, e não mais', () => {
  const curto = cabecalhoDoSlide(noSlide({ titulo: texto('Curto') }))
  expect(curto).toEqual({ html: '<h2 class="tk-tit">Curto</h2>', altura: 60 * 1.1 + 30 + 34 })
  expect(cabecalhoDoSlide(noSlide({ titulo: texto('palavra '.repeat(12)) })).html).toContain('tkb-tm')
  expect(cabecalhoDoSlide(noSlide({ titulo: texto('palavra '.repeat(40)) })).html).toContain('tkb-tp')
})

// On paper a blank label adds nothing to the 130 of a short title; in the editor it adds 40.
test('no estúdio, o rótulo em branco guarda o lugar dele', () => {
  const espacos = { titulo: texto('Curto'), rotulo: texto(' ') }
  const papel = cabecalhoDoSlide(noSlide(espacos))
  const estudio = cabecalhoDoSlide(noSlide({ ...espacos, intro: texto('Frase') }, { modo: 'editor' }))
  const comFrase = cabecalhoDoSlide(noSlide({ ...espacos, intro: texto('Frase') }))
  expect(papel.altura).toBe(130)
  expect(estudio.altura - comFrase.altura).toBe(40)
})

test.each([
  ['Ana da', 'AD'],
  ['élcio', 'É'],
  ['**João** 2 Silva', 'JS'],
  ['24 7', ''],
  [' ', ''],
])('as iniciais de %j são %j', (nome, iniciais) => expect(iniciaisDoTitulo(nome)).toBe(iniciais))
