import { hoje } from '@/data/calendario/fuso'
import { CartaoDeCheckup } from '@/data/ui/pessoas/CartaoDeCheckup'
import { AguardarLeitura } from '../periodo/AguardarLeitura'
import { useCheckupFinanceiro } from './useCheckupFinanceiro'

export function CheckupFinanceiro() {
  const { resultado, ...leitura } = useCheckupFinanceiro(hoje())
  return (
    <AguardarLeitura leitura={leitura}>
      <CartaoDeCheckup titulo="Checkup do financeiro" resultado={resultado} />
    </AguardarLeitura>
  )
}
