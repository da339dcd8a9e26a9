/*
 * Writes what a bank statement tells about an account: the day up to which it is reconciled, and
 * its balance. Both operations validate the input, read the account through the mesa, refuse or
 * skip older data, and save through mudarAConta. carimbarAConta is also exported by itself, for
 * callers that already hold the account and the mesa.
 */
import { z } from 'zod'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mudarComData } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { type ContaFinanceira, comOSaldoDoBanco, saldoConhecido } from '../../../contas/tipos'
import { recusarSe } from '../../casar/recusa'
import { lerConta, type MesaDaConciliacao } from '../../casar/servidor/mesa'
import { operacao } from '../../casar/servidor/operacao'

// Nem o dia conferido nem o do saldo voltam para trás: um dia futuro travaria os extratos seguintes.
const ateHoje = (dia: Dia): Dia => (dia > hoje() ? hoje() : dia)

const mudarAConta = (mesa: MesaDaConciliacao, conta: ContaFinanceira, campos: Partial<ContaFinanceira>) =>
  mudarComData(mesa, 'contas_financeiras', conta, campos)

export function carimbarAConta(
  mesa: MesaDaConciliacao,
  conta: ContaFinanceira,
  ate: string | null,
): 'carimbado' | 'ja-estava' {
  // A value with a time is accepted and cut to its day: 2024-03-10T12:00 becomes 2024-03-10.
  const dia = ate?.slice(0, 10) ?? ''
  recusarSe(!ehDiaIso(dia) && `data do extrato ilegível (${ate})`)
  const conciliadoAte = ateHoje(dia)
  // ISO days sort as text in date order. The comparison uses the day already capped at today, so a
  // future day on an account stamped today returns 'ja-estava' without a write.
  if ((conta.conciliadoAte ?? '') >= conciliadoAte) return 'ja-estava'
  mudarAConta(mesa, conta, { conciliadoAte, conciliadoPor: mesa.ato.porNome.slice(0, 120), conciliadoEm: mesa.ato.em })
  return 'carimbado'
}

export const carimbarConciliadoAte = operacao(
  z.object({ contaId: umId, ate: z.string().max(40) }),
  async ({ contaId, ate }, mesa) => carimbarAConta(mesa, await lerConta(mesa, contaId), ate),
)

const doArquivo = z.string().max(200).optional()

export const gravarSaldo = operacao(
  z.object({
    contaId: umId,
    valorCentavos: z.number().int().min(-1e13).max(1e13),
    em: z.string().refine(ehDiaIso),
    ofxAcctId: doArquivo,
    ofxBankId: doArquivo,
  }),
  async ({ contaId, valorCentavos, em, ofxAcctId, ofxBankId }, mesa) => {
    // The account must be read first, because the refusal below compares its stored balance with
    // the day in the file.
    const conta = await lerConta(mesa, contaId)
    // No mesmo dia vale o arquivo: o número do banco corrige o digitado.
    recusarSe(
      !!conta.saldo &&
        saldoConhecido(conta.saldo).em > em &&
        'A conta já tem um saldo mais recente — este arquivo não volta o saldo para trás.',
    )
    // The account and bank numbers are added just when the file has them, so a file without them
    // leaves the stored ones in place.
    mudarAConta(mesa, conta, {
      ...comOSaldoDoBanco(conta, { valorCentavos, em: ateHoje(em), origem: 'ofx' }),
      ...(ofxAcctId && { ofxAcctId }),
      ...(ofxBankId && { ofxBankId }),
    })
    return null
  },
)
