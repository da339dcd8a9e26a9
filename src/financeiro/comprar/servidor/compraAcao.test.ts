import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Despesa } from '../../despesa'
import { compraAcao } from '../compraAcao'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

const requisicao = { itens: [{ id: 'i', descricao: 'Copo', quantidade: 10_000 }] }
const cotacao = { id: 'c', fornecedorNome: 'Sol', valorTotalCentavos: 1_049_00 }
const agir = (pedido: object) => compraAcao({ compraId: 'p', ...pedido } as never)
const receber = (quantidade: number, entregasVistas: number, compraId = 'p') =>
  compraAcao({ acao: 'receber', compraId, linhas: [{ itemId: 'i', quantidade }], entregasVistas })
const guardar = (estado: string, campos?: object, id = 'p') =>
  banco.gravar(`${RAIZ}/compras/${id}`, { ...requisicao, estado, cotacoes: [cotacao], recebimentos: [], ...campos })

test('dois pedidos criados juntos têm números seguidos', async () => {
  const criados = await Promise.all([1, 2].map(() => compraAcao({ acao: 'criar', requisicao })))
  expect(criados.map(({ numero }) => numero).sort()).toEqual(['001', '002'].map(n => `PC-${hoje().slice(0, 4)}/${n}`))
})

test.each([
  ['aguardando-aprovacao', { acao: 'mudar', estado: 'aprovado' }, 'não é possível'],
  ['aguardando-aprovacao', { acao: 'mudar', estado: 'reprovado' }, 'não é possível'],
  ['cotacao', { acao: 'mudar', estado: 'pedido' }, 'não é possível'],
  ['aguardando-aprovacao', { acao: 'editar', requisicao }, 'mudou de etapa'],
  [
    'cotacao',
    { acao: 'editar', requisicao: { itens: [{ id: 'i', descricao: 'X', quantidade: 0 }] } },
    'quantidade de "X"',
  ],
  ['aprovado', { acao: 'cotar', cotacao }, 'não recebe mais'],
  ['cotacao', { acao: 'cotar', cotacao: { ...cotacao, fornecedorId: 'sumiu' } }, 'escolha outro'],
  ['pedido', { acao: 'escolher', cotacaoId: 'c' }, 'não pode receber cotação vencedora'],
  ['aprovado', { acao: 'receber', linhas: [{ itemId: 'i', quantidade: 1 }], entregasVistas: 0 }, 'não é possível'],
  ['pedido', { acao: 'receber', linhas: [{ itemId: 'outro', quantidade: 1 }], entregasVistas: 0 }, 'o que chegou'],
])('em %s, %j é recusado', async (estado, pedido, frase) => {
  await guardar(estado)
  await expect(agir(pedido)).rejects.toThrow(frase)
})

test('dois editam a requisição: o que cada um mudou fica', async () => {
  await guardar('requisicao', { justificativa: 'Obra' })
  const aoAbrir = { ...requisicao, justificativa: 'Obra' }
  const outro = { id: 'j', descricao: 'Prato', quantidade: 5 }
  await agir({ acao: 'editar', aoAbrir, requisicao: { ...aoAbrir, justificativa: 'Festa' } })
  const editada = await agir({ acao: 'editar', aoAbrir, requisicao: { ...aoAbrir, itens: [...aoAbrir.itens, outro] } })
  expect(editada).toMatchObject({ justificativa: 'Festa', itens: [{ id: 'i' }, { id: 'j' }] })
})

test('outra vencedora recomeça a aprovação', async () => {
  await guardar('reprovado', { aprovacao1: { porUid: 'a' }, motivoReprovacao: 'Caro' })
  expect(await agir({ acao: 'escolher', cotacaoId: 'c' })).toMatchObject({
    estado: 'aguardando-aprovacao',
    aprovacao1: null,
    motivoReprovacao: '',
  })
})

test.each([
  [1_049_00, 4_000, [400_00, 649_00]],
  [1_051_00, 9_999, [1_051_00]],
  [40_00, 4_000, [40_00]],
])(
  'cotado em %d, com a primeira entrega de %d repetida, as contas somam a cotação',
  async (total, primeira, contas) => {
    const compraId = `p${total}`
    await guardar('cotacao', { cotacoes: [{ ...cotacao, valorTotalCentavos: total }], empresaId: compraId }, compraId)
    await agir({ acao: 'escolher', cotacaoId: 'c', compraId })
    await banco.atualizar(`${RAIZ}/compras/${compraId}`, { estado: 'pedido' })
    await Promise.allSettled([receber(primeira, 0, compraId), receber(primeira, 0, compraId)])
    expect((await receber(10_000, 1, compraId)).estado).toBe('concluido')
    const lancadas = (await banco.buscar<Despesa>(`${RAIZ}/despesas`)).filter(({ empresaId }) => empresaId === compraId)
    expect(lancadas.map(({ valorCentavos }) => valorCentavos)).toEqual(contas)
  },
)

test('com o mês fechado a entrega fica registrada, e a conta espera; lança-se uma vez só', async () => {
  await guardar('pedido', { cotacaoVencedoraId: 'c' })
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: hoje().slice(0, 7) })
  expect(await receber(10_000, 0)).toMatchObject({
    temEntregaPorLancar: true,
    recebimentos: [{ despesaPendente: true }],
  })
  await expect(agir({ acao: 'lancar', entrega: 0 })).rejects.toThrow('FECHADA')
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '' })
  expect(await agir({ acao: 'lancar', entrega: 0 })).toMatchObject({ temEntregaPorLancar: false })
  await expect(agir({ acao: 'lancar', entrega: 0 })).rejects.toThrow('não tem despesa por lançar')
})

test('o RH não compra', async () => {
  await entrarNoTeste(servidor, 'RH')
  await expect(compraAcao({ acao: 'criar', requisicao })).rejects.toMatchObject({ code: 'permission-denied' })
})
