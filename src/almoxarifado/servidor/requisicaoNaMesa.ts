import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { emMilesimos, formatarQuantidade } from '../saldos/quantidades'
import { faltaEntregar, moverRequisicao } from '../saldos/requisicao'
import { chaveDaLinha } from '../saldos/saldo'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { alcancarDestino } from './destino'
import type { MesaDoEstoque } from './mesaDoEstoque'

export async function lerRequisicao(mesa: MesaDoEstoque, requisicaoId: string): Promise<RequisicaoDoAlmoxarifado> {
  const { t, raiz, contexto } = mesa
  const requisicao = await t.ler<RequisicaoDoAlmoxarifado>(`${raiz}/almox_requisicoes/${requisicaoId}`)
  if (!requisicao) throw new ErroDaNuvem('not-found', 'Esta requisição não existe mais.')
  await alcancarDestino(contexto, requisicao.destino)
  await mesa.trazer(requisicao.linhas.map(({ itemId }) => itemId))
  return requisicao
}

export function mudarRequisicao(
  { t, raiz, contexto }: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  patch: Partial<RequisicaoDoAlmoxarifado>,
): void {
  t.atualizar(`${raiz}/almox_requisicoes/${requisicao.id}`, patch)
  const depois = { ...requisicao, ...patch }
  anotarNaTrilha(t, contexto.ator, 'alteracao', 'almox_requisicoes', requisicao.id, requisicao, depois)
}

/** Põe na requisição o que saiu, ou o que o estorno devolveu ao estoque, e acerta o que ela ainda reserva. */
function acertar(
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  documento: DocumentoDoAlmoxarifado,
  sinal: 1 | -1,
): void {
  const documentoIds = requisicao.documentoIds ?? []
  mudarRequisicao(mesa, requisicao, {
    ...moverRequisicao(mesa.saldos, requisicao, documento.linhas, sinal),
    documentoIds:
      sinal === 1 ? [...documentoIds, documento.id] : documentoIds.filter(id => id !== documento.estornaDocumentoId),
  })
}

/** Antes de lançar a saída: ela só leva o que a requisição ainda espera. */
export function conferirAtendimento(
  requisicao: RequisicaoDoAlmoxarifado,
  { tipo, localId, destino, linhas }: Pick<DocumentoDoAlmoxarifado, 'tipo' | 'localId' | 'destino' | 'linhas'>,
): void {
  if (requisicao.estado !== 'aprovada' && requisicao.estado !== 'parcial')
    throw recusa(`A requisição ${requisicao.numero} não espera entrega.`)
  if (
    tipo !== 'saida' ||
    localId !== requisicao.localId ||
    chaveDoDestino(destino) !== chaveDoDestino(requisicao.destino)
  )
    throw recusa(`A requisição ${requisicao.numero} é de outro almoxarifado ou de outro destino.`)
  const falta = new Map(requisicao.linhas.map(linha => [chaveDaLinha(linha), faltaEntregar(linha)]))
  for (const linha of linhas) {
    const chave = chaveDaLinha(linha)
    const resta = emMilesimos((falta.get(chave) ?? 0) - linha.quantidade)
    if (resta < 0)
      throw recusa(
        `${linha.nome}: a requisição ${requisicao.numero} só espera mais ${formatarQuantidade(Math.max(falta.get(chave) ?? 0, 0))}.`,
      )
    falta.set(chave, resta)
  }
}

export const atenderRequisicao = (
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  saida: DocumentoDoAlmoxarifado,
): void => acertar(mesa, requisicao, saida, 1)

export async function devolverARequisicao(mesa: MesaDoEstoque, estorno: DocumentoDoAlmoxarifado): Promise<void> {
  if (estorno.requisicaoId) acertar(mesa, await lerRequisicao(mesa, estorno.requisicaoId), estorno, -1)
}
