/*
 * Bills the previous month for each environment on the first, counting from `marcada` and not from
 * the clock at run time.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturarContratos } from './faturarContratos'

export default rotinaPorAmbiente({
  quando: '0 6 1 * *',
  executar: ({ ambiente, marcada }, { banco }) =>
    faturarContratos(banco, ambiente, mesAnterior(diaNoFuso(marcada.toISOString()).slice(0, 7))),
})
