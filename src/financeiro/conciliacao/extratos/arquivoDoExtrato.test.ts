/*
 * Checks that two simultaneous imports of the same statement leave a single history record and
 * that both callers receive its id. It runs against the test environment's server, so the
 * duplicate has to be settled by the real save path.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { lerAtorAtual } from '@/sessao/atual'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { ContaFinanceira } from '../../contas/tipos'
import { guardarNoHistorico, lerArquivoDoExtrato } from './arquivoDoExtrato'

const { servidor } = await entrarNoAmbienteDeTeste()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

const OFX = `<OFX><BANKACCTFROM><BANKID>341<ACCTID>1</BANKACCTFROM><BANKTRANLIST>
<STMTTRN><TRNTYPE>CREDIT<DTPOSTED>20261210<TRNAMT>150.00<FITID>a<MEMO>PIX</STMTTRN></BANKTRANLIST></OFX>`

test('o mesmo extrato importado por dois ao mesmo tempo fica uma vez no histórico, e os dois seguem com ele', async () => {
  const conta = { apelido: 'Movimento', tipo: 'corrente', ativo: true }
  await servidor.banco.gravar(`${RAIZ}/contas_financeiras/c`, conta)
  const [lido] = await lerArquivoDoExtrato(new File([OFX], 'dezembro.ofx'))
  const guardar = () => guardarNoHistorico(lido!, { ...conta, id: 'c' } as ContaFinanceira, lerAtorAtual()!)
  // Started together so that both can pass the first duplicate check before either record exists.
  const [um, outro] = await Promise.all([guardar(), guardar()])
  expect(um.extratoId).toBe(outro.extratoId)
  // Exactly one call must report an existing record: the one whose save lost.
  expect([um, outro].filter(({ igual }) => igual)).toHaveLength(1)
  expect(await servidor.banco.contar(`${RAIZ}/extratos_importados`)).toBe(1)
})
