import { formatarCentavos } from '@/data/texto/dinheiro'

export const Valor = ({ centavos }: { centavos: number }) => (
  <span className={centavos < 0 ? 'whitespace-nowrap text-red-700' : 'whitespace-nowrap'}>
    {formatarCentavos(centavos)}
  </span>
)
