/*
 * Splits overdue balances by what stands between them and collection, and compares the last
 * opening of the invoice link with the last charge. vencidoPorSituacao asks estadoDaPromessa about
 * each overdue invoice with a balance; acessoDepoisDaCobranca stands apart and works on
 * timestamps. The current day comes in as an argument.
 */
import type { Dia } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { faturaEmAberto } from '@/data/empresa/faturas'
import type { AcompanhamentoDaCobranca } from '../cobrar/pausaDaCobranca'
import { faturaContestada } from '../fatura/faturaContestada'
import { faturaVencida } from '../fatura/vencimento'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'

type ComPromessa = Pick<AcompanhamentoDaCobranca, 'promessaPara'>

export function estadoDaPromessa(fatura: Fatura, combinado: ComPromessa | undefined, hoje: Dia) {
  const dia = combinado?.promessaPara
  if (!dia) return null
  // Comes before the date tests, so an invoice no longer open gives 'cumprida' even when the
  // promised day has passed.
  if (!faturaEmAberto(fatura)) return 'cumprida'
  if (dia === hoje) return 'vence-hoje'
  return dia > hoje ? 'no-prazo' : 'quebrada'
}

export function vencidoPorSituacao(
  faturas: readonly Fatura[],
  combinados: ReadonlyMap<string, ComPromessa>,
  hoje: Dia,
) {
  // Returns a new object per call because the loop mutates the groups; one shared object would mix
  // the three totals.
  const nada = () => ({ quantidade: 0, centavos: 0 })
  const vencido = { vencidoCentavos: 0, emDisputa: nada(), comPromessa: nada(), aCobrar: nada() }
  for (const fatura of faturas) {
    const saldo = faturaVencida(fatura, hoje) ? saldoEmAbertoDaFatura(fatura, hoje) : 0
    if (saldo <= 0) continue
    const promessa = estadoDaPromessa(fatura, combinados.get(fatura.id), hoje)
    const prometida = promessa === 'no-prazo' || promessa === 'vence-hoje'
    // A dispute wins over a promise, and a broken promise goes back to aCobrar. Each invoice
    // enters one group, so the three centavos add up to vencidoCentavos.
    const grupo = vencido[faturaContestada(fatura) ? 'emDisputa' : prometida ? 'comPromessa' : 'aCobrar']
    grupo.quantidade++
    grupo.centavos += saldo
    vencido.vencidoCentavos += saldo
  }
  return vencido
}

/** Coleção `portal_financeiro_acessos`: a última vez que o link das faturas foi aberto. O id é o do cliente. */
export interface AcessoAoPortalFinanceiro {
  id: string
  clienteId: string
  ultimoAcessoEm: string
}

export function acessoDepoisDaCobranca(
  acesso: { ultimoAcessoEm?: unknown } | null | undefined,
  cobrancas: readonly { em: unknown }[],
) {
  const acessoEm = typeof acesso?.ultimoAcessoEm === 'string' ? paraISO(acesso.ultimoAcessoEm) : ''
  const ultimaCobranca =
    cobrancas
      .map(({ em }) => paraISO(em))
      .sort()
      .at(-1) ?? ''
  const datas = { acessoEm, ultimaCobranca }
  if (!acessoEm) return { estado: 'nunca', ...datas } as const
  if (!ultimaCobranca) return { estado: 'sem-cobranca', ...datas } as const
  // A tie counts as after the charge.
  return { estado: acessoEm >= ultimaCobranca ? 'depois-da-cobranca' : 'antes-da-cobranca', ...datas } as const
}
