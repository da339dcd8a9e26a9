/*
 * Checks the calculations behind the goods screens without drawing them: indicators, filters,
 * pending items, goods without an address, the spreadsheet and the printed report. The tests share
 * a fixed instant, a context and the bem factory, and each one overrides just the fields its case
 * depends on. Several expectations compare whole ordered lists, so they pin the order of the
 * results as well as their content.
 */
import { expect, test, vi } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { definicoesDosTipos } from '../bens/definicoesDosTipos'
import type { Ativo } from '../tipos'
import { planilhaDoAcervo } from './exportarAcervoCsv'
import { filtrosDoAcervo, responsaveis } from './filtrosDoAcervo'
import { indicadoresDoAcervo } from './indicadoresDoAcervo'
import { contratosComBens, pendenciasDoAcervo } from './pendenciasDoAcervo'
import { celulaDoRelatorio, papelDoRelatorioDoAcervo } from './relatorioDoAcervo'
import { aindaRecebe, bensSemEndereco } from './semEndereco'

/**
 * Ages and deadlines are counted from this instant, so the expected days hold whatever day the
 * tests run.
 */
const AGORA = Date.parse('2026-03-10T15:00:00Z')
/**
 * 'saiu' is the one person dismissed in this context. vencimentosDe returns nothing, so the due
 * dates seen in the tests come from the dates on the good itself.
 */
const ctx = { agoraMs: AGORA, pessoasDesligadas: new Set(['saiu']), vencimentosDe: () => [] }

/**
 * A good in use at post p1, worth 10000 centavos. campos is spread last, so an explicit null or
 * empty text replaces the default, which the cases of missing data rely on.
 */
const bem = (id: string, campos: Partial<Ativo> = {}): Ativo => ({
  id,
  patrimonio: `PAT-${id}`,
  categoria: 'Rádio HT',
  valorAquisicaoCentavos: 100_00,
  estado: 'em-uso',
  posseTipo: 'posto',
  posseId: 'p1',
  posseNome: 'Portaria',
  postoBaseId: 'p1',
  vistoEm: '2026-03-01T12:00:00Z',
  derivadoEm: 'x',
  ...campos,
})

// Good 4 is written off and good 2 has neither holder id nor type. That leaves 1 and 5 at p1, 3
// with a person, and three radios worth 30000 centavos, while good 2 still counts as 'em-uso'.
// Both 4 and 5 are losses, but 4 was written off in January 2025, more than twelve months before
// AGORA, so perdas12m is 1.
test('cada número do painel é o tamanho da lista que ele abre', () => {
  const ativos = [
    bem('1'),
    bem('2', { posseId: null, categoria: '' }),
    bem('3', { posseTipo: 'pessoa', posseId: 'ana', posseNome: 'Ana' }),
    bem('4', { estado: 'baixado', baixaMotivo: 'roubo', baixadoEm: '2025-01-01T12:00:00Z', posseTipo: null }),
    bem('5', { estado: 'extraviado' }),
  ]
  const { onde, porTipo, porSituacao, perdas, perdas12m, semFoto } = indicadoresDoAcervo(ativos, ctx)
  expect(onde.map(({ id, quantos }) => [id, quantos])).toEqual([
    ['posto:p1', 2],
    ['pessoas', 1],
  ])
  expect(porTipo).toMatchObject([{ id: 'Rádio HT', quantos: 3, valorCentavos: 300_00 }])
  expect(porSituacao.map(({ id, quantos }) => [id, quantos])).toEqual([
    ['em-uso', 3],
    ['extraviado', 1],
  ])
  // O que teve baixa como perda só conta nas perdas.
  expect([perdas.quantos, perdas12m.quantos, semFoto.quantos]).toEqual([2, 1, 4])
})

// Counted from 10 March, the 9th is -1 and the 20th is 10. Good 1 has both dates on the 9th, yet
// just the insurance is listed; the overdue one also comes first.
test('a garantia que acabou ontem não pede nada; o seguro que acabou ontem pede', () => {
  const ativos = [
    bem('1', { garantiaAte: '2026-03-09', seguroAte: '2026-03-09' }),
    bem('2', { garantiaAte: '2026-03-20' }),
  ]
  expect(indicadoresDoAcervo(ativos, ctx).vencimentos.map(({ rotulo, dias }) => [rotulo, dias])).toEqual([
    ['Seguro', -1],
    ['Garantia', 10],
  ])
})

// The types go in out of order on purpose, to show that the options come out sorted. toEqual
// ignores keys set to undefined, so the last check accepts estado either removed or undefined, but
// not kept as empty text.
test('escolher uma opção muda só a chave dela, e a vazia a tira', () => {
  const listas = { tipos: ['Rádio HT', 'Câmera'], postos: [], pessoas: [], clientes: [], fornecedores: [] }
  const { principais } = filtrosDoAcervo({ naoBaixado: true, estado: 'em-uso' }, listas)
  const [tipo, , situacao] = principais
  expect(tipo!.opcoes.map(({ nome }) => nome)).toEqual(['Câmera', 'Rádio HT'])
  expect(tipo!.mudar('Câmera')).toEqual({ naoBaixado: true, estado: 'em-uso', categoria: 'Câmera' })
  expect(situacao!.mudar('')).toEqual({ naoBaixado: true })
})

// Seven goods have no holder: five get an item each and 'orfaos-mais' stands for the other two.
// Good 1 is with 'saiu' and has no signed term; good 2 is based at the site of the ended contract
// k.
test('o painel de pendências diz quem tem de ser cobrado, e abre a lista certa', () => {
  const perdidos = Array.from({ length: 7 }, (_, i) =>
    bem(`x${i}`, { posseTipo: null, posseId: null, postoBaseId: null }),
  )
  const ativos = [...perdidos, bem('1', { posseTipo: 'pessoa', posseId: 'saiu' }), bem('2', { postoBaseId: 'obra' })]
  const obra = { id: 'obra', nome: 'Obra', clienteId: 'c', contratoId: 'k' }
  const leitura = { situacao: 'encerrado', texto: 'Encerrado em 01/02/2026', alerta: false } as const
  const contrato = { id: 'k', numero: '12/2024', clienteId: 'c' }
  const encerrados = contratosComBens([{ contrato, leitura }], [contrato], [obra], ativos)
  // Null posts and people, with nobody dismissed, keep goods 1 and 2 out of this list, so just the
  // seven without a holder enter it.
  const semEndereco = bensSemEndereco(ativos, { postos: null, pessoas: null, pessoasDesligadas: new Set() })
  const acoes = { mostrarLista: vi.fn(), abrirPosto: vi.fn(), abrirFicha: vi.fn(), irPara: vi.fn() }
  const itens = pendenciasDoAcervo(indicadoresDoAcervo(ativos, ctx), encerrados, semEndereco, acoes)
  expect(itens.map(({ chave }) => chave)).toEqual([
    'desligado',
    'sem-termo',
    'recolher-k-obra',
    ...[0, 1, 2, 3, 4].map(i => `orfao-x${i}`),
    'orfaos-mais',
  ])
  expect(itens[2]).toMatchObject({
    titulo: '1 bem em contrato que acabou',
    detalhe: '12/2024 · Encerrado em 01/02/2026',
  })
  // Runs the action of the first item, 'desligado', to prove that it opens the list with the
  // matching filter and title.
  itens[0]!.acao!.aoClicar()
  expect(acoes.mostrarLista).toHaveBeenCalledWith({ naoBaixado: true, somenteDesligados: true }, 'Com quem já saiu')
})

// Each row gives the fields of the post, the client's contracts and whether the good must be
// collected. The ids steer the setup: 'novo' is left out of the ended contracts, and the presence
// of 'antigo' makes 'velho' count as 'encerrando' instead of 'encerrado'.
test.each<[string, Partial<Posto>, Partial<Contrato>[], boolean]>([
  ['do posto que o aponta', { contratoId: 'velho' }, [{ id: 'velho' }], true],
  ['do posto que ele lista', {}, [{ id: 'velho', enderecos: [{ postoId: 'obra' }] }, { id: 'novo' }], true],
  ['do cliente que só teve este', {}, [{ id: 'velho' }], true],
  ['do cliente que tem outro em vigor', {}, [{ id: 'velho' }, { id: 'novo' }], false],
  ['do cliente que já teve outro, e cujo encerramento se notificou', {}, [{ id: 'antigo' }, { id: 'velho' }], true],
  ['de quem teve dois, sem se saber de qual', {}, [{ id: 'velho' }, { id: 'velho-2' }], false],
  [
    'do posto que o novo lista, e a ficha ainda aponta o velho',
    { contratoId: 'velho' },
    [{ id: 'velho' }, { id: 'novo', enderecos: [{ postoId: 'obra' }] }],
    false,
  ],
])('recolhe-se o que ficou de um contrato acabado: %s', (_, posto, campos, recolhe) => {
  const contratos = campos.map((um): Contrato => ({ id: '', numero: '', clienteId: 'c', ...um }))
  const acabados = contratos.filter(({ id }) => id !== 'novo')
  const notificado = contratos.some(({ id }) => id === 'antigo')
  const encerrados = acabados.map(contrato => ({
    contrato,
    leitura: {
      situacao: notificado && contrato.id === 'velho' ? ('encerrando' as const) : ('encerrado' as const),
      texto: '',
      alerta: false,
    },
  }))
  const obra: Posto = { id: 'obra', nome: 'Obra', clienteId: 'c', ...posto }
  const achados = contratosComBens(encerrados, contratos, [obra], [bem('1', { postoBaseId: 'obra' })])
  // The exact list matters: when there is something to collect it must be charged to 'velho'
  // alone, so 'antigo' appearing beside it would also fail.
  expect(achados.map(({ contrato }) => contrato.id)).toEqual(recolhe ? ['velho'] : [])
})

// The default post p1 is not in the map, so 'apagado' is 'grave'; p2 exists but is inactive, so
// 'doca' is just 'atencao' and comes last although it goes in first. 'foi' is with a dismissed
// person, and 'ok' is not listed.
test('sem endereço é o que ninguém tem, ou está com quem já não existe', () => {
  const postos = new Map([['p2', { id: 'p2', nome: 'Doca', clienteId: 'c', status: 'Inativo' }]])
  const quem = { postos, pessoas: new Set(['ana', 'saiu']), pessoasDesligadas: ctx.pessoasDesligadas }
  const comPessoa = (id: string, posseId: string) => bem(id, { posseTipo: 'pessoa', posseId, posseNome: posseId })
  const ativos = [bem('doca', { posseId: 'p2' }), bem('apagado'), comPessoa('ok', 'ana'), comPessoa('foi', 'saiu')]
  // A write-off with no holder is consistent and yields nothing; one that still names a person is
  // the contradiction to report.
  const baixados = [{ posseTipo: null }, { posseTipo: 'pessoa', posseNome: 'Ana' }] as const
  const comBaixa = baixados.map((posse, i) => bem(`baixado-${i}`, { ...posse, estado: 'baixado' }))
  expect(bensSemEndereco(comBaixa, quem).map(({ motivo }) => motivo)).toEqual([
    'Está baixado, e Ana o recebeu: estorne a baixa, na ficha dele.',
  ])
  expect(bensSemEndereco(ativos, quem).map(({ ativo, nivel }) => [ativo.id, nivel])).toEqual([
    ['apagado', 'grave'],
    ['foi', 'grave'],
    ['doca', 'atencao'],
  ])
  const volta = { tipo: 'pessoa', nome: '' } as const
  // 'saiu' is refused for being dismissed, even though the id is among the known people; 'apagada'
  // is refused for not being among them.
  expect(['ana', 'saiu', 'apagada'].map(id => aindaRecebe({ ...volta, id }, quem))).toEqual([true, false, false])
  // Quem só alcança parte dos postos e das pessoas não os dá por sumidos.
  const soParte = bensSemEndereco(ativos, { ...quem, pessoas: new Set(['saiu']), soParte: true })
  // 'apagado' and 'ok' point to ids outside the lists, which proves nothing under soParte. 'foi'
  // and 'doca' stay because their evidence is positive: a dismissal and an inactive post.
  expect(soParte.map(({ ativo }) => ativo.id)).toEqual(['foi', 'doca'])
  // Quem não lê os postos nem as pessoas não conclui que sumiram.
  expect(bensSemEndereco(ativos, { ...quem, postos: null, pessoas: null })).toEqual([])
})

// Ana is known and also holds a good, yet appears once. Beto comes from the good alone, with the
// name recorded on it, and the good at a post adds nobody.
test('procura-se também por quem já saiu e ainda tem um bem', () => {
  const ana = { id: 'ana', nome: 'Ana' }
  const com = (posseId: string, posseNome: string) => bem(posseId, { posseTipo: 'pessoa', posseId, posseNome })
  expect(responsaveis([ana], [com('ana', 'Ana'), com('beto', 'Beto'), bem('1')])).toEqual([
    ana,
    { id: 'beto', nome: 'Beto' },
  ])
})

// The weapon is the second good, hence linhas[1]. Its empty serie gives way to the imei '77', and
// without a purchase date its present value is left blank instead of zero.
test('a planilha traz a ficha técnica de cada tipo depois das colunas de todos', () => {
  const arma = bem('a', { categoria: 'Arma de fogo', especificacoes: { calibre: '.38' }, serie: '', imei: '77' })
  const { linhas, colunas } = planilhaDoAcervo([bem('1'), arma], AGORA, {
    catalogo: definicoesDosTipos,
    camposExtras: null,
  })
  expect(colunas.indexOf('Calibre')).toBeGreaterThan(colunas.indexOf('Vida util (anos)'))
  expect(linhas[1]).toMatchObject({ Calibre: '.38', Serie: '77', 'Valor (R$)': '100,00', 'Vale hoje (R$)': '' })
})

// A plain day keeps its date with no shift, an instant is written in local time, three hours
// behind UTC here, and a text that is not a date passes unchanged.
test.each([
  ['2024-03-05', '05/03/2024'],
  ['2024-03-05T14:30:00Z', '05/03/2024, 11:30'],
  ['sem data', 'sem data'],
])('a data %s sai %s no relatório', (valor, escrita) => {
  expect(celulaDoRelatorio(valor, { tipo: 'data' })).toBe(escrita)
})

test('o relatório soma a coluna de dinheiro, e escapa o que veio do cadastro', () => {
  const colunas = [
    { chave: 'nome', titulo: 'Nome' },
    { chave: 'valor', titulo: 'Valor', tipo: 'dinheiro' },
  ] as const
  // Varies just the totals, so the checks below differ by which column is summed.
  const papel = (totais: Record<string, number>) =>
    papelDoRelatorioDoAcervo(
      { titulo: 'Teste', colunas, linhas: [{ nome: '<b>x</b>', valor: 5_00 }], totais, destaques: [] },
      { marca: { empresa: 'E' }, agoraMs: AGORA },
    )
  // The row count fills the cells before the first summed column, here one. The dot after R$
  // accepts whichever space the currency format uses.
  expect(papel({ valor: 5_00 })).toMatch(/<tfoot><tr><td colspan="1">1 linha<\/td><td>R\$.5,00/)
  // With the first column summed there is no cell left for the count, so it must not appear.
  expect(papel({ nome: 5_00 })).not.toContain('1 linha</td>')
  expect(papel({})).not.toContain('<b>x</b>')
})
