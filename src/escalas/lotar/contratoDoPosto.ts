import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Contrato } from '@/faturamento/tipos'
import type { Posto } from '../tipos'

/**
 * O contrato de cada posto: o que ele aponta, o que o lista, ou o único do cliente — dos que estão em vigor ou, sem
 * nenhum, dos que acabaram.
 */
export function contratoDoPosto(contratos: readonly Contrato[], emVigor: (contrato: Contrato) => boolean) {
  const porId = mapaPorId(contratos)
  const porEndereco = new Map(
    contratos.flatMap(contrato => (contrato.enderecos ?? []).map(({ postoId }) => [postoId, contrato])),
  )
  const porCliente = agruparPor(contratos, ({ clienteId }) => clienteId)
  return ({ id, contratoId, clienteId }: Posto): Contrato | undefined => {
    const doCliente = porCliente.get(clienteId) ?? []
    const vigentes = doCliente.filter(emVigor)
    const unico = vigentes.length ? vigentes : doCliente
    return porId.get(contratoId ?? '') ?? porEndereco.get(id) ?? (unico.length === 1 ? unico[0] : undefined)
  }
}
