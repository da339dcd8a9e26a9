/*
 * Gathers what the stock counts since a given instant say about some lines, for whoever must
 * correct a late or reversed document. A first search finds the counts; if there are any, a wider
 * one also brings the movements and the documents that a count had already covered. It reads
 * through the mesa's transaction and hands over the mesa's own balances, writing nothing.
 */
import { MAIOR_DEMORA_MS } from '@/data/offline/horaDoAparelho'
import type { HistoriaDasContagens } from '../saldos/acertosDasContagens'
import { instanteDoNegocio } from '../saldos/instante'
import { chaveDaLinha } from '../saldos/saldo'
import type {
  ContagemDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  LinhaDoDocumento,
  MovimentoDoAlmoxarifado,
} from '../tiposDoMaterial'
import type { MesaDoEstoque } from './mesaDoEstoque'

type QuaisLinhas = readonly Pick<LinhaDoDocumento, 'itemId' | 'tamanho'>[]

/** As contagens concluídas desde um instante, sem as linhas cujo ajuste alguém estornou: essas não acertaram nada. */
export async function contagensDesde(
  { t, raiz }: MesaDoEstoque,
  quando: string,
  linhas: QuaisLinhas,
): Promise<ContagemDoAlmoxarifado[]> {
  const procuradas = new Set(linhas.map(chaveDaLinha))
  const contagens = await t.buscar<ContagemDoAlmoxarifado>(`${raiz}/almox_contagens`, {
    filtros: [['concluida.em', '>=', quando]],
    ordem: [['concluida.em', 'asc']],
  })
  return Promise.all(
    contagens.map(async contagem => {
      const daqui = contagem.linhas.filter(linha => procuradas.has(chaveDaLinha(linha)))
      // With no difference in the lines sought, no adjustment could have touched them, and its
      // documents are not read.
      const ajustadas = daqui.some(({ delta }) => delta) ? (contagem.ajustes ?? []) : []
      const ajustes = await Promise.all(
        ajustadas.map(({ id }) => t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${id}`)),
      )
      const desfeitas = new Set(
        ajustes.flatMap(ajuste => (ajuste?.estornadoPor ? ajuste.linhas.map(chaveDaLinha) : [])),
      )
      // A count left with no lines stays in the list, so the list's length tells that a count was
      // concluded, not that it covered these lines.
      return { ...contagem, linhas: daqui.filter(linha => !desfeitas.has(chaveDaLinha(linha))) }
    }),
  )
}

/** Desde um mês antes: até lá, o que se fez sem sinal antes deste instante ainda pode ter chegado depois. */
export async function historiaDasContagens(
  mesa: MesaDoEstoque,
  quando: string,
  linhas: QuaisLinhas,
): Promise<HistoriaDasContagens> {
  const { t, raiz, saldos } = mesa
  const desde = instanteDoNegocio(Date.parse(quando) - MAIOR_DEMORA_MS)
  const contagens = await contagensDesde(mesa, desde, linhas)
  const contadas = contagens.flatMap(contagem => contagem.linhas.flatMap(({ contadoEm }) => contadoEm ?? []))
  // A count concluded after desde may have lines counted before it, and their movements matter
  // too: with desde on 1 March and a line counted on 27 February, the search starts on 27
  // February. The sort is by text, so the instants must share one format.
  const inicio = [desde, ...contadas].sort()[0]!
  const porItem = await Promise.all(
    [...new Set(linhas.map(({ itemId }) => itemId))].map(itemId =>
      t.buscar<MovimentoDoAlmoxarifado>(`${raiz}/almox_movimentos`, {
        filtros: [
          ['itemId', '==', itemId],
          ['quando', '>', inicio],
        ],
      }),
    ),
  )
  const movimentos = porItem.flat()
  // Movements that changed nothing, and are neither reversals nor marked as settled, may come from
  // lines a count had covered; the document tells, and the set reads it once.
  const semEfeito = new Set(
    movimentos.flatMap(({ delta, estorno, jaAcertado, documentoId }) =>
      delta || estorno || jaAcertado ? [] : documentoId,
    ),
  )
  const lidos = await Promise.all(
    Array.from(semEfeito, id => t.ler<DocumentoDoAlmoxarifado>(`${raiz}/almox_documentos/${id}`)),
  )
  const jaContados = lidos.flatMap(um => (um?.linhas.some(({ jaContadaEm }) => jaContadaEm) ? um : []))
  return { contagens, movimentos, jaContados, saldos }
}

/** Sem nenhuma contagem desde este instante, não há o que acertar, nem se lê mais nada. */
export const historiaDoQueSeContou = async (
  mesa: MesaDoEstoque,
  quando: string,
  linhas: QuaisLinhas,
): Promise<HistoriaDasContagens> =>
  (await contagensDesde(mesa, quando, linhas)).length
    ? historiaDasContagens(mesa, quando, linhas)
    : { contagens: [], movimentos: [], jaContados: [], saldos: mesa.saldos }
