import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { emMilesimos, formatarQuantidade } from '../saldos/quantidades'
import { faltaEntregar, moverRequisicao } from '../saldos/requisicao'
import { chaveDaLinha } from '../saldos/saldo'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { alcancarDestino } from './destino'
import type { MesaDoEstoque } from './mesaDoEstoque'

/** Para quem já se viu que alcança o documento que a atende. */
export async function acharRequisicao(mesa: MesaDoEstoque, requisicaoId: string): Promise<RequisicaoDoAlmoxarifado> {
  const { t, raiz } = mesa
  const requisicao = await t.ler<RequisicaoDoAlmoxarifado>(`${raiz}/almox_requisicoes/${requisicaoId}`)
  if (!requisicao) throw new ErroDaNuvem('not-found', 'Esta requisição não existe mais.')
  await mesa.trazer(requisicao.linhas.map(({ itemId }) => itemId))
  return requisicao
}

export async function lerRequisicao(mesa: MesaDoEstoque, requisicaoId: string): Promise<RequisicaoDoAlmoxarifado> {
  const requisicao = await acharRequisicao(mesa, requisicaoId)
  await alcancarDestino(mesa.contexto, requisicao.destino)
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
  // A que já não esperava nada fica como estava.
  if (documento.linhas.every(({ daRequisicao }) => daRequisicao === 0)) return
  const documentoIds = requisicao.documentoIds ?? []
  mudarRequisicao(mesa, requisicao, {
    ...moverRequisicao(mesa.saldos, requisicao, documento.linhas, sinal),
    documentoIds:
      sinal === 1 ? [...documentoIds, documento.id] : documentoIds.filter(id => id !== documento.estornaDocumentoId),
  })
}

type Saida = Pick<DocumentoDoAlmoxarifado, 'tipo' | 'localId' | 'destino' | 'linhas'>

const esperaEntrega = ({ estado }: Pick<RequisicaoDoAlmoxarifado, 'estado'>): boolean =>
  estado === 'aprovada' || estado === 'parcial'

function exigirQueSejaDela(requisicao: RequisicaoDoAlmoxarifado, { tipo, localId, destino }: Saida): void {
  if (
    tipo !== 'saida' ||
    localId !== requisicao.localId ||
    chaveDoDestino(destino) !== chaveDoDestino(requisicao.destino)
  )
    throw recusa(`A requisição ${requisicao.numero} é de outro almoxarifado ou de outro destino.`)
}

/** Cada linha com quanto a requisição ainda esperava dela. */
function comOQueEsperava(requisicao: RequisicaoDoAlmoxarifado, linhas: readonly LinhaDoDocumento[]) {
  const falta = new Map(requisicao.linhas.map(linha => [chaveDaLinha(linha), Math.max(faltaEntregar(linha), 0)]))
  return linhas.map(linha => {
    const chave = chaveDaLinha(linha)
    const esperava = falta.get(chave) ?? 0
    falta.set(chave, emMilesimos(Math.max(esperava - linha.quantidade, 0)))
    return { linha, esperava }
  })
}

/** Antes de lançar a saída: ela só leva o que a requisição ainda espera. */
export function conferirAtendimento(requisicao: RequisicaoDoAlmoxarifado, saida: Saida): void {
  const { numero } = requisicao
  if (!esperaEntrega(requisicao)) throw recusa(`A requisição ${numero} não espera entrega.`)
  exigirQueSejaDela(requisicao, saida)
  const demais = comOQueEsperava(requisicao, saida.linhas).find(({ linha, esperava }) => linha.quantidade > esperava)
  if (demais)
    throw recusa(`${demais.linha.nome}: a requisição ${numero} só espera mais ${formatarQuantidade(demais.esperava)}.`)
}

/**
 * O material já foi entregue, e entretanto outra entrega ou um cancelamento podem ter mudado a requisição: ela leva só o que
 * ainda esperava. `pedido` é o destino que o aparelho disse, que pode ter mudado de ficha.
 */
export function atenderComAtraso(
  requisicao: RequisicaoDoAlmoxarifado,
  saida: DocumentoDoAlmoxarifado,
  pedido: DocumentoDoAlmoxarifado['destino'],
): DocumentoDoAlmoxarifado {
  const mudouDeFicha = chaveDoDestino(pedido) === chaveDoDestino(requisicao.destino)
  exigirQueSejaDela(requisicao, mudouDeFicha ? { ...saida, destino: pedido } : saida)
  const { numero } = requisicao
  const jaNaoEsperava = `A requisição ${numero} já não esperava entrega.`
  const aberta = esperaEntrega(requisicao)
  const linhas = comOQueEsperava(requisicao, saida.linhas).map(({ linha, esperava }) => {
    const daRequisicao = aberta ? Math.min(linha.quantidade, esperava) : 0
    return daRequisicao === linha.quantidade ? linha : { ...linha, daRequisicao }
  })
  const demais = linhas.filter(({ daRequisicao }) => daRequisicao !== undefined)
  if (!demais.length) return saida
  const frases =
    demais.length === linhas.length && demais.every(({ daRequisicao }) => !daRequisicao)
      ? [jaNaoEsperava]
      : demais.map(({ nome, daRequisicao }) =>
          linhas.length === 1
            ? `A requisição ${numero} só esperava mais ${formatarQuantidade(daRequisicao)}.`
            : `${nome}: a requisição ${numero} só esperava mais ${formatarQuantidade(daRequisicao)}.`,
        )
  return { ...saida, linhas, paraConferir: [...(saida.paraConferir ?? []), ...frases] }
}

export const atenderRequisicao = (
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  saida: DocumentoDoAlmoxarifado,
): void => acertar(mesa, requisicao, saida, 1)

export async function devolverARequisicao(mesa: MesaDoEstoque, estorno: DocumentoDoAlmoxarifado): Promise<void> {
  if (estorno.requisicaoId) acertar(mesa, await acharRequisicao(mesa, estorno.requisicaoId), estorno, -1)
}
