/*
 * Runs `varrerSemUso` at 04:30 on the 15th of each month.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({ quando: '30 4 15 * *', executar: ({ arquivos }) => arquivos.varrerSemUso('', Date.now()) })
