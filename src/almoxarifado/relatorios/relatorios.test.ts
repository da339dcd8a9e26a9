/*
 * Runs the reports over one small warehouse: items, balances and three documents go through the
 * functions that derive lines and holdings, and the reports are compared mainly by the text of
 * their cells. DADOS is the shared base, and emTexto builds a report from it with a few fields
 * replaced. Other tests cover the expiry window, the paper and the CSV formats. Since the data is
 * shared, changing one document moves the expected numbers of several tests.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { linhasDoRelatorio } from '../dados/linhasDoRelatorio'
import { posseComPostos } from '../dados/quemTemOQue'
import { montarPosse } from '../saldos/posseGuardada'
import type {
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  MovimentoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { CATALOGO, recorteInicial } from './catalogo'
import { construirRelatorio } from './construirRelatorio'
import { cabeNaJanela } from './construtores/validades'
import { nomeDeArquivoDoRelatorio, numeroParaCsv, reaisParaCsv } from './csvDoRelatorio'
import { descreverFiltros } from './descricaoDosFiltros'
import type { DadosDosRelatorios, IdDoRelatorio, RecorteDoRelatorio } from './modelo'
import { papelDoRelatorio } from './papelDoRelatorio'

const HOJE = '2026-04-30'
/**
 * Sizes 2 and 10 show whether the order is numeric, as text order would put 10 first. radio has no
 * category.
 */
const ITENS: ItemDoAlmoxarifado[] = [
  { id: 'bota', nome: 'Bota', categoria: 'epi', natureza: 'pessoal', unidade: 'par', minimo: 5, grade: ['2', '10'] },
  { id: 'radio', nome: 'Rádio', natureza: 'emprestimo' },
  { id: 'pano', nome: 'Pano', natureza: 'consumo', categoria: 'limpeza' },
]
/**
 * Size 2 of bota has a reservation and no stock, a case that must still appear in today's
 * position. pano has no balance at all.
 */
const SALDOS: SaldoDoAlmoxarifado[] = [
  {
    id: 'bota',
    custoMedioCentavos: 5_000,
    porLocal: { central: { 10: { saldo: 3, reservado: 0 }, 2: { saldo: 0, reservado: 2 } } },
  },
  { id: 'radio', custoMedioCentavos: 90_000, porLocal: { central: { unico: { saldo: 1, reservado: 0 } } } },
]
/**
 * By default an outgoing document from central to Ana, at Portaria; the ones below change only
 * what differs.
 */
const documento = (id: string, outros: Partial<DocumentoDoAlmoxarifado>): DocumentoDoAlmoxarifado => ({
  id,
  numero: id,
  tipo: 'saida',
  quando: '2026-04-10T10:00:00.000-03:00',
  localId: 'central',
  chaveIdempotencia: id,
  criadoPor: { uid: 'u', nome: 'Bia' },
  destino: { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana', postoId: 'portaria', postoNome: 'Portaria' },
  linhas: [],
  ...outros,
})
/**
 * Ana takes a radio and two pairs of boots and brings both pairs back, one good and one damaged.
 * d3 goes to a sector, with no post and no cost, to feed the cases of absent data.
 */
const DOCUMENTOS = [
  documento('d1', {
    linhas: [
      {
        itemId: 'radio',
        natureza: 'emprestimo',
        tamanho: null,
        quantidade: 1,
        custoMedioCentavos: 90_000,
        devolverAte: '2026-04-20',
      },
      { itemId: 'bota', natureza: 'pessoal', tamanho: '10', quantidade: 2, custoMedioCentavos: 5_000 },
    ],
  }),
  documento('d2', {
    tipo: 'devolucao',
    linhas: [
      { itemId: 'bota', tamanho: '10', quantidade: 1, estado: 'bom' },
      { itemId: 'bota', tamanho: '10', quantidade: 1, estado: 'danificado' },
    ],
  }),
  documento('d3', {
    destino: { tipo: 'setor', nome: 'Escritório' },
    linhas: [{ itemId: 'pano', natureza: 'consumo', tamanho: null, quantidade: 4 }],
  }),
]
const itensPorId = mapaPorId(ITENS)
const saldos = mapaPorId(SALDOS)
const para = { itensPorId, saldos, lugares: { postoPorId: new Map(), clientePorId: new Map() } }
const linhas = linhasDoRelatorio(DOCUMENTOS, para)
const DADOS: DadosDosRelatorios = {
  hoje: HOJE,
  itens: ITENS,
  itensPorId,
  saldos,
  locais: [{ id: 'central', nome: 'Almoxarifado central', tipo: 'almoxarifado' }],
  movimentosDepois: [],
  documentosDoPeriodo: DOCUMENTOS,
  linhasDoPeriodo: linhas,
  linhasDoAno: linhas,
  posse: posseComPostos([montarPosse(DOCUMENTOS.slice(0, 2), { tipo: 'pessoa', id: 'ana' }, HOJE)!], HOJE, para),
  notaDaPosse: '',
  consumo: new Map(),
  veValores: true,
}

/**
 * data is set to HOJE before the test's own fields are spread, so a test can still replace it.
 */
function emTexto(
  id: IdDoRelatorio,
  recorte: Partial<RecorteDoRelatorio> = {},
  dados: Partial<DadosDosRelatorios> = {},
) {
  const resultado = construirRelatorio[id](
    { ...recorteInicial(id, new URLSearchParams()), data: HOJE, ...recorte },
    { ...DADOS, ...dados },
  )
  // Picks columns by title, in the order asked. Non-breaking spaces become ordinary ones so the
  // expected strings can be typed normally; a title that is not found gives undefined.
  const escolher = (...titulos: string[]) =>
    resultado.linhas.map(linha =>
      titulos.map(titulo =>
        resultado.colunas
          .find(coluna => coluna.titulo === titulo)
          ?.texto(linha)
          .replaceAll('\u00a0', ' '),
      ),
    )
  return { ...resultado, escolher }
}

test('a posição de hoje guarda o que só está reservado, e diz o mínimo uma vez por item', () => {
  // Size 2 has 0 in stock and 2 reserved, hence -2. The minimum of 5 belongs to the item and shows
  // on its first row only. 3 pairs at 5,000 centavos make R$ 150,00.
  expect(emTexto('posicao').escolher('Item', 'Tamanho', 'Saldo', 'Disponível', 'Mínimo do item', 'Valor')).toEqual([
    ['Bota', '2', '0 pares', '-2', '5', '—'],
    ['Bota', '10', '3 pares', '3', '—', 'R$ 150,00'],
    ['Rádio', '—', '1 un', '1', '—', 'R$ 900,00'],
  ])
})

test('a posição de um dia desfaz só o que veio depois dele', () => {
  const movimento = (quando: string, itemId: string, delta: number) =>
    ({
      quando: `${quando}T10:00:00.000-03:00`,
      itemId,
      delta,
      localId: 'central',
      tamanho: null,
    }) as MovimentoDoAlmoxarifado
  const passada = emTexto(
    'posicao',
    { data: '2026-04-10' },
    {
      movimentosDepois: [
        movimento('2026-04-10', 'radio', 5),
        movimento('2026-04-11', 'radio', -1),
        movimento('2026-04-12', 'pano', -4),
      ],
    },
  )
  // The movement of the 10th itself stays. Undoing the later ones takes the radio from 1 to 2 and
  // pano from 0 to 4; the size that had only a reservation is gone.
  expect(passada.escolher('Item', 'Saldo em 10/04/2026')).toEqual([
    ['Bota', '3 pares'],
    ['Pano', '4 un'],
    ['Rádio', '2 un'],
  ])
  expect(passada.notas[0]).toContain('menos 2 movimentos lançados depois dessa data')
})

test('o consumo desconta só o que voltou bom; sem o detalhe, as unidades só servem para comparar', () => {
  const porPosto = emTexto('consumo')
  // At Portaria 1 radio and 2 pairs went out, 3 in all, and only the good pair comes off, leaving
  // 2. In value that is 900 + 50 = 950, as the damaged pair still counts as consumed. pano has no
  // cost, so its 4 units are worth 0.
  expect(porPosto.escolher('Posto', 'Documentos', 'Saiu', 'Consumo líquido', 'Valor líquido')).toEqual([
    ['Portaria', '2', '3', '2', 'R$ 950,00'],
    ['Sem posto', '1', '4', '4', 'R$ 0,00'],
  ])
  expect(porPosto.colunas.find(({ id }) => id === 'saiu')?.total).toBe('7')
  expect(porPosto.notas.at(-1)).toContain('1 linha não tem custo registrado')
  const detalhado = emTexto('consumo', { detalhar: true })
  expect(detalhado.escolher('Posto', 'Item', 'Consumo líquido')).toContainEqual(['Portaria', 'Bota', '1 par'])
  // The column that adds up to 3 + 4 = 7 by post carries no total once detailed by item.
  expect(detalhado.colunas.find(({ id }) => id === 'saiu')?.total).toBeUndefined()
})

test('quem leva 90% do valor é A, e o seguinte, B', () => {
  const curva = emTexto('abc')
  // The radio is 90,000 of 100,000 centavos. The other 10,000 are both pairs of boots, so this
  // report does not deduct the one returned in good state; pano is outside the curve for lack of
  // cost.
  expect(curva.escolher('#', 'Item', 'Classe', 'Acumulado')).toEqual([
    ['1', 'Rádio', 'A', '90%'],
    ['2', 'Bota', 'B', '100%'],
  ])
  expect(curva.notas[1]).toMatch(/^1 item saiu sem custo/)
})

test('na rua está o que ainda não voltou, com o atraso de hoje', () => {
  // Due on the 20th and read on the 30th, the radio is 10 days late. The boots are absent because
  // both pairs came back, the damaged one included.
  expect(emTexto('na-rua').escolher('Com quem / onde', 'Item', 'Com ele / no posto', 'Situação')).toEqual([
    ['Ana (pessoa)', 'Rádio', '1 un', 'Atrasado (10 dias)'],
  ])
})

test('quem não vê valores tem os mesmos relatórios, sem um real', () => {
  for (const { id } of CATALOGO) {
    // These two filters are opened so that they do not hide rows whose cells should be checked.
    const {
      resumo,
      colunas,
      linhas: todas,
    } = emTexto(id, { soComprar: false, janelaValidade: 'todos' }, { veValores: false })
    expect(
      JSON.stringify([resumo, colunas, todas.map(linha => colunas.map(coluna => coluna.texto(linha)))]),
    ).not.toContain('R$')
  }
})

test.each([
  [null, '90', false],
  [null, 'todos', true],
  [-1, 'vencidos', true],
  [0, 'vencidos', false],
  [-400, '30', true],
  [30, '30', true],
  [31, '30', false],
] as const)('a %s dias do vencimento, na janela "%s": %s', (dias, janela, cabe) => {
  expect(cabeNaJanela(dias, janela)).toBe(cabe)
})

test('o papel traz os filtros e o total, e se deita com oito colunas', () => {
  const { colunas, linhas: daPosicao, resumo, notas } = emTexto('posicao')
  const recorte = { ...recorteInicial('posicao', new URLSearchParams('local=central')), busca: ' bota ' }
  // String returns the id itself, which is enough here because only the local is looked up by
  // name.
  const nomes = { hoje: HOJE, locais: DADOS.locais, cliente: String, posto: String, pessoa: String, usuario: String }
  // The search comes out trimmed, and the date and local precede it although busca is first in the
  // list of keys.
  const filtros = descreverFiltros(['busca', 'data', 'local'], { ...recorte, data: '2026-04-01' }, nomes)
  expect(filtros).toEqual(['Posição em 01/04/2026', 'Almoxarifado: Almoxarifado central', 'Busca: "bota"'])
  const papel = (quantas: number) =>
    papelDoRelatorio({
      titulo: 'Posição',
      marca: { empresa: 'Vigia' },
      colunas: colunas.slice(0, quantas),
      linhas: daPosicao,
      resumo,
      notas,
      filtros,
      explicacao: '',
      emitidoPor: 'Ana',
    })
  expect(papel(10)).toContain('A4 landscape')
  // R$ 150,00 and R$ 900,00 added up, in the bold of the total row.
  expect(papel(10).replaceAll('\u00a0', ' ')).toContain('<b>R$ 1.050,00</b>')
  expect(papel(7)).not.toContain('A4 landscape')
})

test('os números vão para a planilha com vírgula, e o arquivo sem acentos', () => {
  // null becomes an empty cell, not 0, and reaisParaCsv takes centavos: 150 is written 1,50.
  expect([numeroParaCsv(1.5), numeroParaCsv(2), numeroParaCsv(null), reaisParaCsv(150), reaisParaCsv(null)]).toEqual([
    '1,5',
    '2',
    '',
    '1,50',
    '',
  ])
  expect(nomeDeArquivoDoRelatorio('Posição por item', '2026-01-31')).toBe('posicao-por-item-2026-01-31')
})
