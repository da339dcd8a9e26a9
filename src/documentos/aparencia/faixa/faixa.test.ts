/*
 * Checks the drag rules, deletion, insertion of new elements and the tinting of signatures through
 * plain function calls, without rendering the band. The drag cases share `ELEMENTOS` and a zoom of
 * 2, so distances in tenths double when compared with screen limits. The expected numbers depend
 * on those fixtures: moving or resizing one shifts several results.
 */
import { expect, test } from 'vitest'
import type { ElementoDoLayout } from '@/data/papel/desenho'
import { type Arrasto, apagarElementos, apertar, arrastar, type Ponteiro, soltarLaco } from './arrasto'
import { comprimirImagemDoLayout, tingir } from './imagens'
import { colocarNoMeio, FORMAS_NOVAS, imagemNova, meioEscuro, parDaAssinatura } from './novosElementos'

/**
 * `colocarNoMeio` supplies the common fields, then the id and a fixed position replace its own.
 * `campos` comes last, so a test can override any of them.
 */
const forma = (id: string, x: number, campos: Partial<ElementoDoLayout> = {}): ElementoDoLayout =>
  ({ ...colocarNoMeio({ ...FORMAS_NOVAS[0]!, w: 100, h: 50 }, 200), id, x, y: 100, ...campos }) as ElementoDoLayout
const ponteiro = (x: number, y: number, teclas: Partial<Ponteiro> = {}): Ponteiro => ({
  x,
  y,
  shift: false,
  alt: false,
  ...teclas,
})
// Dois pontos da tela por décimo de milímetro.
const AREA_DE_DESENHO = { area: { w: 1900, h: 200 }, zoom: 2, encaixar: false }
/**
 * Each is 100 wide and 50 high, from y = 100 to 150, which leaves gaps between them: 'a' covers
 * 100 to 200, 'b' 400 to 500, 'c' 700 to 800 and 'presa' 1000 to 1100.
 */
const ELEMENTOS = [
  forma('a', 100, { grupo: 'g' }),
  forma('b', 400, { grupo: 'g' }),
  forma('c', 700),
  forma('presa', 1000, { travado: true }),
]

// The point (150, 120) falls inside 'a', (750, 120) inside 'c', and (1500, 20) touches nothing.
// The order of the ids matters in the comparison: what was already selected comes before what
// Shift adds.
test.each([
  ['um membro leva o grupo', [], ponteiro(150, 120), ['a', 'b']],
  ['outro troca a seleção', ['a', 'b'], ponteiro(750, 120), ['c']],
  ['um já selecionado deixa os outros', ['a', 'b', 'c'], ponteiro(750, 120), ['a', 'b', 'c']],
  ['com Shift, soma', ['c'], ponteiro(150, 120, { shift: true }), ['c', 'a', 'b']],
  ['com Shift, tira', ['c', 'a', 'b'], ponteiro(150, 120, { shift: true }), ['c']],
  ['o vazio solta tudo', ['c'], ponteiro(1500, 20), []],
])('apertar %s', (_, selecao, onde, esperada) => {
  expect(apertar(ELEMENTOS, selecao, onde).selecao).toEqual(esperada)
})

const posicoes = (de: Ponteiro, ate: Ponteiro, areaDeDesenho = AREA_DE_DESENHO) => {
  // The press lands on 'c', which is already selected, so both stay selected; yet only 'c' enters
  // the drag, because 'presa' is locked.
  const { arrasto } = apertar(ELEMENTOS, ['c', 'presa'], de)
  return arrastar(ELEMENTOS, arrasto, ate, areaDeDesenho)
}

test('um clique trêmulo não anda; com Shift, o arrasto segue um eixo só, e no empate o vertical; o travado fica', () => {
  // One tenth at zoom 2 is 2 points, below the 3 needed to start.
  expect(posicoes(ponteiro(750, 120), ponteiro(751, 120)).elementos).toBeUndefined()
  const andou = posicoes(ponteiro(750, 120), ponteiro(780, 150, { shift: true })).elementos!
  // 30 across and 30 down is a tie: x stays at 700 and y goes from 100 to 130.
  expect(andou.find(({ id }) => id === 'c')).toMatchObject({ x: 700, y: 130 })
  expect(andou.find(({ id }) => id === 'presa')).toMatchObject({ x: 1000, y: 100 })
})

test('encaixa no que não anda, e com Alt não encaixa nem mostra guias', () => {
  const areaDeDesenho = { ...AREA_DE_DESENHO, encaixar: true }
  // A borda direita de "c" chega a um décimo da esquerda da que está presa.
  const perto = posicoes(ponteiro(750, 120), ponteiro(949, 120), areaDeDesenho)
  // A distance of 199 takes 'c' to 899 and its right edge to 999. The guide at 1000 is within
  // reach, 4 / 2 = 2 tenths, and pulls it to 900.
  expect(perto.elementos!.find(({ id }) => id === 'c')?.x).toBe(900)
  expect(perto.guias).not.toEqual([])
  const solto = posicoes(ponteiro(750, 120), ponteiro(949, 120, { alt: true }), areaDeDesenho)
  // The same movement without the pull: 700 + 199.
  expect(solto.elementos!.find(({ id }) => id === 'c')?.x).toBe(899)
  expect(solto.guias).toEqual([])
})

test('um laço pequeno é um clique; um fino, não, e toma o grupo inteiro', () => {
  const laco = (w: number, h: number): Extract<Arrasto, { tipo: 'laco' }> => ({
    tipo: 'laco',
    de: { x: 98, y: 98 },
    ate: { x: 98 + w, y: 98 + h },
    somaCom: ['c'],
  })
  expect(soltarLaco(ELEMENTOS, laco(4, 4))).toBeNull()
  // The lasso spans 98 to 102 and so reaches 'a', which starts at 100. 'b' comes through the
  // group, and 'c' from `somaCom`, first in the list.
  expect(soltarLaco(ELEMENTOS, laco(4, 30))).toEqual(['c', 'a', 'b'])
})

test('campo do documento e elemento travado não se apagam, e a frase só fala dos primeiros', () => {
  const titulo = forma('titulo', 0, { obrigatorio: 'titulo', nome: 'Título do documento' })
  // Asks to delete one free, one locked and one required element; only 'c' goes.
  const { elementos, ficaram, recado } = apagarElementos([...ELEMENTOS, titulo], ['c', 'presa', 'titulo'])
  expect(elementos.map(({ id }) => id)).toEqual(['a', 'b', 'presa', 'titulo'])
  expect(ficaram.map(({ id }) => id)).toEqual(['presa', 'titulo'])
  expect(recado).toBe('Título do documento é um campo do documento: pode mover e formatar, mas não pode sair do papel.')
  expect(apagarElementos(ELEMENTOS, ['presa']).recado).toBe('Elemento travado não se apaga — destrave antes (cadeado).')
})

test('o que se insere cabe na faixa: a forma se achata, a imagem estreita', () => {
  // The rectangle is 500 by 120: the height is cut to 100, and x is (1900 - 500) / 2 = 700.
  expect(colocarNoMeio(FORMAS_NOVAS[0]!, 100)).toMatchObject({ x: 700, y: 0, w: 500, h: 100 })
  // At 500 wide it would be 1000 high, over the 200 of the band, so the width drops to 200 / 2 =
  // 100. The height stays uncut here, as `colocarNoMeio` is what limits it.
  expect(imagemNova({ src: '', razao: 2 }, 'foto.png', 200)).toMatchObject({ w: 100, h: 1000 })
  expect(imagemNova({ src: '', razao: 0.2 }, 'foto.png', 200)).toMatchObject({ w: 500, h: 100 })
})

test('sobre um fundo escuro a assinatura sai em branco, com o nome embaixo, no mesmo grupo', () => {
  const faixa = { altura: 200, fundo: null, elementos: [colocarNoMeio(FORMAS_NOVAS[0]!, 200)] }
  expect(meioEscuro(faixa, '#1e3a8a')).toBe(true)
  // Without a shape and with a null background, the colour falls back to white, which is not dark.
  expect(meioEscuro({ ...faixa, elementos: [] }, '#1e3a8a')).toBe(false)
  const [rubrica, nome] = parDaAssinatura(
    { nome: 'Ana', cargo: 'Diretora', rubricaDataUrl: '' },
    { src: '', razao: 0.5 },
    200,
    true,
  )
  // The name with a role takes 90, leaving 110 for the signature instead of 500 * 0.5 = 250. The
  // width follows as 110 / 0.5 = 220, and the name starts at 110.
  expect(rubrica).toMatchObject({ w: 220, h: 110, y: 0 })
  expect(nome).toMatchObject({
    conteudo: 'Ana\nDiretora',
    y: 110,
    cor: '#ffffff',
    grupo: rubrica!.grupo,
  })
})

test('o que não é imagem se recusa pelo nome do tipo', async () => {
  // The type is checked before any decoding or canvas work, so a file that is no image at all is
  // enough here.
  await expect(comprimirImagemDoLayout(new File(['%PDF'], 'a.pdf', { type: 'application/pdf' }))).rejects.toThrow(
    'Use uma imagem PNG, JPG ou WebP.',
  )
})

test('o papel branco da rubrica fica transparente, e o traço toma a tinta', () => {
  const pontos = new Uint8ClampedArray([250, 250, 250, 255, 0, 0, 0, 255, 135, 135, 135, 128])
  tingir(pontos, '#ffffff')
  // The first pixel averages 250, above 235, and becomes transparent. Black reaches full strength.
  // The third averages 100: (235 - 100) * 1.4 = 140, then 140 * 128 / 255 rounds to 70.
  expect([...pontos]).toEqual([255, 255, 255, 0, 255, 255, 255, 255, 255, 255, 255, 70])
})
