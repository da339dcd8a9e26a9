import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Contrato } from '@/faturamento/tipos'
import type { Posto } from '../tipos'

/** Os postos de um contrato em vigor: o que o posto aponta, o que lista o posto, ou o único que o cliente tem. */
export function postosCobertosPorContrato(postos: readonly Posto[], contratos: readonly Contrato[]): Set<string> {
  const porId = mapaPorId(contratos)
  const porEndereco = new Map(
    contratos.flatMap(contrato => (contrato.enderecos ?? []).map(({ postoId }) => [postoId, contrato])),
  )
  const porCliente = agruparPor(
    contratos.filter(({ status }) => status !== 'Encerrado'),
    ({ clienteId }) => clienteId,
  )
  const emVigor = ({ id, contratoId, clienteId }: Posto): boolean => {
    const doCliente = porCliente.get(clienteId) ?? []
    const contrato =
      porId.get(contratoId ?? '') ?? porEndereco.get(id) ?? (doCliente.length === 1 ? doCliente[0] : undefined)
    return !!contrato && (contrato.status ?? 'Ativo') === 'Ativo'
  }
  return new Set(postos.filter(emVigor).map(({ id }) => id))
}
