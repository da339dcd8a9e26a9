/*
 * Validates the document and hands it to gravarDocumento, whose result is the answer.
 */
import { z } from 'zod'
import { acaoDoAlmoxarifado } from './acao'
import { documentoParaGravar } from './entradas'
import { gravarDocumento } from './gravarDocumento'

export default acaoDoAlmoxarifado({
  entrada: z.object({ documento: documentoParaGravar }),
  executar: ({ documento }, contexto) => gravarDocumento(contexto, documento),
})
