/*
 * Checks the import from the file to the database: reading the CSV, matching columns, judging the
 * rows and creating the assets in a test server. One small spreadsheet feeds many of the cases,
 * with a row for each outcome. The server is shared and nothing here empties it, so the tests that
 * write depend on their order: the first expects to find only its own assets, the later one counts
 * from what is already there.
 */
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Ativo, EventoDoAtivo } from '../../tipos'
import { analisarLinhas } from './analisarLinhas'
import { type ColunaLida, casarColunas } from './casarColunas'
import { importarBens } from './importarBens'
import { lerPlanilhaDeBens } from './lerPlanilhaDeBens'
import { unidadesDaCelula } from './unidadesDaCelula'

const { servidor } = await entrarNoAmbienteDeTeste()
const RAIZ = `orgs/${lerOrgIdAtual()}`

/** Como o Excel brasileiro salva um CSV. */
const emWindows1252 = (texto: string) =>
  new File([Uint8Array.from(texto, letra => letra.charCodeAt(0))], 'bens.csv', { type: 'text/csv' })

const CSV = `Relação de bens
Equipamento;Marca;Nº de série;Qtd;Valor;Data da compra;Posto
Câmera térmica;Flir;TT-9001;1;R$ 4.500,00;05/03/2024;
Rádio HT;Baofeng;AB-1234;3;350,5;;Portaria
Rádio HT;Baofeng;ab1234;1;;;
Rádio HT;;JA-0001;1;;;Garagem
Saco de lixo;;;10;;;
Geladeira;;X1;2,5;;;
;Sony;;1;;;
`
const postos = [{ id: 'p1', nome: 'Portaria' }]
/**
 * The serial has a space here and a hyphen in the sheet: both must give the same key.
 */
const acervo: Ativo[] = [{ id: 'a', patrimonio: 'PAT-0007', categoria: 'Rádio HT', serie: 'JA 0001' }]
/**
 * Has "Câmera" but not "Câmera térmica", which must not be matched by likeness.
 */
const tipos = ['Câmera', 'Rádio HT', 'Geladeira']

/**
 * Whatever comes in mais is spread last, so it overrides the shared lists.
 */
async function analisar(mais: object = {}) {
  const { linhas, numeros, colunas } = await lerPlanilhaDeBens(emWindows1252(CSV))
  return analisarLinhas({ linhas, numeros, colunas: casarColunas(colunas), tipos, acervo, postos, ...mais })
}

test('a planilha do Windows se lê com acentos, e cada linha diz o que lhe acontece', async () => {
  const { linhas, resumo, tiposNaoCasados } = await analisar()
  expect(linhas.map(({ numero, situacao }) => [numero, situacao])).toEqual([
    [3, 'tipo-nao-casado'],
    [4, 'criar'],
    [5, 'duplicada-arquivo'],
    [6, 'duplicada-banco'],
    [7, 'consumo'],
    [8, 'quantidade-invalida'],
    [9, 'sem-tipo'],
  ])
  expect(tiposNaoCasados).toEqual([{ tipo: 'Câmera térmica', linhas: 1 }])
  expect(linhas[3]!.motivo).toBe('Já existe no sistema, com a mesma série (PAT-0007).')
  expect(resumo).toMatchObject({ fichas: 3, aoAlmoxarifado: 0, valorTotalCentavos: 3 * 35_050, semComoDeduplicar: 0 })
})

test('dizer o que é a "Câmera térmica" basta para ela entrar, e quem quer cadastra os repetidos', async () => {
  const { linhas } = await analisar({
    casamentoManual: { 'Câmera térmica': 'Câmera' },
    duplicata: 'criar',
    destinoPadraoPostoId: 'p1',
  })
  expect(linhas[0]).toMatchObject({
    situacao: 'criar',
    categoria: 'Câmera',
    valorCentavos: 450_000,
    dataAquisicao: '2024-03-05',
  })
  expect(linhas.slice(1, 4).map(({ situacao }) => situacao)).toEqual(['criar', 'criar', 'criar'])
  // An accepted row keeps the note about its place.
  expect(linhas[3]!.motivo).toBe('Vai para o posto padrão (Portaria): "Garagem" não é um posto cadastrado.')
})

const coluna = (indice: number, cabecalho: string, ...amostras: string[]): ColunaLida => ({
  indice,
  cabecalho,
  amostras,
})
test('duas colunas para um campo: fica a de título exato; empatadas, a primeira', () => {
  const casadas = casarColunas([
    coluna(0, 'Série antiga'),
    coluna(1, 'Serial'),
    coluna(2, 'Nº de série'),
    coluna(3, 'Qtd', 'muitos'),
    coluna(4, 'Anotações'),
    coluna(5, 'Aquisição', '05/03/2024'),
    coluna(6, ''),
  ])
  // "Série antiga" scores 0.8 and loses to "Serial", which ties with "Nº de série" at 0.95 and
  // comes first. "Aquisição" goes from 0.95 to 1 because its sample is a date; "muitos" brings
  // "Qtd" down to 0.5.
  expect(casadas.map(({ campo, confianca }) => [campo, confianca])).toEqual([
    ['ignorar', 0],
    ['serie', 0.95],
    ['ignorar', 0],
    ['quantidade', 0.5],
    ['ignorar', 0],
    ['dataAquisicao', 1],
    ['ignorar', 0],
  ])
  expect(casadas[6]!.cabecalho).toBe('Coluna 7')
})

test.each([
  [
    ['Data da compra', 'Valor da compra'],
    ['dataAquisicao', 'valor'],
  ],
  [
    ['Tipo', 'Marca do equipamento', 'Valor de aquisição'],
    ['categoria', 'marca', 'valor'],
  ],
])('%j: o valor não passa por data, nem a marca por tipo', (titulos, campos) =>
  expect(casarColunas(titulos.map((titulo, i) => coluna(i, titulo))).map(({ campo }) => campo)).toEqual(campos),
)

test('o valor total da linha reparte-se pelas unidades; havendo o de cada uma, é esse que vale', () => {
  const valores = (titulos: string[], celulas: string[]) => {
    const colunas = casarColunas(titulos.map((titulo, i) => coluna(i, titulo, celulas[i]!)))
    return analisarLinhas({ linhas: [celulas], colunas, tipos, acervo: [], postos }).linhas[0]!.valorCentavos
  }
  const [qual, celulas] = [
    ['Equipamento', 'Qtd'],
    ['Rádio HT', '10'],
  ]
  expect(valores([...qual, 'Valor'], [...celulas, '350,00'])).toBe(350_00)
  expect(valores([...qual, 'Valor total'], [...celulas, '3.500,00'])).toBe(350_00)
  // "Valor unitário" is an exact title (0.95, then 1 with the sample) against 0.85 for "Valor
  // total", so nothing is divided by 10.
  expect(valores([...qual, 'Valor total', 'Valor unitário'], [...celulas, '3.500,00', '350,00'])).toBe(350_00)
})

test.each([
  ['', 1],
  [3, 3],
  ['2 un.', 2],
  ['2,0', 2],
  ['1.000', null],
  [2.5, null],
  ['0', null],
  ['dois', null],
])('a célula "%s" são %s unidades', (celula, unidades) => expect(unidadesDaCelula(celula)).toBe(unidades))

/**
 * The rows judged are those of the CSV whatever planilha is passed; overriding it changes the file
 * name and the content the ids come from.
 */
async function importar(mais: Partial<Parameters<typeof importarBens>[0]> = {}) {
  const planilha = await lerPlanilhaDeBens(emWindows1252(CSV))
  const { linhas } = await analisar()
  return importarBens({
    planilha,
    linhas,
    duplicata: 'pular',
    clienteDoPosto: () => 'c1',
    autor: null,
    aoAndar: () => {},
    ...mais,
  })
}

test('uma linha de três dá três bens com entrada, e a série é só do primeiro', async () => {
  await servidor.banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
  const andou: number[] = []
  const feito = await importar({ aoAndar: feitos => andou.push(feitos) })
  expect(feito).toMatchObject({ criados: 3, falhas: [], interrompido: false })
  // The 0 is sent before the first write, then comes one call per asset.
  expect(andou).toEqual([0, 1, 2, 3])
  await servidor.gatilhos.esperar()
  const bens = await servidor.banco.buscar<Ativo>(`${RAIZ}/ativos`, {})
  expect(bens.map(({ serie }) => serie).sort()).toEqual(['', '', 'AB-1234'])
  expect(bens.every(({ posseId, clienteId }) => posseId === 'p1' && clienteId === 'c1')).toBe(true)
  const eventos = await servidor.banco.buscar<EventoDoAtivo>(`${RAIZ}/ativos_eventos`, {})
  expect(new Set(eventos.map(({ observacao }) => observacao))).toEqual(
    new Set(['Importado da planilha bens.csv (linha 4).']),
  )
})

test('a mesma planilha mandada por dois ao mesmo tempo entra uma vez só, também o que não tem série', async () => {
  // Other content gives other ids, so these do not collide with the assets of the test above.
  const deOutra = { arquivo: 'outra.csv', linhas: [['Rádio HT']] }
  const contar = () => servidor.banco.contar(`${RAIZ}/ativos`, {})
  const antes = await contar()
  const feitos = await Promise.all([importar({ planilha: deOutra }), importar({ planilha: deOutra })])
  expect(await contar()).toBe(antes + 3)
  expect(feitos.map(({ falhas, interrompido }) => [falhas, interrompido])).toEqual(Array(2).fill([[], false]))
  // How the 3 are split between the two calls depends on timing; only the sum is fixed.
  expect(feitos[0]!.criados + feitos[1]!.criados).toBe(3)
  expect(await importar({ planilha: deOutra })).toMatchObject({ criados: 0, repetidos: 3 })
  // With 'criar' the ids are new each time, so the same sheet goes in again.
  expect(await importar({ planilha: deOutra, duplicata: 'criar' })).toMatchObject({ criados: 3, repetidos: 0 })
})
