/*
 * Runs the salary functions for job roles on plain in-memory data: finding the floors that
 * conventions set for a role, applying a convention's table to the role list, and turning two
 * versions of that list into history entries. Two conventions built at the top serve the floor
 * cases, while the other tests build their own lists. Names are compared after normalising, so the
 * data mixes letter case, an accent and a slash.
 */
import { expect, test } from 'vitest'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { Cargo } from '../tipos'
import {
  acrescentarAoHistoricoDosCargos,
  aplicarSalariosDaConvencao,
  mudancasDosCargos,
  pisosDoCargo,
} from './salariosDosCargos'

const convencao = (id: string, vigenteDe: string, ...tabela: [nome: string, centavos: number][]) =>
  ({
    id,
    nome: id,
    vigenteDe,
    tabelaDeFuncoes: tabela.map(([nome, centavos]) => ({ nome, centavos })),
  }) satisfies ConvencaoDaBiblioteca

const ANTIGA = convencao('antiga', '2024-03-01', ['VIGILANTE', 200_000], ['Porteiro', 150_000])
/**
 * Vigia is in the table but its NaN fails the finite check, so the role gets no floor at all
 * rather than a NaN one.
 */
const NOVA = convencao('nova', '2025-03-01', ['Vigilante', 210_000], ['Vigia', Number.NaN])
const origemEm = (convencaoId: string) => ({
  convencaoId,
  convencaoNome: convencaoId,
  vigenteDe: null,
  registro: null,
  em: '',
})

// 205_000 equals neither floor, so the later `vigenteDe` comes first; 200_000 equals the one in
// `antiga`, which then jumps ahead of the newer convention. An origin that is among the
// conventions hides the others, and one that is not falls back to the full search.
test.each<[string, Cargo, unknown[]]>([
  ['em duas convenções, a mais nova primeiro', { nome: 'Vigilante', salarioBaseCentavos: 205_000 }, ['nova', 'antiga']],
  ['igual a uma delas, essa primeiro', { nome: 'vigilante', salarioBaseCentavos: 200_000 }, ['antiga', 'nova']],
  ['puxado de uma, só ela', { nome: 'Vigilante', origem: origemEm('antiga') }, ['antiga']],
  ['puxado de uma que já não existe', { nome: 'Vigilante', origem: origemEm('sumiu') }, ['nova', 'antiga']],
  ['com o piso ilegível', { nome: 'Vigia' }, []],
  ['em nenhuma', { nome: 'Copeiro' }, []],
])('pisos de um cargo %s', (_, cargo, de) => {
  expect(pisosDoCargo(cargo, [ANTIGA, NOVA]).map(piso => piso.convencao.id)).toEqual(de)
})

test('a tabela da convenção muda o salário do cargo que existe e cria o que falta, sem tocar na lista recebida', () => {
  const cargos: Cargo[] = [
    { nome: 'Vigilante/Líder', salarioBaseCentavos: 1 },
    { nome: 'Vigia', salarioBaseCentavos: 5 },
  ]
  // A deep copy, so the last check also catches a change made inside a role object, not just in
  // the array.
  const copia = structuredClone(cargos)
  const funcoes = [
    { nome: 'VIGILANTE LIDER', centavos: 300 },
    { nome: 'Vigia', centavos: 5 },
    { nome: 'Copeiro', centavos: 7 },
  ]
  const origem = origemEm('nova')
  // Vigia already earns 5, so it receives the origin without counting as updated; only the step
  // from 1 to 300 counts.
  expect(aplicarSalariosDaConvencao(cargos, funcoes, origem)).toEqual({
    criados: 1,
    atualizados: 1,
    cargos: [
      { nome: 'Vigilante/Líder', salarioBaseCentavos: 300, origem },
      { nome: 'Vigia', salarioBaseCentavos: 5, origem },
      { nome: 'Copeiro', ativo: true, contaNaCota: true, salarioBaseCentavos: 7, origem },
    ],
  })
  expect(cargos).toEqual(copia)
})

test('quem muda de nome e de salário sai com o nome velho e entra com o novo; o mais antigo cai do histórico', () => {
  const carimbo = { origem: 'manual', por: 'Ana', em: '2025-01-01T12:00:00.000Z' }
  const antes = [{ nome: 'Porteiro', salarioBaseCentavos: 100 }, { nome: 'Vigia' }, { nome: 'Copeiro' }]
  const depois = [
    { nome: 'Porteiro Diurno', salarioBaseCentavos: 200 },
    { nome: 'vigia', salarioBaseCentavos: 50 },
    { nome: 'Copeiro', salarioBaseCentavos: 0 },
  ]
  // A missing salary compares as 0: Vigia goes from 0 to 50 and is recorded, while Copeiro goes
  // from nothing to 0 and leaves no entry.
  const novas = mudancasDosCargos(antes, depois, carimbo)
  expect(novas).toEqual([
    { cargo: 'Porteiro Diurno', tipo: 'criado', de: null, para: 200, ...carimbo },
    { cargo: 'vigia', tipo: 'salario', de: 0, para: 50, ...carimbo },
    { cargo: 'Porteiro', tipo: 'removido', de: 100, para: null, ...carimbo },
  ])
  const cheio = Array.from({ length: 300 }, (_, i) => ({ ...novas[0]!, cargo: `antigo ${i}` }))
  // New entries go in front and the list is cut at 300, so 301 entries lose the last one, `antigo
  // 299`.
  const historico = acrescentarAoHistoricoDosCargos(cheio, novas.slice(0, 1))
  expect([historico.length, historico[0]?.cargo, historico.at(-1)?.cargo]).toEqual([
    300,
    'Porteiro Diurno',
    'antigo 298',
  ])
})
