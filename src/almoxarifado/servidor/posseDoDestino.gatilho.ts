/*
 * Rebuilds what a holder has in hand whenever an exit or return document is created, changed or
 * deleted. Other document types are ignored.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type QuemTem, quemTem } from '../saldos/posse'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'

const movePosse = ({ tipo }: Pick<DocumentoDoAlmoxarifado, 'tipo'>): boolean => tipo === 'saida' || tipo === 'devolucao'

export default gatilho<DocumentoDoAlmoxarifado>({
  colecao: 'almox_documentos',
  quando: ({ antes, depois }) => [antes, depois].some(documento => documento && movePosse(documento)),
  async executar({ ambiente, antes, depois }, { banco }) {
    // If the destination changed, both the old and the new holder are rebuilt; if it is the same,
    // the shared key leaves one.
    const donos = new Map<string, QuemTem>()
    for (const documento of [antes, depois]) {
      const dono = quemTem(documento?.destino)
      if (dono) donos.set(`${dono.tipo}|${dono.id}`, dono)
    }
    const { refazerPosse } = await import('./refazerPosse')
    for (const dono of donos.values()) await refazerPosse(banco, ambiente, dono)
  },
})
