import type { Transacao } from '@nuvem/servidor/banco'
import { chavesDoRegistro, colecaoDasReservas, idDaReserva, registroDaReserva } from '../chaves/catalogo'

/**
 * Reserva as chaves únicas de um registro que o servidor cria, no mesmo commit. Se uma já é de outro, responde o id dele,
 * e quem chama recusa. A de um registro que `sai` neste commit passa para este.
 */
export async function reservarChaves(
  t: Transacao,
  orgId: string,
  { colecao, id, dados, sai }: { colecao: string; id: string; dados: object; sai?: ReadonlySet<string> },
): Promise<string | null> {
  for (const { especie, valor } of chavesDoRegistro(colecao, dados)) {
    const caminho = `orgs/${orgId}/${colecaoDasReservas(colecao)}/${idDaReserva(orgId, especie.tipo, valor)}`
    const reserva = await t.ler<{ ref?: string }>(caminho)
    if (reserva?.ref && reserva.ref !== id && !sai?.has(reserva.ref)) {
      // A reserva que sobrou de um registro apagado ou mudado não é de ninguém.
      const dono = await t.ler<object>(`orgs/${orgId}/${colecao}/${reserva.ref}`)
      if (dono && chavesDoRegistro(colecao, dono).some(tem => tem.valor === valor)) return reserva.ref
    }
    t.gravar(caminho, registroDaReserva(colecao, especie, id, new Date().toISOString()))
  }
  return null
}
