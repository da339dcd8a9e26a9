import { numeroDaNota } from '@/data/texto/numeroDaNota'
import { eDeAntes } from '../saldos/acertosDasContagens'
import { quandoFoi } from '../saldos/documentosQueValem'
import { instanteDoNegocio } from '../saldos/instante'
import { mesmoPedido } from '../saldos/mesmoPedido'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado, MovimentoDoAlmoxarifado, Refeito } from '../tiposDoMaterial'
import { historiaDoQueSeContou } from './historiaDasContagens'
import type { MesaDoEstoque } from './mesaDoEstoque'

const entreQuem = ({ tipo, localId, localDestinoId, destino, fornecedorId }: DocumentoDoAlmoxarifado): string =>
  [tipo, localId, localDestinoId, chaveDoDestino(destino), fornecedorId].join('|')

/** Com o mesmo material, só se emendou o número da nota. */
function eDeOutraNota(documento: DocumentoDoAlmoxarifado, estornado: DocumentoDoAlmoxarifado): boolean {
  const [nota, antes] = [documento, estornado].map(({ notaFiscal }) => numeroDaNota(notaFiscal))
  return !!nota && !!antes && nota !== antes && !mesmoPedido(documento, estornado)
}

const LOGO_A_SEGUIR_MS = 3_600_000

/**
 * Um documento não se emenda: estorna-se, e escreve-se logo de novo, com o mesmo item e entre os mesmos. O destino é o de então: a
 * pessoa pode ter mudado de posto, e o posto, de cliente.
 */
export async function oQueRefaz(
  mesa: MesaDoEstoque,
  documento: DocumentoDoAlmoxarifado,
): Promise<Required<Pick<DocumentoDoAlmoxarifado, 'refaz' | 'destino'>> | null> {
  const { t, raiz } = mesa
  if (documento.tipo === 'ajuste') return null
  const desde = instanteDoNegocio(Date.parse(documento.quando) - LOGO_A_SEGUIR_MS)
  const porItem = await Promise.all(
    Array.from(new Set(documento.linhas.map(({ itemId }) => itemId)), itemId =>
      t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, {
        filtros: [
          ['itemId', '==', itemId],
          ['quando', '>=', desde],
        ],
      }),
    ),
  )
  const movimentos = porItem.flat()
  const jaRefeitos = new Set(movimentos.map(({ refaz }) => refaz?.documentoId))
  const porRefazer = new Set(movimentos.flatMap(({ estornaDocumentoId: id }) => (id && !jaRefeitos.has(id) ? id : [])))
  const estornados = await Promise.all(
    Array.from(porRefazer, id => t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${id}`)),
  )
  const refeito = estornados.find(um => um && entreQuem(um) === entreQuem(documento) && !eDeOutraNota(documento, um))
  if (!refeito) return null
  const refaz: Refeito = { documentoId: refeito.id, quando: quandoFoi(refeito) }
  // Ou se corrige o que houve, ou aquilo nunca houve, e isto é de agora.
  const historia = await historiaDoQueSeContou(mesa, refaz.quando, documento.linhas)
  return eDeAntes({ ...documento, refaz }, historia) ? { refaz, destino: refeito.destino ?? null } : null
}
