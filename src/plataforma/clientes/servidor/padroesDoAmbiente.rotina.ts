/*
 * Runs daily at 03:30, giving each environment the default settings it still lacks.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { guardarPadroes } from './padroesDoAmbiente'

export default rotinaPorAmbiente({
  quando: '30 3 * * *',
  executar: ({ ambiente }, { banco }) => guardarPadroes(banco, ambiente),
})
