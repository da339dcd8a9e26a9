/*
 * Covers the sentence shown for an order, who is turned away from approval for having prepared it,
 * and how warnings about many people are split by person or grouped by reason. The cases use plain
 * objects cast to the order types, holding just the fields that the tested code reads.
 */
import { expect, test } from 'vitest'
import { baseComPublicadas } from '@/data/base/fonte'
import type { Ator } from '@/sessao/permissoes/ator'
import { juntarPorMotivo, razoesPorExtenso } from '../pedidos/foraDoPedido'
import { recusadoPorPreparar } from '../pedidos/quemPode'
import type { CabecalhoDoPedido } from '../pedidos/tipos'
import { avisoDePessoas } from '../pedidos/travasEAvisos'
import { dividirVtPorCartao, faltaDeCartao } from '../transporte/vtPorCartao'
import { avisoSobre, avisosDaPessoa, resumoDoAviso } from './avisosPorPessoa'
import { faixaDoPedido, type Momento } from './faixaDoPedido'

/**
 * A moment in which nothing is missing; each row below overrides just what it tests.
 */
const MOMENTO: Momento = {
  uid: 'eu',
  hoje: '2026-06-01',
  prepara: true,
  gravando: false,
  conferido: true,
  temValor: true,
  travas: 0,
  semCiente: 0,
  aprovacao: { pode: true, motivo: 'Você pode aprovar.' },
}
/**
 * The instant is 01:00 UTC on 2 June, still 22:00 on 1 June in Brasília, so the expected text says
 * 01/06/2026.
 */
const CANCELOU = { acao: 'cancelar', de: 'rascunho', para: 'cancelado', porNome: 'Ana', em: '2026-06-02T01:00:00Z' }

test.each([
  [
    { estado: 'rascunho' },
    { prepara: false, temValor: false },
    'Quem prepara o pedido (DP/RH) confere as linhas e congela.',
  ],
  [{}, { travas: 2 }, 'Para mandar à aprovação: resolva 2 trava(s).'],
  [{}, { uid: 'outra' }, 'Só quem preparou o pedido pode mandá-lo para a aprovação.'],
  [{ emAprovacao: true }, { conferido: false }, 'Conferindo as travas e os avisos de hoje…'],
  [
    { estado: 'cancelado', trilha: [{ ...CANCELOU, motivo: 'em dobro' }] },
    {},
    'Cancelado por Ana em 01/06/2026: “em dobro”.',
  ],
])('a faixa do pedido (%#)', (como, momento, texto) => {
  // A row starts from an order in conferencia prepared by 'eu' and replaces what it names, so an
  // empty first object means exactly that order.
  const pedido = { estado: 'conferencia', preparadores: ['eu'], ...como } as CabecalhoDoPedido
  expect(faixaDoPedido(pedido, { ...MOMENTO, ...momento }).texto).toBe(texto)
})

test.each([
  ['Admin', false, true],
  ['Admin', true, false],
  ['Financeiro', false, false],
] as const)('%s que preparou, com a opção em %s: lê onde ela está? %s', (papel, adminAprova, le) => {
  // The order is already awaiting approval and was prepared by the same person. The result is true
  // just for the Admin with the option off; turning it on, or being Financeiro, gives false.
  const pedido = { estado: 'conferencia', emAprovacao: true, preparadores: ['eu'] } as unknown as CabecalhoDoPedido
  expect(recusadoPorPreparar(pedido, { uid: 'eu', papeis: [papel] } as unknown as Ator, adminAprova)).toBe(le)
})

test('o aviso de Ana Lima não é de Ana', () => {
  const avisos = [{ chave: 'a', texto: '', pessoas: ['Ana Lima — sem cartão'] }]
  // 'Ana Lima — sem cartão' begins with 'Ana' but not with 'Ana —', so the separator is what keeps
  // the two people apart.
  expect([avisosDaPessoa(avisos, 'Ana'), avisosDaPessoa(avisos, 'Ana Lima')]).toEqual([[], avisos])
  const deDuas = { chave: 'b', texto: '', pessoas: ['Ana — 1 dia', 'Bia — 4 dias', 'Ana — 3 dias'] }
  // Two people named Ana cannot be told apart, so both details appear, while Bia's is left out.
  // With no assunto, nothing comes before them.
  expect(avisoSobre(deDuas, 'Ana')).toBe('1 dia; 3 dias')
})

test('quem ficou fora se junta pela razão, e o painel de cada um só fala dele', () => {
  // Gets the real reason from dividirVtPorCartao instead of copying its text, so the grouping is
  // tested against what that function writes. The figures agree: 20 days at 9_40 make 188_00
  // centavos.
  const semCartao = (nome: string) => {
    const func = { id: nome, nome, valeTransporte: { trechos: [] } }
    const pessoa = { func, valorDiaCentavos: 9_40, dias: 20, carregarCentavos: 188_00 }
    const mes = { competencia: '2026-06', tabela: [], integracoes: [] }
    return { nome, motivo: dividirVtPorCartao(pessoa, mes, baseComPublicadas([])).fora!.motivo }
  }
  const fora = [{ nome: 'Caio', motivo: 'de férias' }, semCartao('Ana'), semCartao('Bia')]
  // The group of two comes first although Caio heads the list, and a reason held by one person
  // keeps its own words.
  expect(juntarPorMotivo(fora, faltaDeCartao).map(({ titulo }) => titulo)).toEqual(['2 sem cartão', '1: de férias'])
  const [aviso] = avisoDePessoas(
    'fora-do-pedido',
    'Ficaram fora deste pedido',
    fora.map(({ nome, motivo }) => [nome, motivo]),
  )
  // The count covers all three people, but the summary names only reasons shared by more than one,
  // so Caio's is dropped here and appears in his own text below.
  expect(resumoDoAviso(aviso!)).toBe('Ficaram fora deste pedido (3): 2 sem cartão')
  expect(avisoSobre(aviso!, 'Caio')).toBe('Ficaram fora deste pedido: de férias')
})

test('de quem se dá ciente que ficou fora: a razão uma vez só, e os primeiros nomes', () => {
  // Each reason names a different city, so comparing whole texts would find four reasons; they
  // have to be recognised as one.
  const motivo = (cidade: string) => `sem VA: nenhuma convenção em ${cidade}. Para resolver: escolha o perfil.`
  const semValor = ['Ana', 'Bia', 'Caio', 'Davi'].map((nome, i) => ({ nome, motivo: motivo(`cidade ${i}`) }))
  // Of the four names in the group, three are written out and the last becomes 'mais 1'. Eva,
  // alone in her reason, follows with it in full even though she was first in the list.
  expect(razoesPorExtenso([{ nome: 'Eva', motivo: 'de férias' }, ...semValor])).toBe(
    '4 sem valor na convenção nem no perfil (Ana, Bia, Caio e mais 1); Eva — de férias',
  )
})
