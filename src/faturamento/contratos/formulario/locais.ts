import { mapaPorId } from '@/data/empresa/mapaPorId'
import { temLogradouro } from '@/escalas/cerca/enderecoDoPosto'
import type { Posto } from '@/escalas/tipos'
import type { EnderecoDoContrato } from '../../tipos'

export interface LocaisDoContrato {
  clienteId: string
  enderecos: EnderecoDoContrato[]
  postosDesvinculados: string[]
}

/** A cidade vem junto: é por ela que a nota do contrato sabe onde o ISS é devido. */
export const localDoPosto = ({ id, nome, municipio, uf }: Posto): EnderecoDoContrato => ({
  postoId: id,
  postoNome: nome,
  logradouro: '',
  ...(municipio && uf && { cidade: municipio, uf }),
})

export const localQueFica = (local: EnderecoDoContrato): boolean => temLogradouro(local) || !!local.postoId

/**
 * O posto que é de outro contrato do cliente não entra sozinho: seria medido e contado nos dois. Quando o contrato passa a outro
 * cliente, os que iam nele continuam; os que só dizem de quem são, se `era` diz o cliente que os leva.
 */
export function conciliarLocais(
  locais: LocaisDoContrato,
  postos: readonly Posto[],
  contratoId: string | undefined,
  era?: string,
) {
  const postoDe = mapaPorId(postos)
  let desligados = 0
  const mantidos = locais.enderecos.flatMap((local): EnderecoDoContrato | [] => {
    const posto = postoDe.get(local.postoId ?? '')
    if (!posto) return local
    const vai = !!contratoId && (posto.contratoId ? posto.contratoId === contratoId : !!era && posto.clienteId === era)
    if (vai || posto.clienteId === locais.clienteId) return { ...local, postoNome: posto.nome || local.postoNome }
    if (!temLogradouro(local)) return []
    desligados++
    const { postoId, postoNome, ...proprio } = local
    return proprio
  })
  const deFora = new Set([...mantidos.map(({ postoId }) => postoId), ...locais.postosDesvinculados])
  const novos = postos
    .filter(({ id, clienteId }) => !!clienteId && clienteId === locais.clienteId && !deFora.has(id))
    .filter(posto => !posto.contratoId || posto.contratoId === contratoId)
  const enderecos = [...mantidos, ...novos.map(localDoPosto)]
  return { enderecos, adicionados: novos.map(({ nome }) => nome), desligados }
}
