/*
 * Runs a small stock of four items through row building, filtering and CSV export. The same rows
 * feed many filters, so each fixture is shaped to separate one rule from another. The expected ids
 * are compared in order, which also checks the sorting.
 */
import { expect, test } from 'vitest'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'
import { type FiltroDosItens, filtrarItens, linhaDoItem, linhasDoCsvDeItens } from './linhaDoItem'

/**
 * A fixed day keeps the certificate cases stable: from here to 2027-01-05 there are nine days.
 */
const HOJE = '2026-12-27'
/**
 * The neutral filter; each case overrides only the fields it is about.
 */
const TODOS: FiltroDosItens = {
  cadastro: 'ativos',
  visao: '',
  categoria: '',
  natureza: '',
  situacao: '',
  ca: '',
  localId: '',
  busca: '',
}

/**
 * The boot has 789 in its name and the radio has it as a barcode, so one search can tell the two
 * matches apart.
 */
const ITENS: ItemDoAlmoxarifado[] = [
  { id: 'luva', nome: 'Luva', codigo: 'LV-1', categoria: 'epi', minimo: 10, unidade: 'par', grade: ['P', 'G'] },
  { id: 'bota', nome: 'Bota 789', categoria: 'epi', epi: epiAte('2027-01-05') },
  { id: 'radio', nome: 'Rádio', natureza: 'emprestimo', codigoBarras: '789' },
  { id: 'velho', nome: 'Velho', ativo: false },
]
/**
 * The glove totals 3.5, under its minimum of 10, with 3 reserved. The boot has no record here and
 * must count as zero.
 */
const SALDOS: Record<string, SaldoDoAlmoxarifado> = {
  luva: {
    id: 'luva',
    porLocal: { central: { P: { saldo: 2, reservado: 3 }, G: { saldo: 1.5, reservado: 0 } } },
    custoMedioCentavos: 333,
  },
  radio: { id: 'radio', porLocal: { norte: { unico: { saldo: 4, reservado: 0 } } } },
}

/**
 * Being a function declaration, it is hoisted and can be called by the item list above it.
 */
function epiAte(caValidade: string) {
  return { ca: '12345', caValidade, caConsultadoEm: null, vidaUtilDias: null }
}
/**
 * An empty localId is turned into undefined, so that the row adds up all locations.
 */
const achar = (filtro: Partial<FiltroDosItens>) =>
  filtrarItens(
    ITENS.map(item => linhaDoItem(item, SALDOS[item.id], filtro.localId || undefined, HOJE)),
    { ...TODOS, ...filtro },
  ).map(({ item }) => item.id)

test.each<[string, Partial<FiltroDosItens>, string[]]>([
  ['sem filtro, os ativos por nome', {}, ['bota', 'luva', 'radio']],
  ['só os desativados', { cadastro: 'desativados' }, ['velho']],
  ['abaixo do mínimo', { visao: 'abaixo' }, ['luva']],
  ['emprestáveis', { visao: 'emprestimo' }, ['radio']],
  ['sem natureza escrita, é de consumo', { natureza: 'consumo' }, ['bota', 'luva']],
  ['sem saldo', { situacao: 'zerado' }, ['bota']],
  ['o CA que vence em nove dias', { ca: 'atencao' }, ['bota']],
  ['num almoxarifado, só o que passou por ele', { localId: 'norte' }, ['radio']],
  ['mas a busca acha também os outros', { localId: 'norte', busca: 'luva' }, ['luva']],
  ['o código de barras exato vale mais que o nome', { busca: ' 789 ' }, ['radio']],
  ['pelo código', { busca: 'lv-1' }, ['luva']],
])('%s', (_, filtro, achados) => expect(achar(filtro)).toEqual(achados))

test('a planilha leva o que a lista mostra, e os valores só a quem os vê', () => {
  const linhas = [linhaDoItem(ITENS[0]!, SALDOS.luva, 'central', HOJE)]
  const locais = [localCentralDoAlmoxarifado]
  // The value is 3.5 × 333 = 1165.5 cents, rounded to 1166 and written as 11,66; available is 3.5
  // − 3 = 0.5.
  const [linha] = linhasDoCsvDeItens(linhas, { localId: 'central', locais, veValores: true })
  expect(linha).toMatchObject({
    Tamanhos: 'P G',
    Almoxarifado: 'Almoxarifado central',
    Saldo: '3,5',
    Disponível: '0,5',
    Máximo: '',
    Situação: 'Abaixo do mínimo',
    'Custo médio (R$)': '3,33',
    'Valor em estoque (R$)': '11,66',
  })
  const [semValores] = linhasDoCsvDeItens(linhas, { localId: '', locais, veValores: false })
  expect(semValores).toMatchObject({ Almoxarifado: 'Todos' })
  // The column must be absent, not merely blank.
  expect(semValores).not.toHaveProperty('Custo médio (R$)')
})
