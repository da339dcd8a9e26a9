/*
 * Holds the list's calculations to exact results without rendering any screen. Five fichas are
 * turned into pessoas once, as seen on the fixed day HOJE, and the tests for chips, search,
 * filters and ordering read that same array, so changing one ficha can move the expected values of
 * several tests. The cases for length of service, selection, salary proposals and unread lotações
 * bring their own input.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { propostasDeSalarioDoCargo } from './acoesEmMassa'
import { alternarVisiveis } from './estadoDaLista'
import { filtrarPessoas, ordenarPessoas, procuradorDePessoas, SEM_FILTRO } from './filtrarPessoas'
import { contarChips, montarPessoasDaLista } from './pessoasDaLista'
import { tempoDeCasa } from './tempoDeCasa'

/**
 * The dates in the fichas are chosen around this day, so moving it changes who counts as gone and
 * which documents have expired.
 */
const HOJE = '2024-03-15'

// Months count only when complete: from 2023-01-31 to 2024-01-30 is 12 months less one, because
// day 30 comes before day 31. From 2021-02-10 the sum is 36 + 1 = 37 months, hence 3 years and 1
// month. A zero remainder is left out, and an empty date gives empty text.
test.each([
  ['2024-04-02', HOJE, 'começa em 02/04/2024'],
  [HOJE, HOJE, 'desde hoje'],
  ['2024-03-14', HOJE, '1 dia'],
  ['2023-01-01', '2024-01-31', '1 ano'],
  ['2023-01-31', '2024-01-30', '11 meses'],
  ['2021-02-10', HOJE, '3 anos e 1 mês'],
  ['', HOJE, ''],
])('de %s até %s: "%s"', (admissao, hoje, texto) => expect(tempoDeCasa(admissao, hoje)).toBe(texto))

const ficha = (id: string, nome: string, outros: Partial<Funcionario> = {}): Funcionario => ({ id, nome, ...outros })
/**
 * Bia's ASO expired one day before HOJE. Caio still has days to work, Davi's last day has passed
 * without his status saying so, and Eva is already Desligado.
 */
const fichas = [
  ficha('ana', 'Ana Lima', { usaPontoFacial: true, cpf: '529.982.247-25', cargo: 'Vigilante' }),
  ficha('bia', 'Bia Reis', { usaPontoFacial: true, asoValidade: '2024-03-14', cargo: 'ASG' }),
  ficha('caio', 'Caio Ana', { status: 'Férias', desligamentoEm: '2024-03-20' }),
  ficha('davi', 'Davi Lima', { desligamentoEm: '2024-03-10', asoValidade: '2024-03-01' }),
  ficha('eva', 'Eva Lima', { status: 'Desligado', desligamentoEm: '2024-01-10' }),
]
/**
 * Ana's inactive lotação comes first to show that it does not hide the valid one, which has no
 * status at all. Eva's is active, yet must be ignored because she has left.
 */
const pessoas = montarPessoasDaLista(
  {
    fichas,
    empresas: [],
    clientes: [{ id: 'c', nome: 'Shopping' }],
    postos: [{ id: 'p', nome: 'Portaria', clienteId: 'c' }],
    lotacoes: [
      { id: 'l1', funcionarioId: 'ana', postoId: 'p', status: 'Inativo' },
      { id: 'l2', funcionarioId: 'ana', postoId: 'p' },
      { id: 'l3', funcionarioId: 'eva', postoId: 'p', status: 'Ativo' },
    ],
    rostos: [{ id: 'r', funcionarioId: 'bia', ativo: true }],
    suspeitas: new Map(),
  },
  HOJE,
)
/**
 * Joining the ids checks membership and order in a single comparison.
 */
const ids = (lista: readonly { id: string }[]) => lista.map(({ id }) => id).join()

test('sem as lotações lidas não se diz que alguém está na reserva; sem os postos, vale o nome guardado', () => {
  const registros = {
    fichas: fichas.slice(0, 1),
    empresas: [],
    clientes: [],
    postos: [],
    rostos: [],
    suspeitas: new Map(),
  }
  // The posto is missing from postos, so only postoNome can supply the name.
  const lotacoes = [{ id: 'l', funcionarioId: 'ana', postoId: 'p', postoNome: 'Portaria' }]
  expect(montarPessoasDaLista({ ...registros, lotacoes: null }, HOJE)[0]?.posto).toBeNull()
  expect(montarPessoasDaLista({ ...registros, lotacoes }, HOJE)[0]?.posto).toBe('Portaria')
})

test('cada pessoa com o posto, o rosto, a saída e os documentos dela', () => {
  expect(
    pessoas.map(({ posto, cliente, rosto, saida, docVencido, desligada }) => [
      posto && `${posto}/${cliente}`,
      rosto,
      saida,
      docVencido,
      desligada,
    ]),
  ).toEqual([
    ['Portaria/Shopping', 'Pendente', null, false, false],
    ['', 'Cadastrado', null, true, false],
    ['', 'Não usa', '2024-03-20', false, false],
    ['', 'Não usa', '2024-03-10', false, false],
    ['', 'Não usa', null, false, true],
  ])
  // Quem já passou do último dia não está trabalhando hoje, mas a saída ainda pede alguém.
  expect(contarChips(pessoas, HOJE)).toEqual({ Ativo: 2, Férias: 1, Afastado: 0, aviso: 2, semRosto: 1 })
  // Antes de se lerem os rostos, não se sabe a quem faltam.
  const semRostos = pessoas.map(pessoa => ({ ...pessoa, rosto: null }))
  // One null rosto is enough to make the whole count null rather than zero.
  expect(contarChips(semRostos, HOJE).semRosto).toBeNull()
})

test('procura pelo nome, pelo CPF escrito de qualquer jeito e pelo posto; a ordem escolhida fica', () => {
  const daEquipe = filtrarPessoas(pessoas, SEM_FILTRO, HOJE)
  // "ana" is found in Ana Lima and also in Caio Ana. With false the result starts with Ana; with
  // true, below, the descending order survives the search.
  expect(ids(procuradorDePessoas(daEquipe)('ana', false))).toBe('ana,caio')
  const deTrasParaFrente = ordenarPessoas(daEquipe, { coluna: 'nome', direcao: 'decrescente' })
  expect(ids(procuradorDePessoas(deTrasParaFrente)('ana', true))).toBe('caio,ana')
  // Shopping is the client of Ana's posto, so this also covers names that come from other records.
  for (const busca of ['52998224725', '529.982.247-25', 'shopping'])
    expect(ids(procuradorDePessoas(daEquipe)(busca, false))).toBe('ana')
  expect(ids(filtrarPessoas(pessoas, { ...SEM_FILTRO, quadro: 'desligados' }, HOJE))).toBe('eva')
  // Caio also has an exit date, but it is after HOJE; only Davi's is already past.
  expect(ids(filtrarPessoas(pessoas, { ...SEM_FILTRO, quadro: 'saidas' }, HOJE))).toBe('davi')
  // ASG comes before Vigilante, and those without a cargo go last.
  expect(ids(ordenarPessoas(pessoas, { coluna: 'cargo', direcao: 'crescente' }))).toBe('bia,ana,caio,davi,eva')
})

test('selecionar todos mexe só nos visíveis', () => {
  // The hidden "x" survives both calls: the first completes the visible ones, and the second,
  // finding them all marked, unmarks just those.
  const comEscondida = alternarVisiveis(new Set(['x', 'a']), ['a', 'b'])
  expect([...comEscondida].sort()).toEqual(['a', 'b', 'x'])
  expect([...alternarVisiveis(comEscondida, ['a', 'b'])]).toEqual(['x'])
})

test('o salário do cargo vai só para quem não tem, e o resto diz por quê', () => {
  const cargos = [{ nome: 'Vigilante/Líder', salarioBaseCentavos: 250_000 }, { nome: 'ASG' }]
  // B already has a salary, G has left and H is a Freelancer, so these three appear in neither
  // result. A matches despite the missing slash, capital and accent, while F has a matching cargo
  // but is held back by the map of suspicious fichas.
  const { propostas, semProposta } = propostasDeSalarioDoCargo(
    [
      ficha('a', 'A', { cargo: 'vigilante lider' }),
      ficha('b', 'B', { cargo: 'Vigilante líder', salarioCentavos: 1 }),
      ficha('c', 'C', { cargo: 'ASG' }),
      ficha('d', 'D', { cargo: 'Piloto' }),
      ficha('e', 'E'),
      ficha('f', '1045', { cargo: 'Vigilante/Líder' }),
      ficha('g', 'G', { cargo: 'Vigilante/Líder', status: 'Desligado' }),
      ficha('h', 'H', { cargo: 'Vigilante/Líder', vinculo: 'Freelancer' }),
    ],
    cargos,
    new Map([['f', 'é um número']]),
  )
  expect(propostas.map(p => [p.funcionario.id, p.centavos])).toEqual([['a', 250_000]])
  expect(semProposta.map(p => [p.funcionario.id, p.motivo])).toEqual([
    ['c', 'cargo-sem-salario'],
    ['d', 'cargo-fora-da-lista'],
    ['e', 'sem-cargo'],
    ['f', 'cadastro-suspeito'],
  ])
})
