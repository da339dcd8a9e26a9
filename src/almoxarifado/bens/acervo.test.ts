/*
 * Checks how the asset collection is filtered, selected, totalled, costed and printed. Most tests
 * read the same six-item ACERVO, so a new item or a changed field there shifts several expected
 * lists and counts at once. The clock is a fixed instant handed to the functions, directly or
 * inside ctx, which keeps ages in days and expiry results stable.
 */
import { expect, test } from 'vitest'
import type { Ativo, EventoDoAtivo } from '../tipos'
import type { ContextoDosAlertas } from './alertas'
import { conselhoDeTroca, custoDoBem, resumoDoCusto } from './custoDoBem'
import { contarFiltrosAtivos, type FiltrosDoPatrimonio, filtrarAtivos, recorteDaSelecao } from './filtrarAtivos'
import { papelDaFichaDoBem, papelDaPosicao } from './papeisDoPatrimonio'
import { agruparAtivos, resumoDoPatrimonio } from './resumoDoPatrimonio'

const AGORA = Date.parse('2026-03-10T18:00:00Z')
/**
 * Turns an age in days into an ISO instant: ha(40) is exactly 40 times 86,400,000 ms before AGORA.
 */
const ha = (dias: number) => new Date(AGORA - dias * 86_400_000).toISOString()
const ctx: ContextoDosAlertas = { agoraMs: AGORA, pessoasDesligadas: new Set(['ana']), vencimentosDe: () => [] }
/**
 * No estado is set by default, and the tests below expect such an asset to be treated as
 * available.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `PAT-${id}`,
  categoria: 'Rádio HT',
  derivadoEm: ha(0),
  vistoEm: ha(1),
  ...campos,
})

/**
 * Each item has only the fields that single it out. The item ana is held by the one person listed
 * in pessoasDesligadas and has a preventive interval with no service recorded.
 */
const ACERVO = [
  bem('nunca', { vistoEm: null, garantiaAte: '2026-03-01', especificacoes: { cor: 'Âmbar' } }),
  bem('velho', {
    vistoEm: ha(40),
    seguroAte: '2026-03-01',
    valorAquisicaoCentavos: 500,
    posseTipo: 'posto',
    posseId: 'p',
  }),
  bem('ana', { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana', preventivaCadaDias: 30 }),
  bem('sumiu', { estado: 'extraviado' }),
  bem('roubado', { estado: 'baixado', baixaMotivo: 'roubo', baixadoEm: ha(400) }),
  bem('quebrou', { estado: 'baixado', baixaMotivo: 'dano', baixadoEm: ha(4) }),
]

// Expected ids follow the order of ACERVO. The search ignores case, accents and outer spaces, so
// ambar finds Âmbar in the specifications. Seen 40 days ago, velho passes semConferir 30, while
// nunca, with no date, needs its own option. An expired seguro counts under vencendo but an
// expired garantia does not. The 12m loss filter drops roubado, written off 400 days ago.
test.each<[FiltrosDoPatrimonio, string]>([
  [{}, 'nunca velho ana sumiu roubado quebrou'],
  [{ busca: ' ambar ' }, 'nunca'],
  [{ semConferir: '30' }, 'velho'],
  [{ semConferir: 'nunca' }, 'nunca'],
  [{ vencendo: 'vencido' }, 'velho'],
  [{ garantia: 'vencida' }, 'nunca'],
  [{ naoBaixado: true, somenteDesligados: true }, 'ana'],
  [{ termo: 'sem' }, 'ana'],
  [{ preventivaAtrasada: true }, 'ana'],
  [{ postoId: 'p', valorMin: 500 }, 'velho'],
  [{ perda: 'tudo' }, 'sumiu roubado'],
  [{ perda: '12m' }, 'sumiu'],
  [{ naoBaixado: true, faltando: 'valor', estado: 'disponivel' }, 'nunca ana'],
])('o filtro %o deixa %s', (filtros, ids) => {
  expect(
    filtrarAtivos(ACERVO, filtros, ctx)
      .map(({ id }) => id)
      .join(' '),
  ).toBe(ids)
})

test('o que a lista já traz posto não conta como filtro', () => {
  expect(contarFiltrosAtivos({ naoBaixado: true, preventivaAtrasada: true, busca: ' ' })).toBe(0)
  expect(contarFiltrosAtivos({ busca: 'x', valorMin: 0, valorMax: 9, perda: 'tudo', comAlerta: true })).toBe(4)
})

test('a ação vale para os escolhidos, os visíveis primeiro', () => {
  const [a, b, c] = ACERVO as [Ativo, Ativo, Ativo]
  // Here a is nunca and c is ana. Only c is visible, yet the chosen a still comes along after it;
  // with nothing chosen, the action covers what is visible.
  expect(recorteDaSelecao([a, b, c], [c], new Set(['nunca', 'ana']))).toEqual([c, a])
  expect(recorteDaSelecao([a, b, c], [c], new Set())).toEqual([c])
})

test('os números do acervo, e os grupos do maior para o menor', () => {
  // Written-off assets stay out of total, so the percentage is over 4: three were seen within 90
  // days and nunca was not, which gives 75.
  expect(resumoDoPatrimonio(ACERVO, ctx)).toMatchObject({
    total: 4,
    baixados: 2,
    comPessoa: 1,
    semTermo: 1,
    comDesligado: 1,
    extraviados: 1,
    semConferir90: 1,
    pctConferido90: 75,
    preventivaAtrasada: 1,
    valorTotalCentavos: 500,
  })
  // From index 4 on, both assets are written off, so there is nothing to divide by and the result
  // is null instead of 0.
  expect(resumoDoPatrimonio(ACERVO.slice(4), ctx).pctConferido90).toBeNull()
  const grupos = agruparAtivos(ACERVO, 'estado', { clientes: new Map() })
  expect(grupos.map(({ grupo, itens }) => `${grupo} ${itens.length}`)).toEqual([
    'Disponível 3',
    'Baixado 2',
    'Extraviado 1',
  ])
})

// The value of 1000.00 falls evenly over 60 months and only whole months count: 914 days make 30
// months and half the value, 913 days make 29 and 483.33. At 65 months the loss stops at the full
// value, and a purchase date in the future yields no figures.
test.each([
  [914, 30, 500_00, 500_00],
  [913, 29, 483_33, 516_67],
  [2000, 65, 1000_00, 0],
  [-3, undefined, undefined, undefined],
])('um rádio comprado há %i dias', (dias, mesesDeUso, depreciadoCentavos, valorContabilCentavos) => {
  const radio = bem('r', { valorAquisicaoCentavos: 1000_00, dataAquisicao: ha(dias).slice(0, 10) })
  const custo = custoDoBem(radio, AGORA)
  expect([custo.mesesDeUso, custo.depreciadoCentavos, custo.valorContabilCentavos]).toEqual([
    mesesDeUso,
    depreciadoCentavos,
    valorContabilCentavos,
  ])
})

test('o custo da carteira não conta o que se baixou, e o conserto caro pede troca', () => {
  expect(resumoDoCusto(ACERVO, AGORA)).toMatchObject({ bens: 4, aquisicaoCentavos: 500, semValor: 3, semData: 4 })
  // The default of 1 centavo means the purchase value is known; with 0 there is no advice even at
  // 100 percent.
  const conselho = (pctManutencao: number, totalmenteDepreciado = false, aquisicaoCentavos = 1) =>
    conselhoDeTroca({ pctManutencao, totalmenteDepreciado, aquisicaoCentavos })
  // Comparing the first 12 characters tells which advice was picked without fixing its full
  // wording. At 35 percent, only a fully depreciated asset gets one.
  expect([conselho(100), conselho(35, true), conselho(50)].map(frase => frase?.slice(0, 12))).toEqual([
    'Já se gastou',
    'Bem já total',
    'Metade do va',
  ])
  expect([conselho(35), conselho(100, true, 0)]).toEqual([null, null])
})

const marca = { empresa: 'Alfa' } as never
/**
 * Drops the head and strips real tags. Escaped text such as &lt;b&gt; has no angle brackets and
 * survives, which is what lets the next test see the escaping.
 */
const textoDe = (html: string) => html.slice(html.indexOf('<body')).replace(/<[^>]+>/g, ' ')

test('a posição cita os doze primeiros que pedem providência, e escapa o que alguém digitou', () => {
  // Fourteen lost assets against a limit of twelve leave the 2 announced at the end of the list.
  const perdidos = Array.from({ length: 14 }, (_, i) => bem(`${i}`, { estado: 'extraviado', marca: '<b>Sul' }))
  const texto = textoDe(papelDaPosicao({ ativos: perdidos, ctx, nomes: { clientes: new Map() }, marca }))
  expect(texto).toContain('14 item(ns) pedindo providência:')
  expect(texto).toContain('… e mais 2.')
  expect(texto).toContain('&lt;b&gt;Sul')
  const baixados = textoDe(papelDaPosicao({ ativos: ACERVO.slice(4), ctx, nomes: { clientes: new Map() }, marca }))
  expect(baixados).toContain('nenhum bem ativo neste recorte')
})

test('a ficha conta a história do bem, sem o que se estornou', () => {
  // Overrides are spread last, so an event can point to another asset; the cast allows leaving out
  // fields the sheet does not need here.
  const evento = (id: string, mais: Partial<EventoDoAtivo>) =>
    ({ id, ativoId: 'ana', quando: ha(1), registradoPorNome: 'Léo', ...mais }) as EventoDoAtivo
  // Event 3 reverses event 2, so the reason engano must not be printed. Event 4 belongs to another
  // asset and must not bring a Baixa into this history.
  const eventos = [
    evento('1', { tipo: 'entrega', destino: { tipo: 'pessoa', id: 'ana', nome: 'Ana' } }),
    evento('2', { tipo: 'ocorrencia', motivo: 'engano' }),
    evento('3', { tipo: 'estorno', estornaEventoId: '2' }),
    evento('4', { tipo: 'baixa', ativoId: 'outro' }),
  ]
  const ativo = { ...ACERVO[2]!, numeroLinha: '11 9999', operadora: 'Sul' }
  const texto = textoDe(papelDaFichaDoBem({ ativo, eventos, ctx, marca }))
  expect(texto).toContain('11 9999 (Sul)')
  expect(texto).toContain('Entrega')
  expect(texto).not.toContain('engano')
  expect(texto).not.toContain('Baixa')
})
