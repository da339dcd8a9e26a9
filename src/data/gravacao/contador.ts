import { apagarCampo } from '@nuvem/cliente/banco'
import type { Dados } from '@nuvem/comum/valores'
import { ehApagar } from './dados'
import { lerDocumentoAtual } from './leituraAnterior'

export type ModoDoItem = 'criar' | 'mesclar' | 'atualizar'

interface PedidoDeGravacao {
  colecao: string
  doc: string | null
  modo: ModoDoItem
  antes: Dados | null
  dados: object
  ehApagar: (valor: unknown) => boolean
  apagar: () => unknown
}

/** O que a central do contador oferece para guardar os campos que ela mantém. */
export interface GravacaoComATrava {
  destinoDaTrava: (colecao: string, id: string | null) => { colecao: string; doc: string | null } | null
  protegerCamposTravados: (pedido: PedidoDeGravacao) => { dados: object; mantidos: string[] }
  EVENTO_CAMPOS_MANTIDOS: string
}

interface TravaDoContador {
  /** Responde na hora: é a primeira pergunta de toda gravação. */
  ligada: () => boolean
  /** Também na hora: sem rede, o que a trava não alcança não pode esperar por um módulo. Sem ela, pergunta-se a ele. */
  alcanca?: (colecao: string, id: string | null) => boolean
  /** Só se baixa para uma gravação que a trava alcance. */
  carregar: () => Promise<GravacaoComATrava>
}

let trava: TravaDoContador | null = null

/** A central do contador se apresenta aqui ao abrir: este andar não conhece as salas de cima. */
export function instalarTravaDoContador(nova: TravaDoContador | null): void {
  trava = nova
}

export const travaDoContadorLigada = (): boolean => trava?.ligada() ?? false

async function relerParaManter(colecao: string, id: string): Promise<Dados | null> {
  try {
    return await lerDocumentoAtual(colecao, id)
  } catch (erro) {
    const mensagem = erro instanceof Error ? erro.message : String(erro)
    throw new Error(
      `não consegui reler o documento para manter os campos do contador como estão (${mensagem}) — nada foi gravado`,
    )
  }
}

/** O que se pode gravar sem mexer nos campos que o contador mantém. */
export async function protegerCamposDoContador<T extends object>(
  colecao: string,
  id: string | null,
  modo: ModoDoItem,
  dados: T,
): Promise<object> {
  if (!trava?.ligada() || trava.alcanca?.(colecao, id) === false) return dados
  const { destinoDaTrava, protegerCamposTravados, EVENTO_CAMPOS_MANTIDOS } = await trava.carregar()
  const destino = destinoDaTrava(colecao, id)
  if (!destino) return dados
  const antes = id && modo !== 'criar' ? await relerParaManter(colecao, id) : null
  const resultado = protegerCamposTravados({
    ...destino,
    modo: modo === 'mesclar' && !antes ? 'criar' : modo,
    antes,
    dados,
    ehApagar,
    apagar: apagarCampo,
  })
  if (resultado.mantidos.length)
    window.dispatchEvent(
      new CustomEvent(EVENTO_CAMPOS_MANTIDOS, { detail: { ...destino, campos: resultado.mantidos } }),
    )
  return resultado.dados
}
