/*
 * When a door attempt is created, removes it again if the event it names is no longer stored;
 * edits are ignored.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { TentativaDePorta } from '../../tiposDaNoite'
import { apagarSemNoite } from './semNoite'

export default gatilho<TentativaDePorta>({
  colecao: 'eventos_tentativas',
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, id, depois }, meios) =>
    apagarSemNoite(meios, ambiente, 'eventos_tentativas', { id, eventoId: depois!.eventoId }),
})
