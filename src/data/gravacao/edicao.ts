import { apagarCampo, trocarSeAindaFor } from '@nuvem/cliente/banco'
import { iguais } from '@nuvem/comum/consulta'
import { ehTrocaVencida } from '@nuvem/comum/escrita'
import { ehMapa, MarcaDeEscrita } from '@nuvem/comum/valores'
import { assumirRecusa } from '../offline/pendencias'
import { rotuloDoCampo } from '../trilha/campos'
import { ehApagar } from './contador'
import { semIndefinidos } from './dados'
import { atualizarLido, setItem } from './itens'
import { juntarEdicoes } from './juntarEdicoes'
import { lerVersaoAnterior } from './leituraAnterior'

type Campos = Record<string, unknown>

/** Os dois mudaram uma lista que só se grava inteira: gravar a desta pessoa apagaria o que a outra fez. */
class EdicaoRecusada extends Error {
  constructor(campo: string) {
    super(
      `Outra pessoa mudou "${rotuloDoCampo(campo)}" enquanto você editava, e nada foi gravado. Abra de novo, confira como ficou e repita a sua mudança.`,
    )
  }
}

/** Para quem conta as falhas com a sua própria frase: nesta, a pessoa precisa saber o que houve. */
export const motivoDaRecusa = (erro: unknown): string | undefined =>
  erro instanceof EdicaoRecusada ? erro.message : undefined

/** Sem o que não diz nada: o formulário que abre um campo ausente como texto ou lista vazia não o mudou. */
function soOQueDiz(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.length ? valor.map(soOQueDiz) : null
  if (!ehMapa(valor)) return valor === '' ? null : valor
  const ditos = Object.entries(valor).flatMap(([campo, dentro]) => {
    const dito = soOQueDiz(dentro) ?? null
    return dito === null ? [] : [[campo, dito]]
  })
  return ditos.length ? Object.fromEntries(ditos) : null
}

const dizOMesmo = (a: unknown, b: unknown): boolean => iguais(soOQueDiz(a), soOQueDiz(b))

function juntarInteiro(campo: string, antes: unknown, agora: unknown, guardado: unknown, lido: unknown): unknown {
  if (!dizOMesmo(antes, lido))
    juntarEdicoes(antes, agora, lido, () => {
      throw new EdicaoRecusada(campo)
    })
  return juntarEdicoes(antes, agora, guardado)
}

/** Um nome com ponto não se alcança por dentro do mapa. */
const cabeNumCaminho = (...mapas: Campos[]) => !mapas.some(mapa => Object.keys(mapa).some(nome => nome.includes('.')))

function mudancasEm(
  onde: string,
  campos: Iterable<string>,
  antes: Campos,
  agora: Campos,
  guardado: Campos,
  lido: Campos,
): [string, unknown][] {
  return [...new Set(campos)].flatMap((nome): [string, unknown][] => {
    const campo = onde + nome
    const [era, meu, dele] = [antes[nome], agora[nome], guardado[nome]]
    if (iguais(era, meu) || iguais(meu, dele)) return []
    if (meu === undefined || ehApagar(meu)) {
      if (Array.isArray(dele)) juntarInteiro(campo, era, null, dele, lido[nome])
      return dele === undefined ? [] : [[campo, apagarCampo()]]
    }
    if (meu instanceof MarcaDeEscrita) return [[campo, meu]]
    if (ehMapa(meu) && ehMapa(dele)) {
      const de = ehMapa(era) ? era : {}
      const como = ehMapa(lido[nome]) ? lido[nome] : {}
      if (cabeNumCaminho(de, meu)) return mudancasEm(`${campo}.`, Object.keys({ ...de, ...meu }), de, meu, dele, como)
      return [[campo, juntarInteiro(campo, de, meu, dele, como)]]
    }
    if (!Array.isArray(meu) && !Array.isArray(dele)) return [[campo, meu]]
    return [[campo, trocarSeAindaFor(dele, juntarInteiro(campo, era, meu, dele, lido[nome]))]]
  })
}

/** Os campos de `agora` que esta pessoa mudou, prontos para `updateItem`: de um mapa, só as partes mudadas. */
export function mudancasDaEdicao(antes: object, agora: object, guardado: object, lido = guardado): Campos {
  const limpos = [antes, agora, guardado, lido].map(semIndefinidos) as [Campos, Campos, Campos, Campos]
  return Object.fromEntries(mudancasEm('', Object.keys(agora), ...limpos))
}

/** O registro com as duas edições, para quem confere ou calcula antes de gravar; recusa as mesmas listas. */
export const juntarOuRecusar = <T extends object>(antes: T, agora: T, guardado: T): T =>
  semIndefinidos(
    Object.fromEntries(
      Object.keys({ ...agora, ...guardado }).map(campo => {
        const [era, meu, dele] = [antes, agora, guardado].map(registro => (registro as Campos)[campo])
        return [campo, juntarInteiro(campo, era, meu, dele, dele)]
      }),
    ),
  ) as T

interface OpcoesDaEdicao {
  /**
   * Como o formulário gravaria um registro sem o mudar. Só faz falta a quem põe em ordem ou completa uma lista sem `id`
   * nos itens: sem isto, passaria por mudança de um colega.
   */
  ler?: (guardado: never) => object
  /** O documento pode ainda não existir: nasce com esta gravação. */
  criar?: boolean
  /** Vai em toda gravação, tenha mudado ou não: quem salvou, uma situação que volta ao começo. */
  sempre?: object
}

const TENTATIVAS = 5

/**
 * Como um formulário muda um registro que existe. `antes` é o que ele gravaria ao abrir (ou depois do último "Salvar") e
 * `agora`, o que gravaria neste momento: só a diferença vai ao servidor, e o que um colega gravou enquanto isso fica.
 * Uma lista cujos itens têm `id` se junta à dele; outra, que ele tenha mudado também, recusa a gravação inteira.
 */
export async function gravarEdicao(
  colecao: string,
  id: string,
  antes: object,
  agora: object,
  { ler, criar, sempre }: OpcoesDaEdicao = {},
): Promise<void> {
  for (let vez = 1; ; vez++) {
    const guardado = await lerVersaoAnterior(colecao, id)
    if (!guardado && criar) return setItem(colecao, id, { ...agora, ...sempre })
    const lido = guardado && ler ? ler(guardado as never) : undefined
    const mudancas = { ...mudancasDaEdicao(antes, agora, guardado ?? antes, lido), ...sempre }
    if (!Object.keys(mudancas).length) return
    try {
      return await atualizarLido(colecao, id, mudancas, guardado)
    } catch (erro) {
      if (!ehTrocaVencida(erro) || vez === TENTATIVAS) throw erro
      assumirRecusa(erro)
    }
  }
}
