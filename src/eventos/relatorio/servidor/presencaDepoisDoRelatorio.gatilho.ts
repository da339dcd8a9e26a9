import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { conferirOQueACasaLe } from './conferirOQueACasaLe'

/** Um tablet sem rede conta tarde quem entrou; e uma presença anula-se, ou muda de função, com o relatório já fechado. */
export default gatilho<PresencaDeEvento>({
  colecao: 'eventos_presencas',
  quando: ({ antes, depois }) => antes?.funcao !== depois?.funcao,
  executar: ({ ambiente, antes, depois }, { banco }) =>
    conferirOQueACasaLe(banco, ambiente, (depois ?? antes)!.eventoId),
})
