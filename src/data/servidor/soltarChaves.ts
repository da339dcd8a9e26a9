import type { Registro, Transacao } from '@nuvem/servidor/banco'
import { chavesDoRegistro, colecaoDasReservas, idDaReserva } from '../chaves/catalogo'

/** As chaves de um registro que some ficam livres; a que outro reservou, de quem este era repetido, continua dele. */
export async function soltarChaves(
  t: Transacao,
  orgId: string,
  colecao: string,
  registro: Registro<object>,
): Promise<void> {
  for (const { especie, valor } of chavesDoRegistro(colecao, registro)) {
    const caminho = `orgs/${orgId}/${colecaoDasReservas(colecao)}/${idDaReserva(orgId, especie.tipo, valor)}`
    if ((await t.ler<{ ref: string }>(caminho))?.ref === registro.id) t.apagar(caminho)
  }
}
