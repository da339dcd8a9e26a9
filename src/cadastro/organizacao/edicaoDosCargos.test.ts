/*
 * Checks how an open table of cargos takes in what someone else saved, then how a salary reads
 * against its pisos, which filters a cargo falls under and which interval a typed value gives. The
 * data is literal and nothing is mocked, so the functions run as the screen would run them.
 */
import { expect, test } from 'vitest'
import type { Cargo } from '../tipos'
import { abrirCargos, acompanharCargos, cargosMudaram } from './edicaoDosCargos'
import { lerIntervalo } from './intervaloDaPosicao'
import { filtrosDoCargo, situacaoDoPiso, textoDoPiso } from './situacaoDoPiso'

test('o que outra pessoa grava no meio da edição entra, e o que se mudou aqui fica', () => {
  const base: Cargo[] = [
    { nome: 'Vigia', salarioBaseCentavos: 100 },
    { nome: 'Porteiro', salarioBaseCentavos: 100 },
    { nome: 'Copeiro' },
    { nome: 'Tirado por mim' },
    { nome: 'Tirado lá' },
  ]
  const aberta = abrirCargos(base)
  expect(cargosMudaram(aberta)).toBe(false)
  // The spread keeps `id` and `guardado`, so the renamed line can still be found under its saved
  // name, "vigia".
  const mudadas = aberta.linhas
    .filter(({ cargo }) => cargo.nome !== 'Tirado por mim')
    .map(linha =>
      linha.cargo.nome === 'Vigia' ? { ...linha, cargo: { ...linha.cargo, nome: 'Vigia Noturno' } } : linha,
    )
  const minha = { ...aberta, linhas: [{ id: 'x', cargo: { nome: 'Novo' }, guardado: null }, ...mudadas] }

  // "Tirado por mim" is still here but also in the base, so it counts as known and must not come
  // back; "Criado lá" is in neither the base nor the lines, so it goes to the end.
  const la: Cargo[] = [
    { nome: 'Vigia', salarioBaseCentavos: 500 },
    { nome: 'Porteiro', salarioBaseCentavos: 700 },
    { nome: 'Copeiro' },
    { nome: 'Tirado por mim' },
    { nome: 'Criado lá' },
  ]
  const juntas = acompanharCargos(minha, la)
  // On "Vigia Noturno" just the name differs from `guardado`, so the name stays and the salary
  // goes from 100 to the 500 saved meanwhile.
  expect(juntas.linhas.map(({ cargo }) => [cargo.nome, cargo.salarioBaseCentavos])).toEqual([
    ['Novo', undefined],
    ['Vigia Noturno', 500],
    ['Porteiro', 700],
    ['Copeiro', undefined],
    ['Criado lá', undefined],
  ])
  expect(juntas.linhas[1]?.guardado?.nome).toBe('Vigia')
  expect(cargosMudaram(juntas)).toBe(true)
})

/**
 * `relacao` is set by hand and must agree with the 100_000 salary of the test below: 90_000 is
 * "acima", with a difference of 10_000 centavos, or R$ 100,00.
 */
const piso = (centavos: number, relacao: 'igual' | 'acima' | 'abaixo' | 'sem-salario', registrada = false) => ({
  convencao: { id: 'c', nome: 'CCT', vigenteDe: '2025-03-01' },
  centavos,
  relacao,
  registrada,
})

test.each([
  ['sem piso', [], 'sem convenção'],
  ['acima do único', [piso(90_000, 'acima')], '+R$ 100,00'],
  ['abaixo do único', [piso(110_000, 'abaixo')], '−R$ 100,00 do piso'],
  ['entre dois', [piso(110_000, 'abaixo'), piso(90_000, 'acima')], '2 convenções'],
  ['igual a um de dois', [piso(100_000, 'igual'), piso(90_000, 'acima')], 'igual ao piso'],
  ['de origem registrada', [piso(110_000, 'abaixo', true)], '−R$ 100,00 do piso'],
])('salário %s', (_, pisos, texto) => {
  const cargo = { nome: 'Vigia', salarioBaseCentavos: 100_000 }
  expect(textoDoPiso(cargo, situacaoDoPiso(cargo, pisos)).texto).toBe(texto)
})

test('um cargo inativo só aparece em "todos" e "inativos"', () => {
  const abaixo = { tipo: 'abaixo', piso: piso(1, 'abaixo'), diferencaCentavos: 1 } as const
  const cargo = { nome: 'Vigia', contaNaCota: false }
  expect(filtrosDoCargo(cargo, abaixo)).toEqual(['todos', 'semSalario', 'abaixoDoPiso', 'semCbo', 'foraDaCota'])
  expect(filtrosDoCargo({ ...cargo, ativo: false }, abaixo)).toEqual(['todos', 'inativos'])
})

// Zero and blank text both become 0 and fall back to the default of 20, while 3 and 500 are pulled
// to the limits.
test.each([
  ['0', 20],
  ['', 20],
  ['3', 5],
  ['500', 120],
  ['7.6', 8],
])('intervalo digitado "%s" vale %i', (digitado, segundos) => expect(lerIntervalo(digitado)).toBe(segundos))
