/*
 * Checks that what one company buys in a month follows the facts that held in that month, even
 * when the order is put together after they changed. Each case fills small in-memory collections,
 * turns them into a base with baseDoAcervo, narrows it to company e1 and one month with daEmpresa,
 * and sums carregarCentavos over the purchases. Both months come from the same base, so the totals
 * differ only by the dated history and by the number of days worked.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { comprasDoMes } from './compraDaPessoa'
import { baseDoAcervo } from './demonstracao/pedidosDoAcervo'
import { daEmpresa } from './montar'

const ANA: Funcionario = {
  id: 'ana',
  nome: 'Ana',
  empresaId: 'e1',
  cargo: 'Vigilante',
  admissao: '2024-03-04',
  vinculo: 'CLT - Prazo Indeterminado',
  salarioCentavos: 300_000,
}
const POLITICA = {
  id: 'cct',
  nome: 'CCT',
  categoria: 'vigilancia',
  uf: 'RJ',
  municipios: [],
  vigenteDe: '2026-01-01',
  situacao: 'ativa',
  alimentacao: [
    {
      id: 'vr',
      tipo: 'VR',
      nome: 'Tíquete',
      valorCentavos: 3000,
      unidade: 'plantao',
      clausula: '',
      refeitorioDoTomador: 'dispensa',
      refeitorioClausula: '',
    },
  ],
}

/**
 * The field itself holds the value in force from December on, while anteriores keeps the old one
 * with its last day. That is how a route of 600 prices November and one of 1800 prices December.
 */
const era = (campo: string, valor: unknown) => ({ anteriores: [{ campo, ate: '2026-11-30', valor }] })
const rota = (tarifaCentavos: number) => [
  { id: 't', modo: 'onibus', descricao: '', tarifaId: null, tarifaCentavos, viagensDia: 1 } as const,
]

const COM_ROTA = { usaVT: true, valeTransporte: { trechos: rota(1800) } }

// Tudo mudou em 1º de dezembro, e é em dezembro que se pedem os dois meses. Ela trabalha de segunda a sexta.
test.each<[string, 'VT' | 'VR', Partial<Funcionario>, object, number[]]>([
  ['a rota', 'VT', { ...COM_ROTA, ...era('valeTransporte.trechos', rota(600)) }, {}, [114_00, 396_00]],
  ['o direito ao vale', 'VT', { ...COM_ROTA, usaVT: false, ...era('usaVT', true) }, {}, [342_00, 0]],
  [
    'o refeitório do posto',
    'VR',
    { usaVR: true },
    { refeitorioDoTomador: true, ...era('refeitorioDoTomador', null) },
    [570_00, 0],
  ],
  [
    'a empresa do grupo',
    'VT',
    {
      ...COM_ROTA,
      empresaId: 'e2',
      empresasAnteriores: [{ transferenciaId: 't', empresaId: 'e1', ate: '2026-11', ultimoDia: '2026-11-30' }],
    },
    {},
    [342_00, 0],
  ],
])('o que uma empresa compra em cada mês segue o que nele valia: %s', (_, beneficio, ficha, posto, esperado) => {
  const colecoes: Record<string, object[]> = {
    config: [{ id: 'dp', politicasBeneficio: [POLITICA] }],
    empresas: [{ id: 'e1' }, { id: 'e2' }],
    funcionarios: [{ ...ANA, ...ficha }],
    postos: [{ id: 'p', nome: 'Cais', uf: 'RJ', municipio: 'Niterói', ...posto }],
    escalas: [{ id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', tipoJornada: '5x2' }],
  }
  // A collection the case does not fill reads as empty. The base is built for December and seen
  // from the 5th, after the change.
  const base = baseDoAcervo(colecao => (colecoes[colecao] ?? []) as never[], '2026-12', '2026-12-05')
  const comprado = (mes: string) =>
    comprasDoMes(daEmpresa(base, 'e1', mes), mes, beneficio).reduce((soma, um) => soma + um.carregarCentavos, 0)
  // The totals stand for 19 days in November and 22 in December: 19 × 6_00 = 114_00, 22 × 18_00 =
  // 396_00, and 19 × 30_00 = 570_00 for the VR case.
  expect(['2026-11', '2026-12'].map(comprado)).toEqual(esperado)
})
