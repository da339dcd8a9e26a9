/*
 * Shows the checkup card for today, holding it behind the reading state: the hook returns both
 * together, and here the result is split from the rest.
 */
import { hoje } from '@/data/calendario/fuso'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { CartaoDeCheckup } from '@/data/ui/pessoas/CartaoDeCheckup'
import { useCheckupFinanceiro } from './useCheckupFinanceiro'

export function CheckupFinanceiro() {
  const { resultado, ...leitura } = useCheckupFinanceiro(hoje())
  return (
    <AguardarLeitura leitura={leitura} oQue="os lançamentos">
      <CartaoDeCheckup titulo="Checkup do financeiro" resultado={resultado} />
    </AguardarLeitura>
  )
}
