/*
 * Checks the path from form to record and back, along with the error sentences and the document
 * summary. The cases start from the blank form and change only the fields under test, and the
 * registers are small fixed lists, so no reading is involved.
 */
import { expect, it } from 'vitest'
import { lerVeiculo } from '../regras/veiculo'
import {
  errosDoVeiculo,
  formularioDoVeiculo,
  kmDoCadastro,
  resumoDosDocumentos,
  veiculoAGravar,
} from './formularioDoVeiculo'

/**
 * The contract is tied to the client and not to the post, so finding it from p1 has to go through
 * "cli"; that is why contratoPor is expected to be "cliente".
 */
const CADASTROS = {
  postos: [{ id: 'p1', nome: 'Portaria', clienteId: 'cli' }],
  clientes: [{ id: 'cli', nome: 'Shopping' }],
  contratos: [{ id: 'k1', numero: '12', clienteId: 'cli', status: 'Ativo' as const }],
}
const novo = formularioDoVeiculo(null)
const gravar = (form: typeof novo, escolhePessoas = true) =>
  veiculoAGravar(form, null, CADASTROS, { nome: 'Helena', escolhePessoas })

it('o cadastro guarda o que se digitou, posto em ordem', () => {
  // Values chosen for their conversions: the year falls just below the 1950 floor and becomes
  // null, the tank uses a decimal comma, and a typed km of "0" must count as zero.
  const form = {
    ...novo,
    placa: 'abc-1d23',
    modelo: ' Sedan ',
    ano: '1949',
    tanqueLitros: '47,5',
    postoId: 'p1',
    kmInicial: '0',
    recebedores: [{ uid: 'ana', nome: 'Ana' }],
  }
  expect(gravar(form)).toMatchObject({
    placa: 'ABC1D23',
    nome: 'ABC1D23 · Sedan',
    ano: null,
    tanqueLitros: 47.5,
    alocacao: { postoNome: 'Portaria', clienteNome: 'Shopping', contratoNumero: '12', contratoPor: 'cliente' },
    recebedoresUids: ['ana'],
  })
  expect(kmDoCadastro(form)).toBe(0)
  // Without the right to choose people the keys must be absent, not empty: an empty list would say
  // that nobody was chosen.
  const doOperacional = gravar(form, false)
  expect(doOperacional).not.toHaveProperty('recebedores')
  expect(doOperacional).not.toHaveProperty('kmAtual')
})

it('quem abre e salva sem mexer não muda nada', () => {
  // Passed through lerVeiculo so that the starting point is already in the shape the app reads,
  // which makes the later comparison fair.
  const veiculo = lerVeiculo(
    {
      ...gravar({ ...novo, placa: 'ABC1D23', postoId: 'p1' }),
      consumoPrevisto: { porCombustivel: { gasolina: { cidade: 10.5, estrada: null } }, cidadePct: 60 },
      programados: { oleo: { cadaKm: 10_000, ultimoKm: 40_000 } },
    },
    'v1',
  )
  // A different name from the "Helena" who made the allocation: if saving rebuilt the author, the
  // comparison would fail.
  const quem = { nome: 'Outra', escolhePessoas: true }
  // Também antes de os clientes e os contratos chegarem ao aparelho.
  for (const cadastros of [CADASTROS, { ...CADASTROS, clientes: [], contratos: [] }]) {
    const regravado = veiculoAGravar(formularioDoVeiculo(veiculo), veiculo.alocacao, cadastros, quem)
    expect(lerVeiculo(regravado, 'v1')).toEqual(veiculo)
  }
})

it.each([
  [{ placa: '' }, 'Escreva a placa'],
  [{ placa: 'ABC12' }, 'A placa tem'],
  [{ placa: 'ABC1D23', renavam: '12345678901' }, 'O Renavam não confere'],
  [{ placa: 'ABC1D23', chassi: 'CURTO' }, 'O chassi tem 17'],
  [
    { placa: 'ABC1D23', programados: { ...novo.programados, oleo: { ...novo.programados.oleo, cadaKm: '10000' } } },
    'Troca de óleo: diga quando foi a última',
  ],
  [{ placa: 'ABC1D23', fonteUrl: 'inmetro.gov.br' }, 'O endereço começa com https'],
  [{ placa: 'ABC1D23' }, ''],
])('%j: %s', (campos, frase) => {
  // Takes the first error in the order of the keys returned by errosDoVeiculo, or an empty text if
  // there is none.
  const [primeiro = ''] = Object.values(errosDoVeiculo({ ...novo, ...campos })).filter(Boolean)
  // An empty phrase becomes ^$ and demands no error at all; the others need only match the
  // beginning of the sentence.
  expect(primeiro).toMatch(new RegExp(`^${frase}${frase ? '' : '$'}`))
})

it('o resumo dos documentos conta os vencidos e os que vencem logo', () => {
  const resumir = (vencimentos: string[], renavam = '') => {
    const [licenciamento = '', ipva = ''] = vencimentos
    const documentos = {
      ...novo.documentos,
      licenciamento: { vence: licenciamento, obs: '' },
      ipva: { vence: ipva, obs: '' },
    }
    return resumoDosDocumentos({ ...novo, documentos, renavam }, 0, '2026-06-10', { dias: 30, km: 1000 })
  }
  expect(resumir([])).toBe('Nenhum vencimento cadastrado')
  expect(resumir([], '1')).toBe('Renavam/chassi cadastrados · nenhum vencimento')
  // Seen from 10 June with 30 days of warning, 1 June is past and 20 June is ten days away, so one
  // falls in each group.
  expect(resumir(['2026-06-01', '2026-06-20'])).toBe('2 vencimentos cadastrados · 1 vencido · 1 vence logo')
})
