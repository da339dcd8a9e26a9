/*
 * Keeps the days without service current by re-marking them when a field they derive from changes.
 * The collection of the changed document decides the reach: everything for config, what is done at
 * one posto, what belongs to a contract's clients, or just the ronda or checklist itself.
 */
import { CAMPO_ID, type Filtro, iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { FEITOS_NUM_LUGAR, marcarSemServico } from './semServico'

const DO_LUGAR = ['postoId', 'clienteId', 'diasSemana', 'programasAnteriores', 'anteriores']

/** O que, em cada coleção, diz em que dias um lugar não funciona. */
const O_QUE_CONTA: Readonly<Record<string, readonly string[]>> = {
  postos: ['status', 'fechaEm', 'fechaNoFeriado', 'uf', 'municipio', 'contratoId', 'anteriores'],
  contratos: ['clienteId', 'vigenciaInicio'],
  // Os feriados da empresa.
  config: ['feriadosExtras', 'feriadosLocais', 'localPadrao'],
  ...Object.fromEntries(FEITOS_NUM_LUGAR.map(colecao => [colecao, DO_LUGAR])),
}

export default gatilho({
  colecao: Object.keys(O_QUE_CONTA),
  // Missing and null count as equal. semServico is not among the watched fields, so writing the
  // result does not start another round. Deletions are ignored.
  quando: ({ colecao, antes, depois }) =>
    !!depois && O_QUE_CONTA[colecao]!.some(campo => !iguais(antes?.[campo] ?? null, depois[campo] ?? null)),
  async executar({ ambiente, colecao, id, antes, depois }, { banco }) {
    const marcar = (filtros?: Filtro[], colecoes?: string[]) => marcarSemServico(banco, ambiente, { filtros, colecoes })
    if (colecao === 'config') return marcar()
    if (colecao === 'postos') return marcar([['postoId', '==', id]])
    if (colecao === 'contratos')
      return marcar([['clienteId', 'in', [antes, depois].flatMap(contrato => contrato?.clienteId ?? [])]])
    return marcar([[CAMPO_ID, '==', id]], [colecao])
  },
})
