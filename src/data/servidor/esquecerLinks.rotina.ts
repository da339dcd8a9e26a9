import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({ quando: '25 3 * * 0', executar: ({ links }) => links.esquecerVencidos() })
