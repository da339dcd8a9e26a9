import type { Transacao } from '@nuvem/servidor/banco'
import type { QuemTem } from '../saldos/posse'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'

/** Tudo o que uma pessoa ou um posto já recebeu e devolveu. */
export async function documentosDeQuemTem(
  t: Pick<Transacao, 'buscar'>,
  raiz: string,
  { tipo, id }: QuemTem,
): Promise<DocumentoDoAlmoxarifado[]> {
  const campo = tipo === 'pessoa' ? 'destino.funcionarioId' : 'destino.postoId'
  const documentos = await t.buscar<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos`, {
    filtros: [[campo, '==', id]],
  })
  // O posto de uma pessoa também está no destino dela.
  return documentos.filter(({ destino }) => destino?.tipo === tipo)
}
