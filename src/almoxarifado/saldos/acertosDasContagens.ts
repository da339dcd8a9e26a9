import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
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

/** O ajuste de cada contagem que viu a prateleira depois do documento, menos o que outros estornos já lhe atribuíram. */
function sobrasDasContagens(
  { quando }: Pick<DocumentoDoAlmoxarifado, 'quando'>,
  contagens: readonly ContagemDoAlmoxarifado[],
  movimentos: readonly MovimentoDoAlmoxarifado[],
): Sobra[] {
  const desfeitos = new Set(movimentos.flatMap(({ estornaDocumentoId }) => estornaDocumentoId ?? []))
  const ajustes = mapaPorId(
    contagens.flatMap(contagem =>
      (contagem.ajustes ?? []).filter(({ id }) => !desfeitos.has(id)).map(({ id }) => ({ id, contagem })),
    ),
  )
  const atribuidos = movimentos.flatMap(movimento =>
    (movimento.jaAcertado ?? []).map(acerto => ({ ...acerto, chave: chaveDaLinha(movimento) })),
  )
  return movimentos
    .toSorted((a, b) => (a.quando < b.quando ? -1 : Number(a.quando > b.quando)))
    .flatMap((movimento): Sobra | [] => {
      const contagem = ajustes.get(movimento.documentoId)?.contagem
      const chave = chaveDaLinha(movimento)
      const contada = contagem?.linhas.find(linha => chaveDaLinha(linha) === chave)
      if (!contagem || (contada?.contadoEm ?? '') <= quando) return []
      const { id: contagemId, numero, localId } = contagem
      const usado = somaDe(
        atribuidos.filter(um => um.contagemId === contagemId && um.chave === chave),
        ({ quantidade }) => quantidade,
      )
      return { contagemId, numero, localId, chave, quantidade: emMilesimos(movimento.delta - usado) }
    })
}

/**
 * O que nunca saiu da prateleira, uma contagem já o achou e somou ao saldo: o estorno não o soma outra vez. Só o que ela
 * acertou, porque a saída verdadeira em nome de outra pessoa volta inteira, para se escrever de novo.
 */
export function comOsAcertosDasContagens(
  estorno: Pick<DocumentoDoAlmoxarifado, 'tipo' | 'localId' | 'localDestinoId' | 'estornaDocumentoId' | 'linhas'>,
  original: Pick<DocumentoDoAlmoxarifado, 'quando'>,
  contagens: readonly ContagemDoAlmoxarifado[],
  movimentos: readonly MovimentoDoAlmoxarifado[],
): LinhaDoDocumento[] {
  const sobras = sobrasDasContagens(original, contagens, movimentos)
  return estorno.linhas.map(linha => {
    const jaAcertado = efeitosDaLinha(estorno, linha).flatMap(({ localId, delta }) => {
      const daqui = sobras.filter(sobra => sobra.localId === localId && sobra.chave === chaveDaLinha(linha))
      const sinal = Math.sign(delta)
      let falta = Math.min(sinal * somaDe(daqui, ({ quantidade }) => quantidade), Math.abs(delta))
      // A contagem mais antiga primeiro: as de depois ainda podem explicar um documento mais novo.
      return daqui.flatMap((sobra): AcertoDaContagem | [] => {
        const quanto = emMilesimos(Math.min(sinal * sobra.quantidade, falta))
        if (quanto <= 0) return []
        falta -= quanto
        sobra.quantidade = emMilesimos(sobra.quantidade - sinal * quanto)
        const { contagemId, numero } = sobra
        return { contagemId, numero, localId, quantidade: sinal * quanto }
      })
    })
    return jaAcertado.length ? { ...linha, jaAcertado } : linha
  })
}

/** "A contagem INV-00012 já tinha acertado 2 de Bota 39." */
export function fraseDosAcertos(linhas: readonly LinhaDoDocumento[]): string {
  const acertos = linhas.flatMap(({ nome = '', tamanho, jaAcertado = [] }) =>
    jaAcertado.map(({ numero, quantidade }) => ({
      numero,
      quantidade,
      item: [nome, tamanho].filter(Boolean).join(' '),
    })),
  )
  const frases = Array.from(
    agruparPor(acertos, ({ numero }) => numero),
    ([numero, dela]) => {
      const itens = Array.from(
        agruparPor(dela, ({ item }) => item),
        ([item, dele]) => {
          const quanto = Math.abs(somaDe(dele, ({ quantidade }) => quantidade))
          return `${formatarQuantidade(quanto)} de ${item}`
        },
      )
      return `A contagem ${numero} já tinha acertado ${emLista(itens)}.`
    },
  )
  return frases.join(' ')
}
