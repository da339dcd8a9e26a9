import type { Mes } from '@/data/calendario/dias'
import { comParametros } from '@/data/ui/parametrosDaUrl'

/** Os filtros eram do mês que se via; a empresa em que se está continua. */
export const noMes = (mes: Mes) => (atuais: URLSearchParams) =>
  comParametros({ mes, empresa: atuais.get('empresa') ?? '' })(new URLSearchParams())
