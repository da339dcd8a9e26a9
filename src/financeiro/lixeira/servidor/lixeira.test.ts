/*
 * Exercises the trash from the outside, through the same actions used for expenses and invoices,
 * against the test environment's database. Each case stores the documents it needs, acts, and then
 * checks the refusal text or what was left stored. The database is shared by all the cases, so
 * documents survive from one to the next unless overwritten or removed.
 */
import { beforeEach, expect, test } from 'vitest'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { despesaAcao } from '../../pagar/chamadas'

const { banco } = (await entrarNoAmbienteDeTeste('Admin')).servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
/**
 * Both helpers prefix the organisation's root, so the paths in the cases stay relative to it.
 */
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const ler = (caminho: string) => banco.ler<Record<string, unknown>>(`${RAIZ}/${caminho}`)
const motivo = 'Lançado em dobro'
type Acao = 'excluir' | 'restaurar' | 'apagar-de-vez'
const naConta = (acao: Acao, despesaId = 'd') => despesaAcao({ acao, despesaId, motivo })
const naFatura = (acao: Acao) => acaoDaFatura({ acao, faturaId: 'f', motivo })

/**
 * Amounts are in centavos, with the underscore before the cents: 900_00 is R$ 900,00.
 */
const CONTA = { status: 'Pendente', valorCentavos: 900_00, dataCompetencia: '2025-03-10', empresaId: 'e' }
const FATURA = { status: 'Emitida', valorCentavos: 900_00, competencia: '2025-03', clienteId: 'c', contratoId: 'k' }

beforeEach(async () => {
  await guardar('contratos/k', { clienteId: 'c' })
  // These two would change the outcome of a later case: another invoice in the same month blocks a
  // restore, and a measurement left behind may point to a different invoice.
  for (const resto of ['faturas/outra', 'medicoes/m']) await banco.apagar(`${RAIZ}/${resto}`)
})

// A single centavo paid is enough to refuse the exclusion, and so is belonging to a bank
// remittance.
test.each([
  [{ valorPagoCentavos: 1 }, 'Já saiu dinheiro'],
  [{ remessa: { nsa: 1 } }, 'arquivo do banco'],
])('a conta com %j não se exclui', async (campos, frase) => {
  await guardar('despesas/d', { ...CONTA, ...campos })
  await expect(naConta('excluir')).rejects.toThrow(frase)
})

test('só se apaga de vez o que está na lixeira e não seria lançado de novo; a cópia fica', async () => {
  await guardar('despesas/d', CONTA)
  await guardar('despesas/fixa_luz_2025-03', CONTA)
  // The account exists but has not been excluded yet, so being in the trash is what is missing
  // here.
  await expect(naConta('apagar-de-vez')).rejects.toThrow('Só se apaga de vez')
  await naConta('excluir', 'fixa_luz_2025-03')
  // This one is in the trash and is still refused, because of its id: the refusal comes from
  // podeApagarDeVez.
  await expect(naConta('apagar-de-vez', 'fixa_luz_2025-03')).rejects.toThrow('lançado de novo')
  await naConta('excluir')
  await naConta('apagar-de-vez')
  expect(await ler('despesas/d')).toBeNull()
  // toMatchObject also compares array length, so the refused attempts must have left no record. It
  // relies on no earlier case having erased anything, since financeiro_apagados is not emptied
  // between cases.
  expect(await banco.buscar(`${RAIZ}/financeiro_apagados`)).toMatchObject([
    { colecao: 'despesas', doc: { id: 'd', valorCentavos: 900_00 }, empresaId: 'e', motivo, apagadoPor: 'Marta' },
  ])
})

// Each row gives the expense id, its origem, the path of its source, and the fields of that source
// while in force and once undone. The second severance stays confirmada in both states:
// reintegracao alone makes it count as undone.
test.each([
  ['rescisao_r_custo', 'rescisao', 'rescisoes/r', { situacao: 'confirmada' }, { situacao: 'desfeita' }],
  [
    'rescisao_volta_custo',
    'rescisao',
    'rescisoes/volta',
    { situacao: 'confirmada' },
    { situacao: 'confirmada', reintegracao: {} },
  ],
  ['complementar_c_p', 'folha-complementar', 'folhas_complementares/c', { canceladaEm: null }, { canceladaEm: 'x' }],
])('%s só volta enquanto vale o que a gerou', async (id, origem, fonte, emVigor, desfeita) => {
  await guardar(fonte, { contas: {}, ...emVigor })
  await guardar(`despesas/${id}`, { ...CONTA, origem })
  await naConta('excluir', id)
  await naConta('restaurar', id)
  // The restore just above took the expense out of the trash, so it has to go back in before the
  // source is undone. That order leaves it there for the final attempt.
  await naConta('excluir', id)
  await guardar(fonte, { contas: {}, ...desfeita })
  await expect(naConta('restaurar', id)).rejects.toThrow('não é mais devido')
})

test('a comissão excluída não volta se o que nela se ganhou já passou à do mês seguinte; com a diferença de depois, volta', async () => {
  const comissao = (competencia: string, baseCentavos: number) => ({
    ...{ vendedorId: 'ana', vendedorNome: 'Ana', competencia },
    itens: [{ contratoId: 'k', faturaId: 'f', competenciaOrigem: '2025-03', baseCentavos }],
  })
  await guardar('despesas/marco', { ...CONTA, comissao: comissao('2025-03', 1_000_00) })
  await naConta('excluir', 'marco')
  const abril = { ...CONTA, dataCompetencia: '2025-04-01' }
  // April holds the same item from March with the same base of R$ 1.000,00, so what March owed has
  // already moved to April and restoring March would pay it twice.
  await guardar('despesas/abril', { ...abril, comissao: comissao('2025-04', 1_000_00) })
  await expect(naConta('restaurar', 'marco')).rejects.toThrow('já passou à de Ana de 04/2025')
  // With a base of R$ 200,00, April holds just a later difference, not the R$ 1.000,00 of March,
  // and both accounts may coexist.
  await guardar('despesas/abril', { ...abril, comissao: comissao('2025-04', 200_00) })
  await naConta('restaurar', 'marco')
  expect(await ler('despesas/marco')).toMatchObject({ status: 'Pendente' })
})

test('a fatura volta com o cliente, mas não se o mês já tem outra', async () => {
  await guardar('faturas/f', FATURA)
  await naFatura('excluir')
  // The second invoice has the same client, contract and month, which blocks the restore until it
  // is cancelled.
  await guardar('faturas/outra', FATURA)
  await expect(naFatura('restaurar')).rejects.toThrow('já tem fatura em 03/2025')
  await guardar('faturas/outra', { ...FATURA, status: 'Cancelada' })
  await naFatura('restaurar')
  const fatura = await ler('faturas/f')
  expect(fatura).toMatchObject({ ...FATURA, restauracoes: [{ por: 'Marta', motivoDaExclusao: motivo }] })
  // The marks of the exclusion must be gone after the restore; its motive survives in
  // restauracoes.
  expect([fatura!.exclusao, fatura!.canceladaEm]).toEqual([undefined, undefined])
})

test('a fatura de medição retoma a medição, se ninguém a faturou de novo', async () => {
  const medicao = { contratoId: 'k', competencia: '2025-03', status: 'Faturada' }
  await guardar('faturas/f', { ...FATURA, medicaoId: 'm' })
  await guardar('medicoes/m', { ...medicao, faturaGeradaId: 'f' })
  await naFatura('excluir')
  await naFatura('restaurar')
  // Restoring must leave the measurement billed and pointing to f again, as it was before the
  // exclusion.
  expect(await ler('medicoes/m')).toMatchObject({ ...medicao, faturaGeradaId: 'f' })
  await naFatura('excluir')
  // Now the measurement belongs to another invoice. Restoring f would bill it twice, yet erasing f
  // for good is still allowed.
  await guardar('medicoes/m', { ...medicao, faturaGeradaId: 'outra' })
  await expect(naFatura('restaurar')).rejects.toThrow('cobraria em dobro')
  await naFatura('apagar-de-vez')
  expect(await ler('faturas/f')).toBeNull()
})
