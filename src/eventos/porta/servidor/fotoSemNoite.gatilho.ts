/*
 * When a photo is created, deletes it again if its event no longer exists, using the helper shared
 * with attempts.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { FotoDeConferencia } from '../../tiposDaNoite'
import { apagarSemNoite } from './semNoite'

export default gatilho<FotoDeConferencia>({
  colecao: 'eventos_fotos',
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, id, depois }, meios) =>
    apagarSemNoite(meios, ambiente, 'eventos_fotos', { id, eventoId: depois!.eventoId }),
})
