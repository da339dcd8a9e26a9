/*
 * Runs `contas.limpar()` daily at 03:10, as the cron expression says.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({ quando: '10 3 * * *', executar: ({ contas }) => contas.limpar() })
