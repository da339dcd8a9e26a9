import { comoLista } from '@/faturamento/fatura/leitura'

interface Titulo {
  conciliacao?: { antes?: unknown } | null
  conciliacoesAnteriores?: { antes?: unknown }[]
}

/** O desconto que uma linha do extrato deu sai com ela: vale o de antes da primeira que mexeu nele. */
export function descontoSemOExtrato({ conciliacao, conciliacoesAnteriores }: Titulo): { descontoCentavos?: number } {
  const antes = [...comoLista(conciliacoesAnteriores), conciliacao]
    .map(carimbo => carimbo?.antes as { descontoCentavos?: number | null } | undefined)
    .find(campos => campos && 'descontoCentavos' in campos)
  return antes ? { descontoCentavos: antes.descontoCentavos ?? undefined } : {}
}
