// @vitest-environment happy-dom
import { bancoDeDados, colecaoPorCaminho, consulta, type Restricao } from '@nuvem/cliente/banco'
import { cleanup, render } from '@testing-library/react'
import type { FunctionComponent } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RespostaDosPrazos } from '@/cadastro/prazos/tiposDePrazo'
import { noPainel } from '../../quadro/paraTestes'
import { CartaoBateriaDosAparelhos } from '../plataforma/CartaoBateriaDosAparelhos'
import { CartaoCotaDeAprendiz } from './CartaoCotaDeAprendiz'
import { CartaoDocumentosVencidos } from './CartaoDocumentosVencidos'
import { CartaoExperienciaVencendo } from './CartaoExperienciaVencendo'
import { CartaoFerias } from './CartaoFerias'
import { CartaoForaHoje } from './CartaoForaHoje'
import { CartaoPedidosDoPortal } from './CartaoPedidosDoPortal'
import { CartaoPrazosDoDp } from './CartaoPrazosDoDp'

/**
 * vi.mock factories are moved above the imports, so the state they read has to be created by
 * vi.hoisted. Tests change these fields before rendering to choose what the cards receive.
 */
const mundo = vi.hoisted(() => ({
  lidas: {} as Record<string, object[]>,
  config: null as object | null,
  role: 'RH',
  prazos: { resposta: null, erro: '' } as { resposta: unknown; erro: string },
}))
vi.mock('@/data/leituras/ganchos', async original => ({
  ...(await original<object>()),
  // Rows are looked up by collection name only. The restrictions are checked for validity by
  // building a real query but are not applied to the rows, so fixtures must already hold what the
  // database would return.
  useColecaoConferida: (colecao: string, ...restricoes: Restricao[]) => {
    // A consulta que o banco não aceita derruba o cartão.
    consulta(colecaoPorCaminho(bancoDeDados, 'orgs/alfa/qualquer'), ...restricoes)
    return { data: mundo.lidas[colecao] ?? [], carregando: false, erro: null }
  },
  // The path is ignored: whatever document a card asks for, it gets the same mundo.config.
  useDoc: () => ({ data: mundo.config, carregando: false, erro: null }),
}))
vi.mock('@/sessao/contexto', async original => ({
  ...(await original<object>()),
  useAuth: () => ({ user: { uid: 'eu' }, role: mundo.role }),
}))
vi.mock('@/cadastro/prazos/usePrazosDoDp', () => ({ usePrazosDoDp: () => mundo.prazos }))

// prazos is not reset here, so a test that renders the deadlines card has to set it first.
beforeEach(() => {
  mundo.lidas = {}
  mundo.config = null
  mundo.role = 'RH'
})
afterEach(cleanup)

type Contexto = Parameters<typeof noPainel>[0]
/**
 * Returns the card's text with runs of whitespace collapsed. Neighbouring elements join without a
 * separator, which is why some expectations run two rows together.
 */
const ver = (Cartao: FunctionComponent, contexto: Contexto = {}) =>
  render(noPainel(contexto, <Cartao />)).container.textContent!.replace(/\s+/g, ' ')

const ana = { id: 'ana', nome: 'Ana', admissao: '2026-01-01' }

test('os prazos: sem a resposta do servidor não há número, e com ela há o que falta para os contar todos', () => {
  mundo.prazos = { resposta: null, erro: 'caiu' }
  expect(ver(CartaoPrazosDoDp)).toContain('Este bloco não mostra zero quando não sabe')
  // Zero counts plus a gap: the all-clear line and the missing-data line must appear together, so
  // a clean count is not mistaken for a complete one.
  const resposta: RespostaDosPrazos = {
    prazos: [],
    resumo: { vencidos: 0, vencendo: 0 },
    hoje: '2026-03-10',
    lacunas: [{ chave: 'x', frase: 'Falta a data do exame.', ondeResolver: 'Colaboradores' }],
  }
  mundo.prazos = { resposta, erro: '' }
  expect(ver(CartaoPrazosDoDp)).toMatch(
    /Nenhum prazo vencido nem vencendo\.Falta a data do exame\. — resolve-se em Col/,
  )
  const prazo = { situacao: 'vencendo', sobre: 'Ana', venceEm: '2026-03-12', frase: '' } as const
  // One deadline of each situation, matching the summary set below, since the card reads its
  // totals from the summary and its bars from this list.
  const prazos = [{ ...prazo, tipo: 'aso' } as const, { ...prazo, tipo: 'cat', situacao: 'vencido' } as const]
  mundo.prazos = { resposta: { ...resposta, prazos, resumo: { vencidos: 1, vencendo: 1 } }, erro: '' }
  // 45 days differs from the default of 30, so the footer has to name this window.
  mundo.config = { avisoAso: 45 }
  const texto = ver(CartaoPrazosDoDp)
  expect(texto).toContain('Prazos do DP — 1 vencido · 1 vencendo')
  expect(texto).toContain('fora do padrão: Exame ocupacional (ASO) em 45 dias (padrão 30)')
})

test('o exame vence para todos os que estão na casa; a carteira, só para o vigilante', () => {
  // Both dates fall one day before the panel's day, so they have just expired.
  const passou = { cnvValidade: '2026-03-09', asoValidade: '2026-03-09' }
  const texto = ver(CartaoDocumentosVencidos, {
    funcionarios: [
      { ...ana, ...passou, cargo: 'Vigilante líder' },
      { id: 'bia', nome: 'Bia', cargo: 'Copeira', ...passou },
      { id: 'caio', nome: 'Caio', cargo: 'Vigilante', ...passou, status: 'Desligado', desligamentoEm: '2026-03-01' },
    ],
  })
  // The three are Ana's licence, Ana's exam and Bia's exam. Bia's licence date is ignored because
  // she is a Copeira, and Caio is out altogether because he left on 2026-03-01.
  expect(texto).toContain('3 documentos vencidos')
  // Names are in alphabetical order, and Ana's licence comes before her exam because the stable
  // sort keeps the order in which the two lists were joined.
  expect(texto).toMatch(/Ana — carteira.*Ana — exame.*Bia — exame/)
  // Ana is the one: as a guard she has a licence date, but her record holds no date for the
  // refresher course.
  expect(texto).toContain('1 sem a data cadastrada')
})

test('fora hoje: diz que postos ficaram sem cobrir, e quem é de outra empresa só entra na nota', () => {
  const data = '2026-03-10'
  const ausencia = (id: string, funcionarioId: string) => ({ id, funcionarioId, status: 'Falta', data })
  const ocorrenciasDeHoje = [ausencia('1', 'ana'), ausencia('2', 'de-outra')]
  // Ties each person to one post: ana to doca, de-outra to cais, bia to loja.
  const escalas = Object.entries({ ana: 'doca', 'de-outra': 'cais', bia: 'loja' }).map(([funcionarioId, postoId]) => ({
    id: funcionarioId,
    funcionarioId,
    postoId,
  }))
  const contexto: Contexto = { funcionarios: [ana], escalas, ocorrenciasDeHoje, hoje: data }
  // Writes the day's vacancy summary with one open place in each given post.
  const comVaga = (...postos: string[]) => {
    const porPosto = postos.map(postoId => ({ postoId, nome: postoId, vagos: 1 }))
    mundo.lidas.escalas_resumos = [{ id: data, data, porPosto, totalVagos: postos.length }]
  }
  // Neither vacancy counts: cais belongs to someone outside the panel's employees, and bia, who
  // covers loja, is not absent.
  comVaga('cais', 'loja')
  expect(ver(CartaoForaHoje, contexto)).not.toContain('sem cobrir')
  // Only doca now links a vacancy to an absent employee of the panel, so three open posts still
  // give "1 posto".
  comVaga('doca', 'cais', 'loja')
  expect(ver(CartaoForaHoje, contexto)).toMatch(
    /^1 fora hoje.*1 posto ficou sem cobrir · 1 de outra empresa do grupo, fora deste filtro$/,
  )
  // With no employees in the panel the card renders nothing, not even the note about the other
  // company.
  expect(ver(CartaoForaHoje, { ...contexto, funcionarios: [] })).toBe('')
  // The reason for an absence sits in a separate collection keyed by the same id. RH sees it; with
  // the same data in place, Operacional must not.
  mundo.lidas.ocorrencias_detalhe = [{ id: '1', motivo: 'atestado' }]
  expect(ver(CartaoForaHoje, contexto)).toContain('Atestado médico')
  mundo.role = 'Operacional'
  expect(ver(CartaoForaHoje, contexto)).not.toContain('Atestado médico')

  mundo.role = 'RH'
  // 1,001 absences check that the total is not cut at a thousand. All belong to ana, so the card
  // counts the records here.
  const noRecesso = Array.from({ length: 1_001 }, (_, i) => ausencia(String(i), 'ana'))
  expect(ver(CartaoForaHoje, { ...contexto, ocorrenciasDeHoje: noRecesso })).toContain('1001 fora hoje')
})

test('a cota é por estabelecimento: com todas somadas, avisa; com uma, diz quem ficou sem empresa', () => {
  // Marks the Vigilante job as not counting towards the quota, which takes Bia out of the base.
  mundo.config = { cargos: [{ nome: 'Vigilante', contaNaCota: false }] }
  const funcionarios = [
    { ...ana, cargo: 'Copeira', empresaId: 'alfa' },
    { id: 'bia', nome: 'Bia', cargo: 'Vigilante', empresaId: 'alfa' },
    { id: 'caio', nome: 'Caio', cargo: 'Copeira' },
  ]
  const todas = ver(CartaoCotaDeAprendiz, { funcionarios })
  expect(todas).toContain('TODAS as empresas do grupo somadas')
  expect(todas).toContain('Fora da base: 1 pessoa em Vigilante')
  // Narrowed to alfa, the base is Ana alone: Bia is out by job, and Caio has no company on his
  // record, so he is reported apart instead of being dropped silently.
  const uma = ver(CartaoCotaDeAprendiz, { funcionarios, empresaDoRecorte: 'alfa' })
  expect(uma).toContain('base de 1')
  expect(uma).toContain('1 colaborador(es) sem empresa na ficha ficaram FORA desta conta')
})

test('os pedidos do portal: primeiro o urgente, sem os que esperam pela pessoa, e só para quem os vê', () => {
  // The id doubles as the person's name, so the expected text shows directly which request was
  // rendered.
  const pedido = (id: string, resto: object) => ({
    id,
    funcionarioId: 'ana',
    funcionarioNome: id,
    tipo: 'ferias',
    estado: 'enviado',
    aberto: true,
    criadoEm: '2026-03-01',
    ...resto,
  })
  // The overdue request comes first on purpose: the expected order only holds if the card sorts.
  // Parado is dropped for its state and Alheio for its employee, which leaves two.
  mundo.lidas.portal_pedidos = [
    pedido('Vencido', { prazoEm: '2026-03-09' }),
    pedido('Urgente', { urgente: true, prazoEm: '2026-03-10', estado: 'recebido' }),
    pedido('Parado', { estado: 'devolvido' }),
    pedido('Alheio', { funcionarioId: 'de-outra' }),
  ]
  const contexto: Contexto = { funcionarios: [ana] }
  const texto = ver(CartaoPedidosDoPortal, contexto)
  // Only Vencido is late; a request due on the panel's own day still reads "Vence hoje".
  expect(texto).toContain('Pedidos do portal · 2 abertos · 1 fora do prazo')
  expect(texto).toMatch(/Urgente · .* · urgente · Vence hojeVencido · .* · Venceu em 09\/03\/2026/)
  // Vencido is still 'enviado', while Urgente is already 'recebido' and no longer counts as
  // unopened.
  expect(texto).toContain('1 ainda não abertos por ninguém')
  // The rows stay in the mock, so the empty result comes from the role alone.
  mundo.role = 'Financeiro'
  expect(ver(CartaoPedidosDoPortal, contexto)).toBe('')
})

// Admission is 2026-01-01 and counts as day one, so 30 days end on 30/01. Day 69 is 10/03, the
// panel's day; 45 + 27 = 72 gives 13/03, three days ahead. 45 + 45 = 90 ends on 31/03, too far off
// to be listed. Someone who has left is not listed even though the term ran out.
test.each([
  [{ experienciaDias: 30 }, 'venceu em 30/01/2026'],
  [{ experienciaDias: 69 }, 'vence HOJE · ainda pode prorrogar'],
  [{ experienciaDias: 45, experienciaProrrogacaoDias: 27 }, 'vence em 13/03/2026 (3 dias)'],
  [{ experienciaDias: 45, experienciaProrrogacaoDias: 45 }, ''],
  [{}, 'a ficha não diz quantos dias dura'],
  [{ experienciaDias: 30, status: 'Desligado', desligamentoEm: '2026-01-30' }, ''],
])('uma experiência de %o: "%s"', (contrato, dito) => {
  // The panel's record carries the contract type but not its length; the length exists only in the
  // mocked 'funcionarios' collection, so the card has to join the two.
  const noQuadro = { ...ana, vinculo: 'CLT - Contrato Experiência' }
  mundo.lidas.funcionarios = [{ ...noQuadro, ...contrato }]
  const texto = ver(CartaoExperienciaVencendo, { funcionarios: [noQuadro] })
  if (dito) expect(texto).toContain(`Ana · ${dito}`)
  else expect(texto).toBe('')
})

test('férias: quem volta amanhã e quem sai em sete dias', () => {
  const ferias = (inicio: string, fim: string) => ({
    id: inicio,
    funcionarioId: 'ana',
    funcionarioNome: 'Ana',
    inicio,
    fim,
  })
  // The first ends on the panel's day, so the return is the day after, 11/03. A start on 17/03 is
  // exactly seven days ahead and counts; one on 18/03 is eight and does not.
  mundo.lidas.ferias = [
    ferias('2026-02-20', '2026-03-10'),
    ferias('2026-03-17', '2026-03-30'),
    ferias('2026-03-18', '2026-03-30'),
  ]
  const texto = ver(CartaoFerias, { funcionarios: [ana] })
  expect(texto).toContain('Férias · 1 fora hoje · 1 saindo')
  expect(texto).toContain('Ana · volta em 11/03/2026Ana · sai em 17/03/2026')
})

test('a bateria: o mais baixo primeiro, sem quem está no carregador nem os bloqueados', () => {
  const aparelho = (apelido: string, bateria?: number, resto: object = {}) => ({
    id: apelido,
    apelido,
    tipo: 'campo',
    modelo: 'Moto',
    bateria,
    bateriaEm: '2026-03-10T12:40:00Z',
    ...resto,
  })
  // Of the five, Bloqueado is not counted at all, which leaves four reporting a charge. Na tomada
  // is among those four but raises no warning while charging, and Cheio is well above the limits,
  // so two are low.
  mundo.lidas.aparelhos = [
    aparelho('Médio', 14),
    aparelho('Baixo', 4),
    aparelho('Na tomada', 3, { carregando: true }),
    aparelho('Bloqueado', 2, { bloqueado: true }),
    aparelho('Cheio', 90),
  ]
  const texto = ver(CartaoBateriaDosAparelhos)
  expect(texto).toContain('2 aparelho(s) com bateria baixa')
  expect(texto).toContain('Baixo · Moto — 4% · há 20 minMédio · Moto — 14%')
  expect(texto).toContain('2 de 4 aparelho(s) que informam carga · degraus deste ambiente: 30% / 15% / 5%')

  // With no battery value the device is still monitored, but the card must say that nobody reports
  // a charge instead of suggesting that all is well.
  mundo.lidas.aparelhos = [aparelho('iPhone')]
  expect(ver(CartaoBateriaDosAparelhos)).toContain('nenhum dos 1 aparelho(s) vigiado(s) informa a carga')
  mundo.config = { ativo: false }
  expect(ver(CartaoBateriaDosAparelhos)).toContain('os alertas de bateria estão DESLIGADOS')
})
