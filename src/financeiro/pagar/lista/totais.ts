import { somaDe } from '@/data/empresa/somaDe'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoAPagar } from '../../saldoDaDespesa'

/** De uma conta paga, o que saiu; de uma em aberto, só o que falta. */
export const quantoPesa = (conta: Despesa): number =>
  conta.status === 'Pago' ? (conta.valorPagoCentavos ?? conta.valorCentavos) : saldoAPagar(conta)

/** O que está em aberto e o que se pagou, como nos cartões, quando não é o valor cheio que a lista mostra. */
export function textoDasPartes(linhas: readonly Despesa[], lancadoCentavos: number): string {
  const soma = (pagas: boolean) =>
    somaDe(
      linhas.filter(({ status }) => (status === 'Pago') === pagas),
      quantoPesa,
    )
  return Object.entries({ 'em aberto': soma(false), pagos: soma(true) })
    .filter(([, centavos]) => centavos && centavos !== lancadoCentavos)
    .map(([nome, centavos]) => `${formatarCentavos(centavos)} ${nome}`)
    .join(' e ')
}
