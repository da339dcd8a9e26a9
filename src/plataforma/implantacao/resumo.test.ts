/*
 * Table-driven cases fix how an implantação's situation follows from the colours of its five areas
 * and from the working days without movement, and which next action and steps the team sees as a
 * result. A small builder turns a list of colours into a whole summary, and the current instant is
 * passed in as a constant, so no expected result depends on the day of the run. The remaining
 * cases cover how answers become display text and how a new company affects an area already
 * finished.
 */
import { expect, test } from 'vitest'
import { etapasDaImplantacao } from './acompanhar/etapas'
import { valorAoLadoDe, valorParaMostrar } from './acompanhar/valorParaMostrar'
import type { EstadoDaArea, LinkDaImplantacao, ResumoDaArea } from './colecoes'
import { listaRespondida } from './paraTestes'
import { resumirAreas } from './progresso'
import { proximaAcaoDaImplantacao, situacaoDaImplantacao } from './resumo'
import { type AreaDaImplantacao, areasDaImplantacao } from './tipos'

/**
 * Last movement falls on this Friday. Monday is one working day later and Wednesday three, exactly
 * the limit at which an open implantação counts as stalled.
 */
const SEXTA = '2026-08-28T15:00:00Z'
const SEGUNDA = '2026-08-31T15:00:00Z'
const QUARTA = '2026-09-02T15:00:00Z'

/**
 * Colours go by position in areasDaImplantacao and a missing one becomes 'vermelho': ['amarelo']
 * gives a yellow 'empresas' and four red areas. The same respondidas count goes into all five.
 */
function implantacao(estados: EstadoDaArea[], respondidas = 0, situacao: 'aberta' | 'encerrada' = 'aberta') {
  const areas = areasDaImplantacao.map(({ id }, i) => [id, { estado: estados[i] ?? 'vermelho', respondidas }])
  return {
    situacao,
    andouEm: SEXTA,
    setores: Object.fromEntries(areas) as Record<AreaDaImplantacao, ResumoDaArea>,
  }
}
const azuis = (n: number): EstadoDaArea[] => Array(n).fill('azul')

// Several rows pin precedence, not just wording: two green areas on Wednesday are 'parada', yet
// the action is to check them, and five blue areas on that same day are 'concluida' rather than
// 'parada'.
test.each([
  ['mal começou', implantacao([]), SEGUNDA, 'andamento', 'Mandar os links'],
  ['ninguém respondeu', implantacao([]), QUARTA, 'parada', 'Cobrar a primeira resposta'],
  ['respondendo', implantacao(['amarelo'], 2), SEGUNDA, 'andamento', 'O cliente está respondendo'],
  ['parou no meio', implantacao(['amarelo'], 2), QUARTA, 'parada', 'Cobrar o cliente'],
  ['duas terminadas', implantacao(['verde', 'verde'], 2), QUARTA, 'parada', 'Conferir 2 áreas'],
  ['falta uma', implantacao([...azuis(4), 'verde'], 2), SEGUNDA, 'andamento', 'Conferir Operação'],
  ['tudo conferido', implantacao(azuis(5), 2), QUARTA, 'concluida', 'Mandar o termo'],
  ['encerrada', implantacao(azuis(5), 2, 'encerrada'), QUARTA, 'encerrada', 'Encerrada'],
] as const)('a situação e o que fazer: %s', (_, resumo, agora, situacao, acao) => {
  expect(situacaoDaImplantacao(resumo, agora)).toBe(situacao)
  expect(proximaAcaoDaImplantacao(resumo, agora)).toBe(acao)
})

/**
 * One item awaiting a decision. Passing this object twice below is what produces "2 esperam
 * decisão".
 */
const aguardando = { itens: [{ campo: 'nome', rotulo: 'Nome', situacao: 'aguardando' as const }] }
/**
 * A single 'unificado' link counts as a responsible person for all five areas. It is valid until
 * Wednesday and the steps are computed on Monday, so only revokedEm set in the next case makes it
 * stop counting.
 */
const LINK: LinkDaImplantacao = {
  id: 'x',
  orgId: 'x',
  setor: 'unificado',
  responsavel: { nome: 'Ana', email: 'ana@x.com', whatsapp: '' },
  contatos: [],
  acessoDoCodigo: { modo: 'lista', emails: [] },
  valeAte: QUARTA,
  revogadoEm: null,
}

test.each([
  ['sem nada', {}, [], [], ['atual 0 de 5 áreas com responsável', 'depois 0 de 5 terminadas']],
  ['com o link único', {}, [LINK], [], ['feita 5 de 5 áreas com responsável', 'atual 0 de 5 terminadas']],
  ['com o link revogado', {}, [{ ...LINK, revogadoEm: SEXTA }], [], ['atual 0 de 5 áreas com responsável']],
  [
    'quatro conferidas',
    implantacao([...azuis(4), 'verde']),
    [],
    [],
    ['feita', 'feita', 'atual 4 de 5 conferidas', 'depois nada esperando decisão', 'depois depois das cinco áreas'],
  ],
  [
    'duas decisões por tomar',
    implantacao(azuis(5)),
    [],
    [aguardando, aguardando],
    ['feita', 'feita', 'feita', 'atual 2 esperam decisão', 'depois pronto para mandar'],
  ],
] as const)('as etapas %s', (_, resumo, links, aplicacoes, esperadas) => {
  // The spread comes last so that a full summary replaces the default; the {} cases run with no
  // setores at all, which must read as zero areas finished.
  const etapas = etapasDaImplantacao({ resumo: { situacao: 'aberta', ...resumo }, links, aplicacoes, agora: SEGUNDA })
  expect(etapas).toHaveLength(5)
  // Only the listed steps are compared, by substring, so a bare 'feita' checks the state and
  // leaves the detail free.
  for (const [i, esperada] of esperadas.entries())
    expect(`${etapas[i]!.estado} ${etapas[i]!.detalhe}`).toContain(esperada)
})

// The field name matters as much as the value: 150_000 under a name ending in Centavos is shown as
// R$ 1.500,00, while 1.5 under 'fap' stays a plain number. An empty object inside a list still
// holds its place as "…".
test.each([
  [null, '', 'vazio'],
  [[], '', 'vazio'],
  [false, '', 'Não'],
  [150_000, 'salarioBaseCentavos', 'R$ 1.500,00'],
  [1.5, 'fap', '1,5'],
  ['2025-01-31', '', '31/01/2025'],
  [[{ nome: 'Ana' }, { email: 'b@x.com' }, {}, 'c'], '', 'Ana, b@x.com, …, c'],
  [{ uf: 'RJ', municipio: 'Niterói' }, '', 'Niterói'],
  [{ valorCentavos: 100, em: '2026-08-01', x: '', y: [] }, '', 'valorCentavos: R$ 1,00 · em: 01/08/2026'],
  [{ aPartirDe: '2026-12', adiantamento: { dia: 20 } }, 'diasDePagamento.a', 'adiantamento: dia 20'],
  [{}, '', '…'],
])('mostra %j como %s%s', (valor, campo, texto) => expect(valorParaMostrar(valor, campo)).toBe(texto))

test('dois endereços da mesma cidade mostram o que os separa', () => {
  const casa = { municipio: 'Recife', logradouro: 'Rua A', numero: '10' }
  const loja = { ...casa, logradouro: 'Rua B' }
  // Only the differing street goes in brackets; the number, 10 in both, is left out.
  expect([valorAoLadoDe(casa, loja), valorAoLadoDe(loja, casa)]).toEqual(['Recife (Rua A)', 'Recife (Rua B)'])
})

test('uma empresa nova no grupo reabre a área de quem a tinha terminado sem ela, menos a já conferida', () => {
  const em = '2026-12-01T12:00:00Z'
  // Every company gets the same CNPJ, so only the ids tell them apart.
  const empresas = (...ids: string[]) => ({
    valor: listaRespondida(Object.fromEntries(ids.map(id => [id, { nome: id, cnpj: '11222333000181' }]))),
    naoSei: false,
  })
  const contador = { valor: { forma: 'unica', valores: { nome: 'Rui', email: 'rui@x.com' } }, naoSei: false } as const
  // Answered per company, and only for 'a'. Adding 'b' to the group is therefore enough to leave
  // this question incomplete.
  const tributos = { valor: { forma: 'porEmpresa', porEmpresa: { a: { regime: 'real' } } }, naoSei: false } as const
  const fiscal = (conferidoEm: string | null, ...ids: string[]) => {
    const respostas = new Map(Object.entries({ empresas: empresas(...ids), contador, tributos }))
    return resumirAreas(respostas, { fiscal: { concluidoEm: em, conferidoEm } as ResumoDaArea }).setores.fiscal
  }
  expect(fiscal(null, 'a')).toMatchObject({ estado: 'verde', faltam: [] })
  expect(fiscal(null, 'a', 'b')).toMatchObject({ estado: 'amarelo', concluidoEm: null, faltam: ['tributos'] })
  // Same gap as in the line above, but with conferidoEm filled the area stays blue and keeps its
  // completion date.
  expect(fiscal(em, 'a', 'b')).toMatchObject({ estado: 'azul', concluidoEm: em })
})
