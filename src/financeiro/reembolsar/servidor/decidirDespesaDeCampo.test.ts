/*
 * Exercises the whole life of a field expense: its approval or refusal by the server function, the
 * payable this creates under despesas/campo_ plus the expense id, and the later cancelling of that
 * payable. The tests share one environment, one organisation and one signed-in user, so whatever a
 * test writes or whoever it signs in is still there for the next. That is why each test uses its
 * own expense ids and why config/dp and the session are set again where they matter. Results are
 * read back from the stored documents, not from what the function returns.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { montarDespesaCampo, respostaDoFinanceiro } from '../despesaCampo'
import type { DespesaDeCampo } from '../tipos'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`${RAIZ}/${caminho}`, dados)
const ler = (caminho: string) => servidor.banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)
/**
 * The call goes by the name string while the types come from the module in the import, so the two
 * have to change together.
 */
const decidir = noServidor<typeof import('./decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')
const aprovar = (id: string) => decidir({ id, decisao: 'aprovar', em: '2025-03-20', centroCustoId: 'sede' })

/**
 * Base expense for the tests, which override just the fields they care about. The 200-character
 * description is longer than what a payable keeps, and the tipo is one with no category of its
 * own, so it lands in des-outras.
 */
const GASTO = montarDespesaCampo({
  porUid: 'beto',
  porNome: 'Beto',
  emISO: '2025-03-10T03:00:00.000Z',
  data: '2025-03-09',
  valorCentavos: 80_00,
  tipo: 'desconhecido',
  descricao: 'x'.repeat(200),
  qtdFotos: 1,
})

test('o gasto num posto fica com o posto e a empresa dele; sem posto, com o centro de custo', async () => {
  await guardar('postos/p', { contratoId: 'k' })
  await guardar('contratos/k', { empresaId: 'e' })
  // O contrato passou a outra empresa depois do gasto.
  await servidor.banco.atualizar(`${RAIZ}/contratos/k`, { empresaId: 'outra', valeDesde: '2025-04-01' })
  await guardar('despesas_campo/a', { ...GASTO, postoId: 'p' })
  await guardar('despesas_campo/b', GASTO)
  await Promise.all([aprovar('a'), aprovar('b')])
  const doPosto = await ler('despesas/campo_a')
  // The expense is of 2025-03-09 and the contract changes company from 2025-04-01, so the company
  // in force on the day of the expense, e, is the one expected.
  expect(doPosto).toMatchObject({ postoId: 'p', empresaId: 'e', categoriaId: 'des-outras', fornecedorNome: 'Beto' })
  // aprovar sends the cost centre sede for this one too, but the posto takes its place and the
  // field stays undefined. The description is cut from 200 to 180 characters.
  expect([doPosto!.centroCustoId, String(doPosto!.descricao).length]).toEqual([undefined, 180])
  expect(await ler('despesas/campo_b')).toMatchObject({ centroCustoId: 'sede', dataCompetencia: '2025-03-09' })
})

test('o gasto de um mês já fechado reembolsa-se sem o reabrir: pesa no primeiro aberto', async () => {
  await guardar('config/dp', { fechadoAte: '2025-12' })
  // 30 December falls in the closed 2025-12, so the first open day is 2026-01-01; the real date
  // survives in the note.
  await guardar('despesas_campo/do-ano-passado', { ...GASTO, data: '2025-12-30' })
  await aprovar('do-ano-passado')
  expect(await ler('despesas/campo_do-ano-passado')).toMatchObject({
    dataCompetencia: '2026-01-01',
    observacao: expect.stringContaining('É de 30/12/2025, de um mês que já tinha fechado.'),
  })
  // The closed month must not stay behind for the tests below, which use the same base.
  await guardar('config/dp', {})
})

test('recusar pede o motivo, e quem gastou, ou não é do financeiro, não decide', async () => {
  await guardar('config/dp', { compras: { quemLancaNaoAprova: true } })
  // The spender is given the uid of the signed-in Financeiro user, which makes this that user's
  // own expense.
  await guardar('despesas_campo/meu', { ...GASTO, porUid: servidor.uids.Financeiro })
  await guardar('despesas_campo/c', GASTO)
  await expect(aprovar('meu')).rejects.toThrow('Quem gastou não decide')
  // A reason made of blanks counts as no reason, and the failed attempt leaves the expense open to
  // the refusal that follows.
  await expect(decidir({ id: 'c', decisao: 'recusar', motivo: '  ' })).rejects.toThrow('Diga por que')
  await decidir({ id: 'c', decisao: 'recusar', motivo: 'Sem nota' })
  // A refusal is final for this path: approving afterwards fails.
  await expect(aprovar('c')).rejects.toThrow('Recusada')
  await entrarNoTeste(servidor, 'Operacional')
  await expect(aprovar('meu')).rejects.toMatchObject({ code: 'permission-denied' })
})

test('o reembolso que o financeiro tira do Contas a Pagar deixa de se dar por certo a quem gastou; restaurado, volta', async () => {
  // The previous test leaves Operacional signed in, and that role may not approve.
  await entrarNoTeste(servidor, 'Financeiro')
  await guardar('despesas_campo/d', GASTO)
  await aprovar('d')
  const resposta = async () => {
    // The mark on the expense is written by a trigger on the payable, so reading before the
    // triggers settle could return the earlier answer.
    await servidor.gatilhos.esperar()
    return respostaDoFinanceiro((await ler('despesas_campo/d')) as unknown as DespesaDeCampo)
  }
  // Kept as the reference: once the payable is back to Pendente, the answer has to contain this
  // same text again.
  const aprovada = await resposta()
  for (const [status, frase] of [
    ['Cancelada', 'cancelou o reembolso'],
    ['Pendente', aprovada],
  ] as const) {
    await servidor.banco.atualizar(`${RAIZ}/despesas/campo_d`, { status })
    expect(await resposta()).toContain(frase)
  }
  // Deleting the payable, here from Pendente, must read the same to the spender as cancelling it.
  await servidor.banco.apagar(`${RAIZ}/despesas/campo_d`)
  expect(await resposta()).toContain('cancelou o reembolso')
})

test('o reembolso cancelado antes de isto se guardar também se diz a quem gastou', async () => {
  for (const [id, status] of [
    ['antigo', 'Cancelada'],
    ['vivo', 'Pago'],
  ]) {
    // Creating a payable does not fire the trigger, which needs an earlier state, so these
    // expenses stay without reembolsoCancelado until the routine runs.
    await guardar(`despesas/campo_${id}`, { status })
    await guardar(`despesas_campo/${id}`, { ...GASTO, situacao: 'aprovada', despesaId: `campo_${id}` })
  }
  await guardar('despesas_campo/sem-conta', { ...GASTO, situacao: 'aprovada' })
  await servidor.rotinas.rodar('reembolsosPorConferir', lerOrgIdAtual())
  expect(await ler('despesas_campo/antigo')).toMatchObject({ reembolsoCancelado: true })
  expect(await ler('despesas_campo/vivo')).toMatchObject({ reembolsoCancelado: false })
  // Sem isto, voltava a conferir-se para sempre.
  expect(await ler('despesas_campo/sem-conta')).toMatchObject({ reembolsoCancelado: false })
})
