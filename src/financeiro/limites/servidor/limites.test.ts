/*
 * Exercises limits, the approval box and the budget against a test server, with its functions and
 * triggers running. Writes that a person would make go through the client functions under a chosen
 * login, while the scenery and the checks use the database directly. Since the box is filled by
 * triggers, every look at it goes through naCaixa, which waits for them first.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import { ligarAmbiente } from '@/sessao/ambiente'
import type { PedidoNaCaixa } from '../../aprovar/caixa/caixa'
import { gravarOrcamento } from '../../orcamento/gravarOrcamento'
import { gravarLimite } from '../useLimites'
import { caminhoDosLimites, lerLimites } from './lerAvisosDosLimites'

const servidor = await abrirServidorDosTestes()
const { banco, uids } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const agir = noServidor<typeof import('../../servidor/despesaAcao.funcao')>('despesaAcao')

const RECUSADO = { code: 'permission-denied' }
/**
 * The ceiling is 100,000 centavos, that is R$ 1.000,00, for client c. The amounts in the tests are
 * chosen around it.
 */
const campos = { escopo: 'cliente', alvoId: 'c', tipo: 'valor', valorCentavos: 1_000_00, modo: 'aprovar' } as const

/**
 * The expense names only post p, and it counts for client c because the post belongs to that
 * client. As resto is spread last, it can replace any default.
 */
const lancar = (id: string, valorCentavos: number, resto: object = {}) =>
  banco.gravar(`${RAIZ}/despesas/${id}`, {
    status: 'Pendente',
    dataCompetencia: hoje(),
    categoriaId: 'cus-uniforme',
    postoId: 'p',
    valorCentavos,
    ...resto,
  })

/**
 * Without the wait, the read could happen before the triggers have reacted to the last write and
 * show the box as it was.
 */
async function naCaixa() {
  await servidor.gatilhos.esperar()
  return (await banco.buscar<PedidoNaCaixa>(`${RAIZ}/aprovacoes`)).map(({ alvoId, aprovadores }) => [
    alvoId,
    aprovadores,
  ])
}

// The list of limits is emptied and the post given back to client c, since tests change both. Each
// test starts logged in as Financeiro.
beforeEach(async () => {
  ligarAmbiente(AMBIENTE_DE_TESTE)
  await banco.gravar(`${RAIZ}/clientes/c`, { nome: 'Hospital' })
  await banco.gravar(`${RAIZ}/postos/p`, { nome: 'Portaria', clienteId: 'c' })
  await banco.gravar(caminhoDosLimites(AMBIENTE_DE_TESTE), { limites: [] })
  await entrarNoTeste(servidor, 'Financeiro')
})

test('dois editores não se apagam, ninguém tira um limite, e o que pede aprovação só o Admin muda', async () => {
  // Both calls write to the same document at once. If either worked from a stale list, only one
  // limit would be left.
  await Promise.all(['a', 'b'].map(id => gravarLimite({ id, campos })))
  expect(await lerLimites(banco, AMBIENTE_DE_TESTE)).toMatchObject([{ alvoNome: 'Hospital' }, { alvoNome: 'Hospital' }])
  // Financeiro could create this limit, but once it is stored with modo 'aprovar' the same login
  // cannot even turn it off.
  await expect(gravarLimite({ id: 'a', ativo: false })).rejects.toThrow('Só o Admin')
  await expect(gravarLimite({ id: 'z', campos: { ...campos, valorCentavos: 0 } })).rejects.toThrow('Informe quanto')
  await expect(setItem('financeiro_config', 'limites', { limites: [] })).rejects.toMatchObject(RECUSADO)
  await expect(deleteItem('financeiro_config', 'limites')).rejects.toMatchObject(RECUSADO)
  await entrarNoTeste(servidor, 'RH')
  await expect(gravarLimite({ id: 'z', campos })).rejects.toMatchObject(RECUSADO)
})

test('a caixa e o pagamento seguem o limite e o gasto, ainda que de outra conta', async () => {
  const esperando = [['farda', [uids.Admin]]]
  const pagar = () =>
    agir({ acao: 'pagar', despesaId: 'farda', em: hoje(), valorCentavos: 600_00, saldoVistoCentavos: 600_00 })
  await lancar('farda', 600_00)
  await gravarLimite({ id: 'a', campos })
  // 600,00 alone is under the ceiling of 1.000,00, so nothing waits yet.
  expect(await naCaixa()).toEqual([])
  // The salary takes the total to 1.200,00. It is not held itself, but it pushes the other account
  // into the box.
  await lancar('salario', 600_00, { categoriaId: 'cus-salario' })
  expect(await naCaixa()).toEqual(esperando)
  await expect(pagar()).rejects.toThrow(/Hospital passou do teto.*1\.200,00/)

  // With access narrowed to company 'e', the expected message goes from the month straight to the
  // payment, with no total in between. The access is restored before the test goes on.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  await expect(pagar()).rejects.toThrow(/passou do teto em \d\d\/\d{4} — este pagamento/)
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Financeiro}`, { permissoes: {} })

  await entrarNoTeste(servidor, 'Admin')
  await gravarLimite({ id: 'a', ativo: false })
  expect(await naCaixa()).toEqual([])
  await gravarLimite({ id: 'a', ativo: true })
  expect(await naCaixa()).toEqual(esperando)
  // Cancelling the salary brings the total back to 600,00, so the account leaves the box and the
  // same payment that was refused now goes through.
  await banco.atualizar(`${RAIZ}/despesas/salario`, { status: 'Cancelada' })
  expect(await naCaixa()).toEqual([])
  await pagar()
})

test('o que o posto gastou quando era deste cliente conta para o limite dele, ainda que tenha passado a outro', async () => {
  const mes = hoje().slice(0, 7)
  await gravarLimite({ id: 'a', campos })
  // The post changes client from the first day of this month, and the expense is dated the 10th of
  // the month before. In March that means a move on 03-01 and a cost on 02-10, which still belongs
  // to client c and, at 1.600,00, passes the ceiling.
  await banco.atualizar(`${RAIZ}/postos/p`, { clienteId: 'outro', valeDesde: `${mes}-01` })
  await lancar('farda', 1_600_00, { dataCompetencia: `${mesAnterior(mes)}-10` })
  expect(await naCaixa()).toEqual([['farda', [uids.Admin]]])
})

test('o orçamento mescla mês a mês, tem o ano por id e é só do financeiro', async () => {
  // Two months of one category are saved at the same time and both must remain. The month
  // '2025-01' lands in the document '2025', so the id keeps only the year.
  await Promise.all(['01', '02'].map(mes => gravarOrcamento('2025-01', { valores: { 'cus-epi': { [mes]: 5 } } })))
  expect(await banco.ler(`${RAIZ}/orcamentos/2025`)).toMatchObject({ valores: { 'cus-epi': { '01': 5, '02': 5 } } })
  await expect(setItem('orcamentos', '2024', { ano: '2025' })).rejects.toMatchObject(RECUSADO)
  await entrarNoTeste(servidor, 'RH')
  await expect(gravarOrcamento('2025-01', {})).rejects.toMatchObject(RECUSADO)
})
