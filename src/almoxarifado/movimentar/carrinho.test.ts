/*
 * Tests the cart's rules without a screen: including items, stepping quantities, counting what is
 * available, reading labels, and turning the form into a document with its errors. The small
 * builders contexto, linha and form return a valid starting point, and each test overrides just
 * the field it is about. The catalogue and balances are shared and must not be changed by a test.
 */
import { expect, test } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado, TipoDeMovimentoDoAlmoxarifado } from '../tiposDoMaterial'
import {
  type ContextoDoCarrinho,
  comPasso,
  disponivelNoLocal,
  incluirNoCarrinho,
  type LinhaDoCarrinho,
  lerParaOCarrinho,
  paraOutroDestino,
  resumoDoCarrinho,
} from './carrinho'
import { documentoDoFormulario, errosDoDocumento, type FormularioDoDocumento } from './documentoDoFormulario'

/**
 * The sizes matter: 40 and 42 are offered, while the balances below also hold a 38 that is no
 * longer in the grade.
 */
const BOTA: ItemDoAlmoxarifado = { id: 'bota', nome: 'Bota de segurança', grade: ['40', '42'], natureza: 'pessoal' }
const RADIO: ItemDoAlmoxarifado = { id: 'radio', nome: 'Rádio', natureza: 'emprestimo', codigoBarras: '789' }
const VELHO: ItemDoAlmoxarifado = { id: 'velho', nome: 'Balde', ativo: false }
const ITENS = [BOTA, RADIO, VELHO]
const itensPorId = mapaPorId(ITENS)
const saldos = new Map<string, SaldoDoAlmoxarifado>([
  ['bota', { id: 'bota', porLocal: { central: { 42: { saldo: 10, reservado: 4 }, 38: { saldo: 1, reservado: 0 } } } }],
])
const ANA = { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana' } as const
/**
 * The day is the 31st so that the return date has to cross into the next month. The shoe size has
 * spaces around it, and must still match the '42' of the grade.
 */
const contexto = (outros: Partial<ContextoDoCarrinho> = {}): ContextoDoCarrinho => ({
  tipo: 'saida',
  destino: ANA,
  hoje: '2026-03-31',
  saldos,
  tamanhosPorPessoa: mapaPorId([{ id: 'ana', calcado: ' 42 ', calca: '44' }]),
  ...outros,
})
const linha = (outros: Partial<LinhaDoCarrinho> = {}): LinhaDoCarrinho => ({
  chave: 'l1',
  itemId: 'radio',
  tamanho: null,
  quantidade: '1',
  ...outros,
})
const form = (outros: Partial<FormularioDoDocumento> = {}): FormularioDoDocumento => ({
  localId: 'central',
  localDestinoId: '',
  destino: ANA,
  motivo: '',
  observacao: ' ',
  fornecedorId: 'f1',
  notaFiscal: '12',
  orientacaoPor: '',
  linhas: [linha()],
  ...outros,
})

test('ler a mesma etiqueta três vezes dá uma linha com três, no tamanho da pessoa', () => {
  let linhas: LinhaDoCarrinho[] = []
  // Three readings, one result: null takes Ana's shoe size, 'XG' is neither in the grade nor in
  // stock and falls back to it too, and '42' is already right. As all end in the same item and
  // size, they add up to 3 in a single line.
  for (const tamanho of [null, 'XG', '42']) linhas = incluirNoCarrinho(linhas, BOTA, tamanho, contexto()).linhas
  expect(linhas).toMatchObject([{ itemId: 'bota', tamanho: '42', quantidade: '3' }])
  // O tamanho que saiu da grade ainda se entrega enquanto houver.
  expect(incluirNoCarrinho(linhas, BOTA, '38', contexto()).linha.tamanho).toBe('38')
  // A loan to a person gets a return date seven days on, from 31 March to 7 April.
  expect(incluirNoCarrinho([], RADIO, null, contexto()).linha.devolverAte).toBe('2026-04-07')
})

test('trocar de pessoa dá um tamanho a quem não tinha, e um dia de volta ao que se empresta', () => {
  const doPosto = [linha(), linha({ itemId: 'bota' }), linha({ itemId: 'bota', tamanho: '40' })]
  // The radio gains a date because it is lent, the boot without a size gains Ana's 42, and the
  // boot already set to 40 keeps it: a size chosen earlier is not overwritten. Boots are personal,
  // so they get no date.
  const trocadas = paraOutroDestino(doPosto, itensPorId, contexto())
  expect(trocadas.map(l => [l.tamanho, l.devolverAte])).toEqual([
    [null, '2026-04-07'],
    ['42', undefined],
    ['40', undefined],
  ])
})

test.each([
  ['Bermuda de brim', 'calca'],
  ['Calças táticas', 'calca'],
  ['Calçado de segurança', 'calcado'],
  ['Botas de PVC', 'calcado'],
  ['Botina de segurança', 'calcado'],
  ['Luva nitrílica', 'luva'],
  ['Jaqueta', 'camisa'],
])('%s se entrega no tamanho de %s', (nome, medida) => {
  // Each measure has its own letter, so a wrong pick shows at once which measure was used.
  const medidas = { id: 'ana', camisa: 'a', calca: 'b', calcado: 'c', colete: 'd', luva: 'e' }
  const tamanho = medidas[medida as 'camisa']
  expect(tamanhoDaPessoa({ nome, grade: ['a', 'b', 'c', 'd', 'e'] }, medidas)).toBe(tamanho)
  // When the person's size isn't offered, the answer is null and not the closest one, leaving the
  // choice to the user.
  expect(tamanhoDaPessoa({ nome, grade: ['z'] }, medidas)).toBeNull()
})

// The edges of a step: one less than 1 stays at 1, a decimal comma is read and written back, 4
// can't pass a limit of 4, and an empty field counts as zero, so one more gives 1.
test.each([
  ['1', -1, undefined, '1'],
  ['2,5', 1, undefined, '3,5'],
  ['4', 1, 4, '4'],
  ['', 1, undefined, '1'],
])('de "%s", um passo de %d dá outra quantidade', (quantidade, passo, teto, dada) =>
  expect(comPasso(linha({ quantidade }), passo, teto).quantidade).toBe(dada),
)

test('o que se reservou para a requisição está à disposição dela', () => {
  const pedida = { itemId: 'bota', tamanho: '42' }
  // Size 42 has 10 in stock and 4 reserved, which leaves 6. Passing the request's own 3, under the
  // key item|size, gives them back: 6 + 3 = 9.
  expect(disponivelNoLocal(pedida, saldos.get('bota'), 'central')).toBe(6)
  expect(disponivelNoLocal(pedida, saldos.get('bota'), 'central', new Map([['bota|42', 3]]))).toBe(9)
  expect(resumoDoCarrinho([linha(), linha({ quantidade: '0,5' })])).toBe('2 itens · 1,5 unidades')
})

// An undefined refusal means that the reading was accepted. The deactivated bucket is refused in a
// withdrawal yet accepted in a return, since what was handed out earlier must be able to come
// back, and '789' is found by the radio's bar code.
test.each([
  ['ALMOX-DOC|d1', 'saida', 'Este QR é de um comprovante, não de um item. Leia a etiqueta do item.'],
  ['ALMOX-ITEM|sumiu', 'saida', 'O item desta etiqueta não está no cadastro (pode ter sido apagado).'],
  ['ALMOX-ITEM|velho', 'saida', 'Balde está desativado no cadastro.'],
  [' xis ', 'saida', '“xis” não é a etiqueta nem o código de barras de um item do almoxarifado.'],
  ['ALMOX-ITEM|velho', 'devolucao', undefined],
  ['789', 'saida', undefined],
] as const)('ler "%s" numa %s', (texto, tipo, recusa) =>
  expect((lerParaOCarrinho(texto, ITENS, tipo) as { recusa?: string }).recusa).toBe(recusa),
)

test('o documento leva o que é da espécie dele', () => {
  const assinatura = { dataUrl: 'data:', nome: 'Outro nome', documento: '123' }
  // In a withdrawal the supplier is dropped, a blank note becomes null, and 'abc' becomes 0. The
  // signature takes the name of the person receiving, over the one typed, and leaves out the
  // document number.
  const gravada = documentoDoFormulario('saida', form({ linhas: [linha({ quantidade: 'abc' })] }), 'k', assinatura)
  expect(gravada).toMatchObject({
    destino: { tipo: 'pessoa', funcionarioId: 'ana' },
    fornecedorId: null,
    observacao: null,
    linhas: [{ quantidade: 0, devolverAte: null }],
    assinatura: { nome: 'Ana', documento: null },
  })
  const ajuste = documentoDoFormulario(
    'ajuste',
    form({ linhas: [linha({ quantidade: '2', sinal: -1 })] }),
    'k',
    assinatura,
  )
  // The sign is applied to the quantity here: 2 with sinal -1 is recorded as -2. An adjustment has
  // no recipient, so the destination and signature filled in the form are left out.
  expect([ajuste.linhas[0]?.quantidade, ajuste.destino, ajuste.assinatura]).toEqual([-2, null, undefined])
})

test('cada campo diz o que lhe falta', () => {
  // Drops the fields without an error and keeps the order of the rest, which the comparisons below
  // depend on. paraFreelancer is true in all of them.
  const conferir = (tipo: TipoDeMovimentoDoAlmoxarifado, preenchido: FormularioDoDocumento) =>
    Object.entries(errosDoDocumento(tipo, preenchido, { itensPorId, saldos }, { paraFreelancer: true })).filter(
      ([, erro]) => erro,
    )
  expect(conferir('transferencia', form({ localDestinoId: 'central', linhas: [] }))).toEqual([
    ['localDestinoId', 'Escolha outro almoxarifado para receber.'],
    ['linhas', 'Inclua ao menos um item.'],
  ])
  // A sector whose name is blank counts as no destination. The boot line also lacks a size, but it
  // reports a single error, and the rule for day workers comes first.
  expect(
    conferir('saida', form({ destino: { tipo: 'setor', nome: ' ' }, linhas: [linha({ itemId: 'bota' })] })),
  ).toEqual([
    ['destino', 'Escolha para quem vai o material.'],
    [
      'linha:l1',
      'Bota de segurança: quem trabalha por diária não recebe uniforme nem EPI em seu nome. Entregue ao posto.',
    ],
  ])
  expect(conferir('ajuste', form({ linhas: [linha({ quantidade: '0' })] })).map(([campo]) => campo)).toEqual([
    'motivo',
    'linha:l1',
  ])
  // The same boot can be returned by a day worker: the rule concerns handing out, so what remains
  // is the missing size.
  expect(conferir('devolucao', form({ linhas: [linha({ itemId: 'bota' })] }))).toEqual([
    ['linha:l1', 'Bota de segurança: escolha o tamanho.'],
  ])
})
