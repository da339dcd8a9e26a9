import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { mudarNaMesa } from '@/data/servidor/mesa'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { emMilesimos, formatarQuantidade } from '../saldos/quantidades'
import { faltaEntregar, moverRequisicao } from '../saldos/requisicao'
import { chaveDaLinha } from '../saldos/saldo'
import { chaveDoDestino } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { alcancarDestino } from './destino'
import type { MesaDoEstoque } from './mesaDoEstoque'

const naoExiste = () => new ErroDaNuvem('not-found', 'Esta requisição não existe mais.')

/** Para quem já se viu que alcança o documento que a atende. */
export async function acharRequisicao(mesa: MesaDoEstoque, requisicaoId: string): Promise<RequisicaoDoAlmoxarifado> {
  const { t, raiz } = mesa
  const requisicao = await t.ler<RequisicaoDoAlmoxarifado>(`${raiz}/almox_requisicoes/${requisicaoId}`)
  if (!requisicao) throw naoExiste()
  await mesa.trazer(requisicao.linhas.map(({ itemId }) => itemId))
  return requisicao
}

export async function lerRequisicao(mesa: MesaDoEstoque, requisicaoId: string): Promise<RequisicaoDoAlmoxarifado> {
  const requisicao = await acharRequisicao(mesa, requisicaoId)
  // Quem só cuida de alguns postos alcança a pessoa, e não vê o que se pediu para ela trabalhar noutro.
  if (!estaAoAlcance('almox_requisicoes', mesa.contexto.ator, { id: requisicaoId, dados: { ...requisicao } }))
    throw naoExiste()
  await alcancarDestino(mesa.contexto, requisicao.destino)
  return requisicao
}

/** O que é de quem saiu da empresa cancela-se, em vez de se aprovar ou entregar; nulo para os outros. */
export async function fraseDeQuemSaiu(
  { t, raiz }: MesaDoEstoque,
  { destino }: Pick<RequisicaoDoAlmoxarifado, 'destino'>,
): Promise<string | null> {
  const pessoa =
    destino.tipo === 'pessoa' && (await t.ler<Funcionario>(`${raiz}/funcionarios/${destino.funcionarioId}`))
  return pessoa && !estaAtivaEm(pessoa) ? 'Esta pessoa já saiu da empresa.' : null
}

export const mudarRequisicao = (
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  patch: Partial<RequisicaoDoAlmoxarifado>,
): void => mudarNaMesa(mesa, 'almox_requisicoes', requisicao, patch)

/** Põe na requisição o que saiu, ou o que o estorno devolveu ao estoque, e acerta o que ela ainda reserva. */
function acertar(
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  movidas: readonly LinhaDoDocumento[],
  sinal: 1 | -1,
  documentoIds: string[],
): void {
  mudarRequisicao(mesa, requisicao, { ...moverRequisicao(mesa.saldos, requisicao, movidas, sinal), documentoIds })
}

/** A que já não esperava nada fica como estava. */
const nadaDaRequisicao = ({ linhas }: Pick<DocumentoDoAlmoxarifado, 'linhas'>): boolean =>
  linhas.every(({ daRequisicao }) => daRequisicao === 0)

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

/** Cada linha diz quanto dela era da requisição; calada, é toda. */
export const comOQueEraDela = (
  requisicao: RequisicaoDoAlmoxarifado,
  saida: DocumentoDoAlmoxarifado,
): DocumentoDoAlmoxarifado => ({
  ...saida,
  linhas: comOQueEsperava(requisicao, saida.linhas).map(({ linha, esperava }) => {
    const daRequisicao = esperaEntrega(requisicao) ? Math.min(linha.quantidade, esperava) : 0
    return daRequisicao === linha.quantidade ? linha : { ...linha, daRequisicao }
  }),
})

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
  const { linhas } = comOQueEraDela(requisicao, saida)
  const demais = linhas.filter(({ daRequisicao }) => daRequisicao !== undefined)
  if (!demais.length) return saida
  const frase = (quanto: number | undefined) =>
    `a requisição ${requisicao.numero} ${quanto ? `só esperava mais ${formatarQuantidade(quanto)}` : 'já não esperava entrega'}.`
  const frases =
    linhas.length === 1 || linhas.every(({ daRequisicao }) => daRequisicao === 0)
      ? [comInicialMaiuscula(frase(demais[0]!.daRequisicao))]
      : demais.map(({ nome, daRequisicao }) => `${nome}: ${frase(daRequisicao)}`)
  return { ...saida, linhas, paraConferir: [...(saida.paraConferir ?? []), ...frases] }
}

export function atenderRequisicao(
  mesa: MesaDoEstoque,
  requisicao: RequisicaoDoAlmoxarifado,
  saida: DocumentoDoAlmoxarifado,
): void {
  if (nadaDaRequisicao(saida)) return
  acertar(mesa, requisicao, saida.linhas, 1, [...(requisicao.documentoIds ?? []), saida.id])
}

/**
 * O que o estorno devolve à requisição, outra entrega dela pode já ter levado a mais: a do telefone, que chegou depois da do
 * balcão. Passa a contar, em vez de se esperar e reservar o mesmo material outra vez.
 */
async function contarAsQueLevaramAMais(
  mesa: MesaDoEstoque,
  { id }: RequisicaoDoAlmoxarifado,
  estorno: DocumentoDoAlmoxarifado,
): Promise<{ documentoId: string; linha: LinhaDoDocumento }[]> {
  const devolve = new Map<string, number>()
  for (const linha of estorno.linhas) {
    const { quantidade, daRequisicao = quantidade } = linha
    devolve.set(chaveDaLinha(linha), emMilesimos((devolve.get(chaveDaLinha(linha)) ?? 0) + daRequisicao))
  }
  const documentos = await mesa.t.buscar<DocumentoDoAlmoxarifado>(`${mesa.raiz}/almox_documentos`, {
    filtros: [['requisicaoId', '==', id]],
  })
  return documentos
    .filter(um => !um.estornadoPor && !um.estornaDocumentoId && um.id !== estorno.estornaDocumentoId)
    .flatMap(antes => {
      const passam: LinhaDoDocumento[] = []
      const linhas = antes.linhas.map(linha => {
        const chave = chaveDaLinha(linha)
        const { quantidade, daRequisicao = quantidade } = linha
        const mais = emMilesimos(Math.min(devolve.get(chave) ?? 0, quantidade - daRequisicao))
        if (mais <= 0) return linha
        devolve.set(chave, emMilesimos(devolve.get(chave)! - mais))
        passam.push({ ...linha, daRequisicao: mais })
        return { ...linha, daRequisicao: emMilesimos(daRequisicao + mais) }
      })
      if (!passam.length) return []
      mudarNaMesa(mesa, 'almox_documentos', antes, { linhas })
      return passam.map(linha => ({ documentoId: antes.id, linha }))
    })
}

export async function devolverARequisicao(mesa: MesaDoEstoque, estorno: DocumentoDoAlmoxarifado): Promise<void> {
  if (!estorno.requisicaoId || nadaDaRequisicao(estorno)) return
  const requisicao = await acharRequisicao(mesa, estorno.requisicaoId)
  const passam = requisicao.estado === 'cancelada' ? [] : await contarAsQueLevaramAMais(mesa, requisicao, estorno)
  const contam = [...(requisicao.documentoIds ?? []), ...passam.map(({ documentoId }) => documentoId)]
  acertar(
    mesa,
    requisicao,
    [...estorno.linhas, ...passam.map(({ linha }) => ({ ...linha, daRequisicao: -linha.daRequisicao! }))],
    -1,
    [...new Set(contam)].filter(id => id !== estorno.estornaDocumentoId),
  )
}
