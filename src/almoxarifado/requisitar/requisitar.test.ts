// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import type { ItemDoAlmoxarifado, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { comPassoNoPedido, incluirNaRequisicao, paraOutraPessoa } from './carrinho'
import { aplicarKit, comOKit, fraseDoKit, guardarKits, lerKitsSalvos } from './kits'
import { papelDeSeparacao } from './papelDeSeparacao'
import { estaAtrasada, tempoDesde } from './requisicoes'

/**
 * Camisa, colete and luva carry different letters, and calca and calcado different numbers, so a
 * suggestion taken from the wrong measure fails the test.
 */
const ANA = { id: 'ana', camisa: 'G', calca: '42', calcado: '39', colete: 'M', luva: 'P' }
const NUMEROS = ['38', '39', '42']
const LETRAS = ['P', 'M', 'G']

// The last two rows cover a size missing from the grade and an empty grade: both suggest nothing.
test.each([
  ['Bota de segurança', NUMEROS, '39'],
  ['Botas de PVC', NUMEROS, '39'],
  ['Tênis', NUMEROS, '39'],
  ['Calça operacional', NUMEROS, '42'],
  ['Macacão', NUMEROS, '42'],
  ['Camisa polo', LETRAS, 'G'],
  ['Luvas nitrílicas', LETRAS, 'P'],
  ['Colete refletivo', LETRAS, 'M'],
  ['Camisa polo', ['P'], null],
  ['Camisa polo', [], null],
])('de "%s", em %j, sugere-se %s', (nome, grade, tamanho) => {
  expect(tamanhoDaPessoa({ nome, grade }, ANA)).toBe(tamanho)
})

/**
 * One item with a grade, one without and one deactivated: the three cases a kit has to tell apart.
 */
const ITENS: ItemDoAlmoxarifado[] = [
  { id: 'camisa', nome: 'Camisa', grade: LETRAS },
  { id: 'pano', nome: 'Pano' },
  { id: 'velho', nome: 'Balde', ativo: false },
]
const itensPorId = mapaPorId(ITENS)

test('o mesmo item soma, os botões não descem de um, e outra pessoa leva o tamanho dela', () => {
  // The first call gives no quantity and counts as 1, so adding 1.5 makes 2.5 on a single line.
  const linhas = incluirNaRequisicao(incluirNaRequisicao([], ITENS[0]!, 'G'), ITENS[0]!, 'G', 1.5)
  expect(linhas).toMatchObject([{ tamanho: 'G', quantidade: 2.5 }])
  expect([comPassoNoPedido(1, -1), comPassoNoPedido(1.5, 1)]).toEqual([1, 2.5])
  // G is Ana's own shirt size, so it gives way to the new person's P.
  expect(paraOutraPessoa(linhas, itensPorId, ANA, { id: 'ze', camisa: 'P' })[0]?.tamanho).toBe('P')
  const aDedo = incluirNaRequisicao([], ITENS[0]!, 'M')
  // M is not Ana's shirt size, so it counts as chosen by hand and survives the change of person.
  expect(paraOutraPessoa(aDedo, itensPorId, ANA, { id: 'ze', camisa: 'P' })[0]?.tamanho).toBe('M')
})

test('um kit volta com o tamanho de quem recebe, e diz o que saiu do cadastro', () => {
  // Quantities follow the position, 1, 2 and 3, which shows whether a line was mixed up with
  // another.
  const linhas = ITENS.map(({ id }, i) => ({
    chave: id,
    itemId: id,
    tamanho: id === 'camisa' ? 'G' : null,
    quantidade: i + 1,
  }))
  // The inner call saves the name in lower case and the outer one replaces it, so a single kit
  // must come back.
  guardarKits(comOKit(comOKit([], 'admissão', [], itensPorId), 'Admissão', linhas, itensPorId))
  const [kit, ...outros] = lerKitsSalvos()
  expect([kit?.nome, outros]).toEqual(['Admissão', []])
  // The shirt was saved from a line with size G but returns as P, because its grade made the kit
  // drop the size. The deactivated item is the one counted in deFora.
  const aplicado = aplicarKit(kit!, [], itensPorId, { id: 'ze', camisa: 'P' })
  expect(aplicado).toMatchObject({
    deFora: 1,
    linhas: [
      { itemId: 'camisa', tamanho: 'P', quantidade: 1 },
      { itemId: 'pano', tamanho: null, quantidade: 2 },
    ],
  })
  expect(fraseDoKit('Admissão', 1)).toContain('1 item(ns) não existem mais')

  const aviso = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Breaks the stored JSON without naming the key, which relies on the kits being the first entry
  // in storage.
  localStorage.setItem(localStorage.key(0)!, '{')
  expect(lerKitsSalvos()).toEqual([])
  expect(aviso).toHaveBeenCalledOnce()
})

const REQUISICAO: RequisicaoDoAlmoxarifado = {
  id: 'r',
  numero: 'REQ-1',
  estado: 'aguardando',
  quando: '2026-04-28T10:00:00.000-03:00',
  precisaEm: '2026-04-29',
  localId: 'central',
  destino: { tipo: 'pessoa', funcionarioId: 'ana', nome: 'Ana', postoNome: 'Portaria' },
  linhas: [
    { itemId: 'pano', nome: 'Pano', tamanho: null, quantidade: 10 },
    { itemId: 'camisa', nome: 'Camisa', tamanho: 'G', quantidade: 2 },
  ],
}

test('separa-se tudo antes da aprovação e, depois dela, só o que falta', () => {
  // Index 4 is the "Separar" column. The non-breaking space is swapped for a plain one so that
  // expected texts can be typed normally.
  const separar = (requisicao: RequisicaoDoAlmoxarifado) =>
    papelDeSeparacao(requisicao, { itensPorId, locais: [] }).linhas.map(linha => linha[4]?.replace('\u00a0', ' '))
  expect(separar(REQUISICAO)).toEqual(['10', '2'])
  const [pano, camisa] = REQUISICAO.linhas
  // Pano has 7 - 4 = 3 left. Camisa has 2 - 2 = 0 and must vanish from the list, not show a zero.
  const parcial = [
    { ...pano!, aprovada: 7, atendida: 4 },
    { ...camisa!, aprovada: 2, atendida: 2 },
  ]
  expect(separar({ ...REQUISICAO, estado: 'parcial', linhas: parcial })).toEqual(['3'])
})

test('só a requisição aberta se atrasa', () => {
  expect(estaAtrasada(REQUISICAO, '2026-04-30')).toBe(true)
  expect(estaAtrasada({ ...REQUISICAO, estado: 'atendida' }, '2026-04-30')).toBe(false)
  // The needed day itself is still on time.
  expect(estaAtrasada(REQUISICAO, '2026-04-29')).toBe(false)
  const depois = (horas: number) => tempoDesde(REQUISICAO.quando, Date.parse(REQUISICAO.quando) + horas * 3_600_000)
  expect([depois(0.5), depois(23), depois(24), depois(49)]).toEqual(['30 min', '23 h', '1 dia', '2 dias'])
})
