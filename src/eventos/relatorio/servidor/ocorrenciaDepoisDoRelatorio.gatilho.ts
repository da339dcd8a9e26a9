import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { OcorrenciaDoEvento } from '../../tiposDaNoite'
import { conferirOQueACasaLe } from './conferirOQueACasaLe'

/** O supervisor escreve no livro da noite também com o relatório fechado, ou o telefone dele estava sem sinal. */
export default gatilho<OcorrenciaDoEvento>({
  colecao: 'eventos_ocorrencias',
  quando: ({ antes, depois }) => !antes && !!depois,
  executar: ({ ambiente, depois }, { banco }) => conferirOQueACasaLe(banco, ambiente, depois!.eventoId),
})
