/*
 * Checks how stored appearances are normalised, which model a clock ends up with and which colours
 * come out of it. `toMatchObject` compares only the fields a case lists, so a case says nothing
 * about the ones it leaves out.
 */
import { expect, test } from 'vitest'
import { aparenciaDoAparelho, normalizarAparencia, APARENCIA_ORIGINAL as ORIGINAL } from './aparencia'
import { coresDoRelogio } from './coresDoRelogio'

// The numbers sit one past their limits, 361 over 360 and 86 over 85: they show that a value out
// of range takes the base's and isn't cut to the limit.
test.each<[string, unknown, object]>([
  ['qualquer coisa', 'lixo', ORIGINAL],
  ['o id com pontuação', { id: 'meu modelo!_1' }, { id: 'meumodelo_1' }],
  ['a foto sem endereço', { fundo: { tipo: 'imagem' } }, { fundo: { tipo: 'cor' } }],
  [
    'o endereço que fecharia o estilo',
    { fundo: { tipo: 'imagem', imagemUrl: '/a"),url("b' } },
    { fundo: ORIGINAL.fundo },
  ],
  ['o logo de endereço estranho', { logo: { origem: 'proprio', url: 'javascript:1' } }, { logo: { origem: 'nenhum' } }],
  ['os números fora da faixa', { fundo: { angulo: 361, pelicula: 86 }, corDestaque: 'red' }, ORIGINAL],
  [
    'os nomes vazios',
    { botoes: { entrada: ' ' }, textos: { botao: '', dica: '' } },
    { botoes: ORIGINAL.botoes, textos: { botao: 'Bater ponto', dica: '' } },
  ],
  ['o nome comprido', { botoes: { saida: 'x'.repeat(30) } }, { botoes: { saida: 'x'.repeat(24) } }],
  ['as horas tortas', { botoes: { noiteDe: '24:00', noiteAte: '7:00' } }, { botoes: ORIGINAL.botoes }],
  ['a hora certa', { botoes: { noiteAte: '07:00' } }, { botoes: { noiteAte: '07:00' } }],
])('normaliza %s', (_, cru, esperado) => expect(normalizarAparencia(cru)).toMatchObject(esperado))

// No stored model has the id 'apagado': as the clock's choice it gives way to the default, and as
// the default it gives way to the Original.
test.each([
  ['b', 'a', 'b'],
  ['apagado', 'a', 'a'],
  ['original', 'a', 'original'],
  [null, 'apagado', 'original'],
])('o relógio com o modelo %s, sendo %s o padrão, usa %s', (aparenciaId, padraoId, usado) =>
  expect(aparenciaDoAparelho({ modelos: [{ id: 'a' }, { id: 'b' }], padraoId }, aparenciaId).id).toBe(usado),
)

test('o texto se lê sobre o destaque, e o véu acompanha o tema', () => {
  const clara = normalizarAparencia({
    tema: 'claro',
    corDestaque: '#facc15',
    fundo: { tipo: 'imagem', imagemUrl: '/a.jpg', pelicula: 40 },
  })
  // In '#facc15' the channels fa, cc and 15 are 250, 204 and 21, and a veil of 40 becomes an
  // opacity of 0.4.
  expect(coresDoRelogio(clara)).toMatchObject({
    textoDoDestaque: '#0f172a',
    destaqueSuave: 'rgba(250,204,21,0.18)',
    pelicula: 'rgba(248,250,252,0.4)',
  })
  expect(coresDoRelogio(ORIGINAL)).toMatchObject({ textoDoDestaque: '#ffffff', pelicula: null })
})
