/*
 * Checks who a choice reaches and who a search finds, against one small fixed staff. Each case
 * changes only a few fields of ESCOLHA_VAZIA, and the cases without `modo` count on its default
 * being the choice by client.
 */
import { expect, test } from 'vitest'
import { buscarPessoas, ESCOLHA_VAZIA, type EscolhaDePessoas, type PessoaDaEscolha, pessoasDaEscolha } from './escolha'

const lotacao = (clienteId: string, postoId: string) => ({
  clienteId,
  postoId,
  clienteNome: `Cliente ${clienteId}`,
  postoNome: `Posto ${postoId}`,
})

/**
 * Zeca has only a main post; Bia has a second one under another client and a blank function; Élis
 * has no post or schedule and has already left.
 */
const QUADRO: PessoaDaEscolha[] = [
  {
    ficha: { id: 'zeca', nome: 'Zeca', cargo: 'Porteiro', empresaId: 'e1', matricula: '77' },
    principal: lotacao('c1', 'p1'),
    lotacoes: [],
    jornada: '12x36',
  },
  {
    ficha: { id: 'bia', nome: 'Bia', cargo: ' ', empresaId: 'e2', status: 'Férias' },
    principal: lotacao('c2', 'p3'),
    lotacoes: [lotacao('c2', 'p3'), lotacao('c1', 'p2')],
  },
  { ficha: { id: 'elis', nome: 'Élis', cargo: 'Porteiro', desligamentoEm: '2024-03-10' }, principal: null },
]
const REFINO = ESCOLHA_VAZIA.refino

// The reference day is fixed at five days after Élis leaves, so the result does not depend on when
// the tests run. Order counts too: Bia must precede Zeca, though the staff lists him first.
test.each<[string, Partial<EscolhaDePessoas>, string[]]>([
  ['cliente sem posto alcança qualquer posto dele', { clienteId: 'c1' }, ['bia', 'zeca']],
  ['cliente com posto, só quem está nele', { clienteId: 'c1', postoIds: ['p2'] }, ['bia']],
  ['nenhum cliente, ninguém', { clienteId: '' }, []],
  ['nenhum posto, ninguém', { modo: 'posto' }, []],
  ['postos de clientes diferentes', { modo: 'posto', postoIds: ['p1', 'p3'] }, ['bia', 'zeca']],
  ['todo o quadro, por nome', { modo: 'todos' }, ['bia', 'elis', 'zeca']],
  ['sem função escrita', { modo: 'todos', refino: { ...REFINO, funcao: 'Sem função' } }, ['bia']],
  ['sem escala escrita', { modo: 'todos', refino: { ...REFINO, jornada: 'Sem escala' } }, ['bia', 'elis']],
  ['de férias', { modo: 'todos', refino: { ...REFINO, situacao: 'Férias' } }, ['bia']],
  ['quem já saiu', { modo: 'todos', refino: { ...REFINO, situacao: 'Desligado' } }, ['elis']],
  ['à mão, o refino não vale', { modo: 'manual', ids: ['zeca'], refino: { ...REFINO, empresaId: 'e2' } }, ['zeca']],
])('%s', (_, escolha, ids) =>
  expect(pessoasDaEscolha(QUADRO, { ...ESCOLHA_VAZIA, ...escolha }, '2024-03-15').map(p => p.ficha.id)).toEqual(ids),
)

// Bia is found through her second post, and "elis" must match despite the accent.
test.each([
  ['77', ['zeca']],
  ['posto p2', ['bia']],
  ['elis', ['elis']],
])('a busca por %j acha %j', (busca, ids) => expect(buscarPessoas(QUADRO, busca).map(p => p.ficha.id)).toEqual(ids))
