/*
 * On a five-minute schedule, moves the WhatsApp queue along for one environment, with AINDA_SAI
 * filtering the work.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { AINDA_SAI, andarComAFila } from './andarComAFila'

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'wa_fila', filtros: [AINDA_SAI] }],
  executar: ({ ambiente }, meios) => andarComAFila(meios, ambiente),
})
