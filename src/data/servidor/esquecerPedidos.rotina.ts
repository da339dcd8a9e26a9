/*
 * Clears old requests in each environment on Sundays, measuring age from the scheduled time.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { esquecerPedidosAntigos } from '@nuvem/servidor/funcoes/umaVez'

export default rotinaPorAmbiente({
  quando: '20 3 * * 0',
  executar: ({ ambiente, marcada }, { banco }) => esquecerPedidosAntigos(banco, ambiente, marcada.getTime()),
})
