// @vitest-environment happy-dom
import { afterEach, describe, expect, test, vi } from 'vitest'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { ajustarCorDoNavegador, aplicarCorDoSistema, aplicarCorLembrada, lembrarCorDoSistema } from './aplicar'
import { comPadroes, errosDaIdentidade, identidadePadrao, paraGuardar } from './identidade'
import { tamanhoDaLogo } from './logo'
import { mesAnoAtual } from './mesAnoAtual'
import { corPadraoDoSistema } from './paleta'

const VERDE = '#15803d'
/**
 * Reads only the inline style, so it gives an empty string under the default palette, which
 * removes the properties instead of writing them.
 */
const corDoBotao = () => document.documentElement.style.getPropertyValue('--marca-600')

describe('o que se guarda', () => {
  // Both invalid colours share one sentence whose labels follow the order of CORES, hence Cor dos
  // papéis before Fundo do menu.
  test.each([
    ['nome em branco', { nomeExibicao: '  ' }, /^Escreva o nome de exibição/],
    [
      'cores pela metade',
      { corMenu: '#12', corPrimaria: 'azul' },
      /^Confira Cor dos papéis, Fundo do menu: use o formato #1a2b3c\.$/,
    ],
  ])('%s não passa', (_, mudanca, frase) =>
    expect(primeiroErro(errosDaIdentidade({ ...identidadePadrao, ...mudanca }))).toMatch(frase),
  )

  // paletaDaMarca lowercases before comparing, so the default in capitals still becomes null; an
  // incomplete colour also yields the default palette and ends up null.
  test.each([
    ['a padrão', corPadraoDoSistema.toUpperCase(), null],
    ['incompleta', '#12345', null],
    ['própria', '#15803D', VERDE],
  ])('cor do sistema %s', (_, corDoSistema, guardada) =>
    expect(paraGuardar({ ...identidadePadrao, corDoSistema }).corDoSistema).toBe(guardada),
  )

  test('um campo vazio volta ao padrão', () =>
    expect(comPadroes({ nomeExibicao: 'Atalaia', corMenu: '', slogan: null })).toEqual({
      ...identidadePadrao,
      nomeExibicao: 'Atalaia',
    }))

  // A stored name equal to the system's own counts as not typed, so the company's name wins. The
  // exact comparison also proves that nomeDaEmpresa stays out of the result.
  test.each([
    ['digitado', 'Atalaia', 'Atalaia'],
    ['do sistema, guardado com a logo', identidadePadrao.nomeExibicao, 'Atalaia Serviços Ltda'],
    ['em branco', '', 'Atalaia Serviços Ltda'],
  ])('nome %s', (_, nomeExibicao, vale) =>
    expect(comPadroes({ nomeExibicao, nomeDaEmpresa: 'Atalaia Serviços Ltda' })).toEqual({
      ...identidadePadrao,
      nomeExibicao: vale,
    }),
  )
})

describe('a cor aplicada', () => {
  afterEach(() => {
    // The properties sit on the document element, which the tests share; without this, one test's
    // colour would reach the next.
    aplicarCorDoSistema(null)
    localStorage.clear()
    vi.restoreAllMocks()
  })

  test('é lembrada pelo aparelho, e a padrão não deixa rastro', () => {
    lembrarCorDoSistema(VERDE)
    aplicarCorLembrada()
    expect(corDoBotao()).toBe(VERDE)
    lembrarCorDoSistema(null)
    aplicarCorLembrada()
    expect(document.documentElement.getAttribute('style') ?? '').not.toContain('--marca')
  })

  test('chega à barra do navegador e volta a ser a da página', () => {
    // The module keeps the first content it finds in this tag, so the tag must exist before the
    // first call that changes the colour.
    document.head.innerHTML = '<meta name="theme-color" content="#123456">'
    const barra = document.querySelector('meta')!
    ajustarCorDoNavegador(VERDE)
    expect(barra.content).toBe(VERDE)
    ajustarCorDoNavegador('')
    expect(barra.content).toBe('#123456')
  })
})

// 1024 × 512 is scaled by 256 / 1024 = 0.25; in 3000 × 2 the height would round from 0.17 to 0,
// and is held at 1.
test.each([
  [1024, 512, [256, 128]],
  [100, 80, [100, 80]],
  [3000, 2, [256, 1]],
])('logo de %i × %i', (largura, altura, tamanho) => expect(tamanhoDaLogo(largura, altura)).toEqual(tamanho))

// At this instant UTC is already in April while the business time zone is still in March.
test('o mês é o do negócio', () => expect(mesAnoAtual(new Date('2026-04-01T01:00:00Z'))).toBe('Março de 2026'))
