/*
 * Runs event money through a bank account on the test server and checks that both the statement
 * and the stored balance take it in. The records are written straight to the database, the
 * statement is read from them, and then a real transfer is made through the server function. The
 * order matters, since the transfer changes the balance that the statement starts from.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { normalizarParametrosDoCaixa } from '../caixa/parametros'
import { lerExtratoDoSistema } from './baixarExtrato'
import type { ContaFinanceira } from './tipos'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const gravar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)
const lerConta = async () => (await banco.ler<ContaFinanceira>(`${RAIZ}/contas_financeiras/banco`))!
const transferir = noServidor<typeof import('../servidor/transferirEntreContas.funcao')>('transferirEntreContas')

test('o dinheiro dos eventos que passou pela conta está no extrato e no saldo dela', async () => {
  const saldo = { valorCentavos: 1_000_00, em: '2026-03-01', origem: 'digitado' }
  await gravar('contas_financeiras/banco', { apelido: 'Movimento', saldo })
  await gravar('contas_financeiras/outra', { apelido: 'Reserva', saldo })
  const noBanco = { fitid: 'x', memo: '', em: '2026-03-16', contaId: 'banco' }
  const remessa = { data: '2026-03-16', semArquivo: true, nsa: 0, status: 'paga', presencaIds: ['ana'] }
  // The batch names no account of its own; the link between this payment and 'banco' is in
  // `noExtrato`, under the same key as the attendance.
  await gravar('eventos_remessas/fora', { ...remessa, vinculos: { ana: 'ana' }, noExtrato: { ana: noBanco } })
  await gravar('eventos_presencas/ana', {
    eventoId: 'n',
    localId: 'l',
    data: '2026-03-14',
    prestadorNome: 'Ana',
    diariaCentavos: 150_00,
    pagamento: 'pago',
    pagoEm: '2026-03-16T12:00:00.000Z',
    remessaId: 'fora',
  })
  const recebimentos = [{ em: '2026-03-20', valorCentavos: 400_00, contaBancariaId: 'banco' }]
  await gravar('eventos_faturas/f', { status: 'paga', competencia: '2026-03', totalCentavos: 400_00, recebimentos })

  const marco = { de: '2026-03-01', ate: '2026-03-31' }
  const lido = await lerExtratoDoSistema(await lerConta(), marco, normalizarParametrosDoCaixa())
  // From 1,000.00 on 1 March, 400.00 received and 150.00 paid give 1,250.00.
  expect(lido).toMatchObject({
    extrato: { entradasCentavos: 400_00, saidasCentavos: 150_00 },
    saldo: { valorCentavos: 1_250_00 },
    avisoDosEventos: null,
  })
  await transferir({ deContaId: 'banco', paraContaId: 'outra', valorCentavos: 50_00, em: '2026-03-25' })
  // The account is read again because the transfer rewrote it. 1,250.00 - 50.00 = 1,200.00; had
  // the events been left out, it would be 950.00.
  expect((await lerConta()).saldo?.valorCentavos).toBe(1_200_00)
})
