import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { mudarNaMesa } from '@/data/servidor/mesa'
import { emLista } from '@/data/texto/basico'
import { numeroDaNota } from '@/data/texto/numeroDaNota'
import { documentosQueValem } from '../saldos/documentosQueValem'
import { formatarQuantidade, quantidadeDaLinha } from '../saldos/quantidades'
import type { DocumentoDoAlmoxarifado, DocumentoParaGravar, LinhaDoDocumento } from '../tiposDoMaterial'
import type { MesaDoEstoque } from './mesaDoEstoque'

/** "40 Cinto e 2 Boné". */
const oQueEntrou = (linhas: readonly LinhaDoDocumento[]): string =>
  emLista(
    Array.from(
      agruparPor(linhas, ({ itemId }) => itemId).values(),
      suas => `${formatarQuantidade(somaDe(suas, quantidadeDaLinha))} ${suas[0]!.nome}`,
    ),
  )

const jaDeuEntrada = (numero: string) => `O documento ${numero} já deu entrada a `

const documentosDoFornecedor = ({ t, raiz }: MesaDoEstoque, fornecedorId: string) =>
  t.buscar<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos`, { filtros: [['fornecedorId', '==', fornecedorId]] })

/** O pedido de compra espera pela entrada dele, e sem ela volta a esperar pelo material. */
function qualSeEstorna(deAgora: { compraId?: string }, deAntes: { compraId?: string }): string {
  if (!deAgora.compraId === !deAntes.compraId) return 'estorne um dos dois'
  return deAgora.compraId
    ? 'estorne-o: a entrada que vale é a do pedido de compra'
    : 'estorne este, e não aquele, que é do pedido de compra'
}

/** A mesma nota entra pelo balcão e pelo pedido de compra, e o estoque diz o dobro do que chegou. */
export async function entradasDaMesmaNota(
  mesa: MesaDoEstoque,
  pedido: Pick<DocumentoParaGravar, 'tipo' | 'fornecedorId' | 'notaFiscal' | 'linhas' | 'compraId'>,
): Promise<string[]> {
  const { tipo, fornecedorId, notaFiscal, linhas } = pedido
  const nota = numeroDaNota(notaFiscal)
  if (tipo !== 'entrada' || !fornecedorId || !nota) return []
  const itens = new Set(linhas.map(({ itemId }) => itemId))
  return documentosQueValem(await documentosDoFornecedor(mesa, fornecedorId)).flatMap(documento => {
    const repetidas = documento.linhas.filter(({ itemId }) => itens.has(itemId))
    return numeroDaNota(documento.notaFiscal) === nota && repetidas.length
      ? `${jaDeuEntrada(documento.numero)}${oQueEntrou(repetidas)} desta nota. Se é o mesmo material, ${qualSeEstorna(pedido, documento)}.`
      : []
  })
}

/** Estornado um dos dois, o outro é o que vale: quem ainda lesse o aviso estornava-o também. */
export async function calarSobreOEstornado(
  mesa: MesaDoEstoque,
  { tipo, numero, fornecedorId }: DocumentoDoAlmoxarifado,
): Promise<void> {
  if (tipo !== 'entrada' || !fornecedorId) return
  for (const documento of await documentosDoFornecedor(mesa, fornecedorId)) {
    const { paraConferir = [] } = documento
    const ficam = paraConferir.filter(frase => !frase.startsWith(jaDeuEntrada(numero)))
    if (ficam.length < paraConferir.length) mudarNaMesa(mesa, 'almox_documentos', documento, { paraConferir: ficam })
  }
}
