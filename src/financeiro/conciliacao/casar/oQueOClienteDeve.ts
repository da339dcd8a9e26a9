import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import type { LinhaQueEntra } from './dinheiroQueVolta'
import { descricaoDoTitulo } from './titulo'

/**
 * O resto de uma fatura chega meses depois, com juros ou em partes, e longe demais do vencimento para se oferecer como par. De
 * quem já devia, ainda assim não é uma venda nova.
 */
export function procuradorDoQueOClienteDeve(faturas: readonly Fatura[]) {
  let porCliente: Map<string, Fatura[]> | undefined
  return ({ data, valorCentavos, clienteId }: LinhaQueEntra): string[] => {
    if (!clienteId || valorCentavos <= 0) return []
    porCliente ??= agruparPor(faturas.filter(faturaEmAberto), fatura => fatura.clienteId)
    const [deve] = (porCliente.get(clienteId) ?? [])
      .map(fatura => ({ fatura, vence: fatura.dataVencimento ?? data, saldo: saldoSePagoEm(fatura, data) }))
      .filter(({ vence, saldo }) => saldo > 0 && (vence <= data || saldo === valorCentavos))
      .sort(
        (a, b) =>
          Math.abs(a.saldo - valorCentavos) - Math.abs(b.saldo - valorCentavos) || a.vence.localeCompare(b.vence),
      )
    if (!deve) return []
    const qual = descricaoDoTitulo('fatura', deve.fatura).replace('Fatura', 'fatura')
    return [
      `O cliente deve ${formatarCentavos(deve.saldo)} da ${qual}, com vencimento em ${diaBr(deve.vence)}. Se é este dinheiro, escolha-a em "conciliar uma parte": criar um recebimento o contaria duas vezes.`,
    ]
  }
}
