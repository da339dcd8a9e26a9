/*
 * Exercises the category rules end to end: how a cargo gets its category, what saving an edited
 * table does to rows and answers, and who is counted as active in a cargo. The helper aplicar
 * feeds aplicarCategoriasDosCargos with rows paired with their stored names, and the tests then
 * look at the returned table, answers, renames and changes.
 */
import { expect, test } from 'vitest'
import type { Cargo, Funcionario } from '../tipos'
import { categoriaSindicalDoCargo } from './categoriaDoCargo'
import { aplicarCategoriasDosCargos, linhaDaMudancaDeCategoria, pessoasAtivasNoCargo } from './categoriasDosCargos'

const QUEM = { por: 'u1', porNome: 'Ana', em: '2025-01-01T12:00:00.000Z' }

test.each([
  ['', undefined, null, 'nenhuma'],
  ['Vigilante Noturno', undefined, 'vigilancia', 'palpite'],
  ['Auxiliar de Serviços Gerais (ASG)', undefined, 'asseio', 'palpite'],
  ['Coordenador', undefined, null, 'nenhuma'],
  ['Porteiro', 'vigilancia', 'vigilancia', 'cargo-respondido'],
  ['Porteiro', 'não existe', 'asseio', 'palpite'],
])('categoria do cargo "%s" com a resposta %s', (cargo, resposta, categoria, origem) => {
  // The answer is always stored under "porteiro", so it only reaches the rows whose cargo is
  // Porteiro.
  const categoriaDosCargos: Record<string, string> = resposta ? { porteiro: resposta } : {}
  expect(categoriaSindicalDoCargo(cargo, { categoriaDosCargos })).toMatchObject({ categoria, origem })
})

/**
 * The callback for a new category returns undefined, so the category written in each row is the
 * one that counts.
 */
const aplicar = (guardados: Cargo[], lista: [cargo: Cargo, antes: string | null][], respostas = {}) =>
  aplicarCategoriasDosCargos(
    { cargos: guardados, categoriaDosCargos: respostas },
    lista.map(([cargo]) => cargo),
    (_, i) => lista[i]![1],
    () => undefined,
    QUEM,
  )

test('o cargo que muda de nome leva a resposta do vale, e o nome velho continua com a dele', () => {
  const { renomes, mudancas, ...respostas } = aplicar(
    [{ nome: 'Porteiro' }],
    [[{ nome: 'Porteiro Diurno' }, 'Porteiro']],
    { porteiro: 'vigilancia' },
  )
  expect(respostas.categoriaDosCargos).toEqual({ porteiro: 'vigilancia', 'porteiro diurno': 'vigilancia' })
  expect(renomes).toEqual([{ de: 'Porteiro', para: 'Porteiro Diurno', levouAResposta: true }])
  // Before the save "Porteiro Diurno" had no answer and was guessed as asseio; with the copied
  // answer it becomes vigilancia, hence a change for today's vale.
  expect(mudancas).toMatchObject([{ cargo: 'Porteiro Diurno', mudaODinheiroDeHoje: true }])
})

test('uma categoria da lista se grava na função e na resposta do vale; uma própria da empresa, só na função', () => {
  const guardados = [
    { nome: 'Porteiro', categoriaSindical: 'Asseio e conservação' },
    { nome: 'Vigia', categoriaSindical: 'Vigilância patrimonial' },
    { nome: 'Copeiro' },
  ]
  const {
    cargos,
    mudancas,
    renomes: _,
    ...respostas
  } = aplicar(guardados, [
    [{ nome: 'Porteiro', categoriaSindical: 'Vigilância patrimonial' }, 'Porteiro'],
    [{ nome: 'Vigia', categoriaSindical: 'vigilancia patrimonial' }, 'Vigia'],
    [{ nome: 'Copeiro', categoriaSindical: 'Hotelaria' }, 'Copeiro'],
  ])
  // Vigia keeps the new spelling in its row, but since both spellings normalise alike it is not a
  // change of category and writes no answer.
  expect(cargos.map(c => c.categoriaSindical)).toEqual([
    'Vigilância patrimonial',
    'vigilancia patrimonial',
    'Hotelaria',
  ])
  expect(respostas).toEqual({
    categoriaDosCargos: { porteiro: 'vigilancia' },
    categoriaDosCargosQuem: { porteiro: QUEM },
  })
  // Copeiro yields no line: it had no category in its row before, and its vale category is null on
  // both sides.
  expect(mudancas.map(m => linhaDaMudancaDeCategoria(m.cargo, m, 1))).toEqual([
    '• Porteiro: 1 pessoa ativa passa de Asseio e conservação para Vigilância patrimonial no vale; a categoria da função deixa de ser Asseio e conservação e passa a Vigilância patrimonial.',
  ])
})

test('apagar a categoria da função apaga também a resposta do vale', () => {
  const antes = { nome: 'Porteiro', categoriaSindical: 'Bombeiro civil' }
  const {
    cargos,
    mudancas,
    renomes: _,
    ...respostas
  } = aplicar([antes], [[{ nome: 'Porteiro' }, 'Porteiro']], {
    porteiro: 'bombeiroCivil',
  })
  expect(cargos).toEqual([{ nome: 'Porteiro' }])
  // The key stays with null instead of disappearing, and the vale falls back to the guess by name,
  // which for Porteiro is asseio.
  expect(respostas.categoriaDosCargos).toEqual({ porteiro: null })
  expect(mudancas).toMatchObject([{ de: 'Bombeiro civil', para: 'Asseio e conservação', funcaoPara: null }])
})

test('quem conta no cargo: pessoas do quadro, escritas como for, sem freelancers', () => {
  const pessoas = [
    { id: '1', nome: 'A', cargo: ' porteiro' },
    { id: '2', nome: 'B', cargo: 'Porteiro', status: 'Desligado' },
    { id: '3', nome: 'C', cargo: 'Porteiro', vinculo: 'Freelancer' },
    { id: '4', nome: 'D', cargo: 'Porteiro', status: 'Férias' },
    { id: '5', nome: 'E', cargo: 'Vigia' },
  ] as Funcionario[]
  // Persons 1 and 4 count: stray spaces and case are ignored and holidays still count as active.
  // Person 2 has left, 3 is a freelancer and 5 has another cargo.
  expect(pessoasAtivasNoCargo(pessoas, 'Porteiro', '2025-01-01')).toBe(2)
  // A blank name counts nobody.
  expect(pessoasAtivasNoCargo(pessoas, '  ', '2025-01-01')).toBe(0)
})
