/*
 * Runs daily at 03:50, passing the current time to `varrerInterrompidos`.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({
  quando: '50 3 * * *',
  executar: ({ arquivos }) => arquivos.varrerInterrompidos('', Date.now()),
})
