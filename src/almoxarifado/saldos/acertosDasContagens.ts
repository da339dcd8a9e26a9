import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import type {
  AcertoDaContagem,
  ContagemDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  LinhaDoDocumento,
  MovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { efeitosDaLinha } from './lancarNoEstoque'
import { emMilesimos, formatarQuantidade } from './quantidades'
import { chaveDaLinha } from './saldo'

interface Sobra extends AcertoDaContagem {
  chave: string
}

export interface HistoriaDasContagens {
  /** Da mais antiga à mais nova, só com as linhas que ainda valem. */
  contagens: readonly ContagemDoAlmoxarifado[]
  movimentos: readonly MovimentoDoAlmoxarifado[]
  /** Os documentos que chegaram depois de uma contagem já ter acertado o saldo sem eles. */
  tardios: readonly DocumentoDoAlmoxarifado[]
}

export const contagemDoAjuste = (
  contagens: readonly ContagemDoAlmoxarifado[],
  documentoId: string,
): ContagemDoAlmoxarifado | undefined =>
  contagens.find(({ ajustes = [] }) => ajustes.some(({ id }) => id === documentoId))

/** A contagem viu a linha na prateleira depois deste instante. */
const contou = (
  contagem: ContagemDoAlmoxarifado,
  linha: Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>,
  localId: string,
  depoisDe: string,
): boolean =>
  contagem.localId === localId &&
  contagem.linhas.some(contada => chaveDaLinha(contada) === chaveDaLinha(linha) && (contada.contadoEm ?? '') > depoisDe)

/** Os almoxarifados em que uma contagem de depois deste instante já acertou o saldo da linha. */
export const ondeJaSeContou = (
  contagens: readonly ContagemDoAlmoxarifado[],
  linha: Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>,
  depoisDe: string,
): string[] => [
  ...new Set(
    contagens.flatMap(contagem => (contou(contagem, linha, contagem.localId, depoisDe) ? contagem.localId : [])),
  ),
]

/** Quanto do ajuste de uma contagem já se explica: por outros estornos, e pelo que chegou depois dela. */
function explicadosPorContagem({ contagens, movimentos, tardios }: HistoriaDasContagens) {
  const porEstornos = movimentos.flatMap(movimento =>
    (movimento.jaAcertado ?? []).map(({ contagemId, quantidade }) => ({
      de: `${contagemId}|${chaveDaLinha(movimento)}`,
      quantidade,
    })),
  )
  const porTardios = tardios.flatMap(documento =>
    documento.linhas.flatMap(({ jaContadaEm = [], ...linha }) =>
      efeitosDaLinha(documento, linha)
        .filter(({ localId }) => jaContadaEm.includes(localId))
        .flatMap(({ localId, delta }) => {
          const contagem = contagens.find(uma => contou(uma, linha, localId, documento.quando))
          return contagem ? { de: `${contagem.id}|${chaveDaLinha(linha)}`, quantidade: delta } : []
        }),
    ),
  )
  const explicados = agruparPor([...porEstornos, ...porTardios], ({ de }) => de)
  return ({ id }: ContagemDoAlmoxarifado, linha: Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>): number =>
    emMilesimos(somaDe(explicados.get(`${id}|${chaveDaLinha(linha)}`) ?? [], ({ quantidade }) => quantidade))
}

/**
 * O que nunca saiu da prateleira, uma contagem já o achou e somou ao saldo: o estorno não o soma outra vez. Só o que ela
 * acertou, porque a saída verdadeira em nome de outra pessoa volta inteira, para se escrever de novo. E do ajuste de uma
 * contagem só se desfaz o que nenhum outro documento explicou.
 */
export function comOsAcertosDasContagens(
  estorno: Pick<DocumentoDoAlmoxarifado, 'tipo' | 'localId' | 'localDestinoId' | 'estornaDocumentoId' | 'linhas'>,
  original: Pick<DocumentoDoAlmoxarifado, 'id' | 'quando'>,
  historia: HistoriaDasContagens,
): LinhaDoDocumento[] {
  const { contagens } = historia
  const explicado = explicadosPorContagem(historia)
  const sobras = contagens.flatMap(contagem =>
    contagem.linhas
      .filter(({ contadoEm = '' }) => contadoEm > original.quando)
      .map((contada): Sobra => {
        const { id: contagemId, numero, localId } = contagem
        const quantidade = emMilesimos((contada.delta ?? 0) - explicado(contagem, contada))
        return { contagemId, numero, localId, chave: chaveDaLinha(contada), quantidade }
      }),
  )
  const propria = contagemDoAjuste(contagens, original.id)

  return estorno.linhas.map(({ jaContadaEm, ...linha }) => {
    const contadas = jaContadaEm && ondeJaSeContou(contagens, linha, original.quando)
    const efetiva = contadas?.length ? { ...linha, jaContadaEm: contadas } : linha
    const doAjuste = propria ? explicado(propria, linha) : 0
    const jaAcertado = efeitosDaLinha(estorno, efetiva).flatMap(({ localId, delta: inteiro }) => {
      const delta = emMilesimos(inteiro + doAjuste)
      const daqui = sobras.filter(sobra => sobra.localId === localId && sobra.chave === chaveDaLinha(linha))
      const sinal = Math.sign(delta)
      let falta = Math.min(sinal * somaDe(daqui, ({ quantidade }) => quantidade), Math.abs(delta))
      // A contagem mais antiga primeiro: as de depois ainda podem explicar um documento mais novo.
      const dasContagens = daqui.flatMap((sobra): AcertoDaContagem | [] => {
        const quanto = emMilesimos(Math.min(sinal * sobra.quantidade, falta))
        if (quanto <= 0) return []
        falta -= quanto
        sobra.quantidade = emMilesimos(sobra.quantidade - sinal * quanto)
        const { contagemId, numero } = sobra
        return { contagemId, numero, localId, quantidade: sinal * quanto }
      })
      const { id: contagemId, numero } = propria ?? { id: '', numero: '' }
      return doAjuste ? [{ contagemId, numero, localId, quantidade: -doAjuste }, ...dasContagens] : dasContagens
    })
    return jaAcertado.length ? { ...efetiva, jaAcertado } : efetiva
  })
}

/** "A contagem INV-00012 já tinha acertado 2 de Bota 39." `propria`: a contagem cujo ajuste se estorna. */
export function fraseDosAcertos(
  linhas: readonly LinhaDoDocumento[],
  propria?: Pick<ContagemDoAlmoxarifado, 'id'>,
): string {
  const acertos = linhas.flatMap(({ nome = '', tamanho, jaAcertado = [] }) =>
    jaAcertado.map(({ contagemId, numero, quantidade }) => ({
      quem: contagemId === propria?.id ? 'Outros documentos já explicavam' : `A contagem ${numero} já tinha acertado`,
      quantidade,
      item: [nome, tamanho].filter(Boolean).join(' '),
    })),
  )
  const frases = Array.from(
    agruparPor(acertos, ({ quem }) => quem),
    ([quem, dela]) => {
      const itens = Array.from(
        agruparPor(dela, ({ item }) => item),
        ([item, dele]) => {
          const quanto = Math.abs(somaDe(dele, ({ quantidade }) => quantidade))
          return `${formatarQuantidade(quanto)} de ${item}`
        },
      )
      return `${quem} ${emLista(itens)}.`
    },
  )
  return frases.join(' ')
}
