/*
 * Checks the rules that decide who appears in the list for starting a conversation, which filters
 * are offered and what each person's row allows. The first three tests share the people built once
 * from the records and schedules below, so changing a record there can affect several
 * expectations.
 */
import { expect, test } from 'vitest'
import {
  acaoDaPessoa,
  colaboradoresParaConversa,
  FILTROS_VAZIOS,
  filtrarPessoas,
  idAleatorio,
  opcoesDosFiltros,
  prestadoresParaConversa,
  telefoneDaFicha,
} from './pessoasParaConversa'

const POSTOS = [
  { id: 'p1', nome: 'Sede', clienteId: 'c1' },
  { id: 'p2', nome: '', clienteId: 'c1' },
]
const escala = (funcionarioId: string, postoId: string, resto = {}) => ({ funcionarioId, postoId, ...resto })

/**
 * One record for each outcome: `ana` and `bia` stay, `foi` is dismissed and the last has no id.
 * `caio` is CLT on his own record, but his schedule says Freelancer.
 */
const { pessoas, freelancersFora } = colaboradoresParaConversa(
  [
    { id: 'ana', nome: ' Ana ', tel: '(21) 98888-7777', cargo: 'Porteira', empresaId: 'e1' },
    { id: 'bia', nome: '', tel: '(21) 9888' },
    { id: 'fre', nome: 'Fre', tipoJornada: 'Diarista' },
    { id: 'caio', nome: 'Caio', vinculo: 'CLT' },
    { id: 'foi', nome: 'Foi', status: 'Desligado' },
    { id: '', nome: 'Sem id' },
  ],
  [
    escala('ana', 'p1'),
    escala('ana', 'p1', { status: 'Ativo' }),
    escala('ana', 'p2', { status: 'Inativo' }),
    escala('caio', 'p1', { tipoJornada: 'Freelancer' }),
  ],
  '2026-12-01',
  POSTOS,
)
/**
 * The cast to a pair spares a check for undefined; the names expected in the first test confirm
 * the order.
 */
const [ana, bia] = pessoas as [(typeof pessoas)[0], (typeof pessoas)[0]]

test('os colaboradores com quem se pode falar; quem trabalha por diária só é contado', () => {
  // `fre` counts through his own record, `caio` through his schedule.
  expect(freelancersFora).toBe(2)
  expect(pessoas.map(({ nome }) => nome)).toEqual(['Ana', 'Sem nome'])
  // Two schedules at `p1` give a single post, and the inactive one at `p2` gives none. The key
  // takes country code 55 and drops the 9 before the eight digits.
  expect(ana).toMatchObject({
    telefone: '(21) 98888-7777',
    telefoneFinal: '7777',
    semTelefone: null,
    conversaChave: '552188887777',
    funcoes: ['Porteira'],
    situacao: 'Ativo',
    postoIds: ['p1'],
    clienteIds: ['c1'],
    empresaId: 'e1',
  })
  // An incomplete phone cannot be used, but its last digits still show.
  expect(bia).toMatchObject({
    telefone: null,
    telefoneFinal: '9888',
    semTelefone: 'Celular do cadastro incompleto ou inválido — corrija a ficha.',
  })
  expect(telefoneDaFicha(undefined).semTelefone).toBe('Sem celular no cadastro.')
  expect(prestadoresParaConversa([{ id: 'z', nome: 'Zé', funcoes: ['Garçom'] }])[0]).toMatchObject({
    tipo: 'prestador',
    situacao: 'Ativo',
    funcoes: ['Garçom'],
    postoIds: [],
  })
})

test('os filtros só oferecem o que alguém tem', () => {
  // `p2` is not offered because nobody has it, and a company without a name gets a substitute
  // label.
  const opcoes = opcoesDosFiltros(pessoas, POSTOS, [{ id: 'c1', nome: 'Alfa' }], [{ id: 'e1', nome: '' }])
  expect(opcoes).toEqual({
    postos: [{ id: 'p1', nome: 'Sede' }],
    clientes: [{ id: 'c1', nome: 'Alfa' }],
    empresas: [{ id: 'e1', nome: 'Empresa sem nome' }],
    funcoes: [{ id: 'Porteira', nome: 'Porteira' }],
    situacoes: [{ id: 'Ativo', nome: 'Ativo' }],
  })
  expect(filtrarPessoas(pessoas, { ...FILTROS_VAZIOS, posto: 'p1', quem: 'colaborador' })).toEqual([ana])
  expect(filtrarPessoas(pessoas, { ...FILTROS_VAZIOS, quem: 'prestador' })).toEqual([])
})

test('o que se pode fazer com cada pessoa', () => {
  const chave = new Set([ana.conversaChave])
  const nenhuma = new Set<string>()
  expect(acaoDaPessoa(bia, nenhuma)).toMatchObject({ tipo: 'desligado', motivo: bia.semTelefone })
  // An existing conversation opens even for someone who wrote SAIR; the request only blocks
  // starting one.
  expect(acaoDaPessoa(ana, chave, chave)).toEqual({ tipo: 'abrir', conversaId: ana.conversaChave })
  expect(acaoDaPessoa(ana, nenhuma, chave)).toEqual({
    tipo: 'desligado',
    motivo: 'Escreveu SAIR: só volta a receber se ela mesma escrever VOLTAR.',
  })
  expect(acaoDaPessoa(ana, nenhuma)).toEqual({ tipo: 'comecar' })
  // A draw fixed at 0.999 makes the result predictable and pins the length at 20.
  expect(idAleatorio(() => 0.999)).toBe('9'.repeat(20))
})
