/*
 * Checks the rules of the book that are easy to break unnoticed: reading a typed height, the
 * boundaries of an expiry date, the formatting of a custom date field, and the assembled HTML with
 * its warnings. The day is fixed, so results do not depend on when the tests run. Small builders
 * give each case only the data it needs.
 */
import { describe, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import type { CampoDeCadastro } from '../tipos'
import {
  alturaDaPessoa,
  avisosDoBook,
  CAMPOS_DE_SEMPRE,
  linhasDaFicha,
  montarBook,
  type OpcoesDoBook,
  textoDeValidade,
} from './montarBook'

const HOJE = '2026-10-20'
/**
 * Mid-afternoon in UTC, so a time zone a few hours either way still falls on HOJE.
 */
const agoraMs = Date.parse(`${HOJE}T15:00:00Z`)
/**
 * The id says nothing about height on purpose of the lookup: alturaDaPessoa finds the field by its
 * label.
 */
const campos = [{ id: 'h', rotulo: 'Sua altura', tipo: 'numero', obrigatorio: false }] satisfies CampoDeCadastro[]
const opcoes: OpcoesDoBook = {
  titulo: 'Equipe',
  identificacao: null,
  capa: true,
  apresentacao: '',
  porPagina: 2,
  numerar: true,
  mostrar: CAMPOS_DE_SEMPRE,
}
/**
 * Turns off the fixed lines that are on by default, so the first line returned is the custom field
 * under test.
 */
const SO_O_QUE_SE_PEDIU = {
  ...CAMPOS_DE_SEMPRE,
  funcao: false,
  idade: false,
  altura: false,
  cnv: false,
  reciclagem: false,
}
const pessoa = (nome: string, mais: Partial<Prestador> = {}) => ({
  prestador: { id: nome, nome, ...mais },
  funcao: '',
  fotoUrl: '',
})

// 175 is at least 100, so it is divided into 1.75. The values 3 and 90 stay as they are and fall
// outside the accepted 1.2 to 2.5.
test.each([
  ['175', '1,75 m'],
  ['1.8', '1,80 m'],
  [1.6, '1,60 m'],
  ['3', null],
  ['90', null],
])('altura digitada %s: %s', (altura, escrita) =>
  expect(alturaDaPessoa({ id: 'a', nome: 'a', camposExtras: { h: altura } }, campos)).toBe(escrita),
)

describe('a carteira pelo calendário', () => {
  // The cases sit on both sides of each limit: day 0 is still valid, day 30 still alerts and day
  // 31 no longer does.
  test.each([
    [-1, 'VENCIDA em 19/10/2026', true],
    [0, 'vence em 20/10/2026 (0 dia(s))', true],
    [30, 'vence em 19/11/2026 (30 dia(s))', true],
    [31, 'em dia até 20/11/2026', false],
  ])('a %i dia(s) de vencer', (dias, valor, alerta) =>
    expect(textoDeValidade(somarDias(HOJE, dias), HOJE)).toEqual({ valor, alerta }),
  )
})

test('a data que se pediu no cadastro lê-se como as outras', () => {
  const curso: CampoDeCadastro = { id: 'c', rotulo: 'Fim do curso', tipo: 'data', obrigatorio: false }
  const [linha] = linhasDaFicha(
    pessoa('Ana', { camposExtras: { c: '2027-03-10' } }),
    { ...SO_O_QUE_SE_PEDIU, extras: ['c'] },
    [curso],
    agoraMs,
  )
  expect(linha).toEqual({ rotulo: 'Fim do curso', valor: '10/03/2027', alerta: false })
})

// Five cards in twos make three pages, and the cover makes four. The first assertion counts the
// card sections, and its pattern leaves the closing quote open because further classes follow
// ficha-book.
test('cinco pessoas de duas em duas, com capa, dão quatro folhas; o CPF à vista muda o aviso', () => {
  const pessoas = ['Ana', 'Beto', 'Caio', 'Duda', '<i>Eva'].map(nome => pessoa(nome, { cpf: '1' }))
  const book = (mostrar = CAMPOS_DE_SEMPRE) =>
    montarBook({ pessoas, opcoes: { ...opcoes, mostrar }, campos, marca: { empresa: 'Grupo' }, agoraMs })
  expect(book().match(/class="ficha-book/g)).toHaveLength(5)
  // A name containing markup must come out as text.
  expect(book()).toContain('&lt;i&gt;Eva')
  expect(book()).toContain('Sem CPF, telefone ou endereço')
  expect(book({ ...CAMPOS_DE_SEMPRE, cpfCompleto: true })).toContain('Contém dado pessoal (CPF)')
  // A guard with nothing else filled in triggers the five warnings, in the order they are
  // declared. Twelve characters are enough for the count and the start of the phrase, which is why
  // the last two look the same.
  const avisos = avisosDoBook([pessoa('Ana', { funcoes: ['Vigilante'] })], opcoes, campos, agoraMs)
  expect(avisos.map(({ texto }) => texto.slice(0, 12))).toEqual([
    '1 sem foto —',
    '1 sem data d',
    '1 sem altura',
    '1 vigilante(',
    '1 vigilante(',
  ])
})
