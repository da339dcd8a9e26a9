import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { numeroDaNota } from '@/data/texto/numeroDaNota'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { eDeAntes } from '../saldos/acertosDasContagens'
import { quandoFoi } from '../saldos/documentosQueValem'
import { instanteDoNegocio } from '../saldos/instante'
import { mesmoPedido } from '../saldos/mesmoPedido'
import { quemTem, saldoDoDestino } from '../saldos/posse'
import { quantidadeDaLinha } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado, MovimentoDoAlmoxarifado, Refeito } from '../tiposDoMaterial'
import { documentosDeQuemTem } from './documentosDeQuemTem'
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

/** O que atende outra requisição, ou é de quem não alcança o estornado, não o escreve de novo. */
const podeRefazer = (
  { ator }: MesaDoEstoque,
  { requisicaoId }: DocumentoDoAlmoxarifado,
  { id, ...dados }: DocumentoDoAlmoxarifado,
): boolean =>
  (!requisicaoId || !dados.requisicaoId || requisicaoId === dados.requisicaoId) &&
  estaAoAlcance('almox_documentos', ator, { id, dados })

/** O que só se entregou depois não voltou então: contada antes da entrega, a devolução não tirava nada a ninguém. */
async function podiaSerDe({ t, raiz }: MesaDoEstoque, documento: DocumentoDoAlmoxarifado) {
  const dono = documento.tipo === 'devolucao' && quemTem(documento.destino)
  if (!dono) return () => true
  const documentos = await documentosDeQuemTem(t, raiz, dono)
  const comEle = (quando: string) =>
    saldoDoDestino(
      documentos.filter(um => quandoFoi(um) <= quando),
      dono,
    )
  const agora = comEle(documento.quando)
  const voltam = [...agruparPor(documento.linhas, chaveDaLinha)].map(
    ([chave, linhas]) => [chave, Math.min(somaDe(linhas, quantidadeDaLinha), agora.get(chave) ?? 0)] as const,
  )
  return (estornado: DocumentoDoAlmoxarifado): boolean => {
    const entao = comEle(quandoFoi(estornado))
    return voltam.every(([chave, quantos]) => quantos <= (entao.get(chave) ?? 0))
  }
}

/**
 * Um documento não se emenda: estorna-se, e escreve-se logo de novo, com o mesmo item e entre os mesmos. Atende a mesma
 * requisição.
 */
export async function oQueRefaz(
  mesa: MesaDoEstoque,
  documento: DocumentoDoAlmoxarifado,
): Promise<Pick<DocumentoDoAlmoxarifado, 'refaz' | 'requisicaoId'>> {
  const { t, raiz } = mesa
  if (documento.tipo === 'ajuste') return {}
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
  const porRefazer = new Set(
    movimentos.flatMap(({ estornaDocumentoId: id, quando }) =>
      id && quando <= documento.quando && !jaRefeitos.has(id) ? id : [],
    ),
  )
  const estornados = await Promise.all(
    Array.from(porRefazer, id => t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${id}`)),
  )
  const entreOsMesmos = estornados.flatMap(um =>
    um && entreQuem(um) === entreQuem(documento) && !eDeOutraNota(documento, um) && podeRefazer(mesa, documento, um)
      ? um
      : [],
  )
  const refeito = entreOsMesmos.length ? entreOsMesmos.find(await podiaSerDe(mesa, documento)) : undefined
  if (!refeito) return {}
  const { requisicaoId } = refeito
  const refaz: Refeito = { documentoId: refeito.id, quando: quandoFoi(refeito) }
  // Ou se corrige o que houve, ou aquilo nunca houve, e isto é de agora.
  const historia = await historiaDoQueSeContou(mesa, refaz.quando, documento.linhas)
  return {
    ...(requisicaoId && { requisicaoId }),
    ...(eDeAntes({ ...documento, refaz }, historia) && { refaz }),
  }
}
