import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ponto } from '@/ponto/tipos'
import { passarAFichaQueFicou } from './passarAFichaQueFicou'

/**
 * O relógio que estava sem rede ainda manda batidas com a ficha que saiu numa junção: são de quem ficou. Quem importa um
 * arquivo confere as fichas ao gravar: são centenas de milhares de batidas, e uma a uma ocupariam o servidor por meia hora.
 */
export default gatilho<Ponto>({
  colecao: 'pontos',
  quando: ({ antes, depois }) => !antes && !!depois?.funcionarioId && depois.metodo !== 'importado',
  executar: ({ ambiente, id, depois }, { banco }) =>
    passarAFichaQueFicou(banco, ambiente, 'pontos', id, depois!.funcionarioId),
})
