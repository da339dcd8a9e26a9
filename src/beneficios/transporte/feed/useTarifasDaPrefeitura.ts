/*
 * Holds the state of the official fare panel: asks the server for the file, derives suggestions
 * from it and keeps which modes are ticked. The raw file is stored, not the suggestions, which are
 * worked out again on each render from it and the current table.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import type { ModoDeTransporte, TarifaVt } from '../../tipos'
import { mensagemDoErroDoFeed } from './erroDoFeed'
import { type FeedDeTarifas, FONTE_PADRAO, FONTES_DAS_TARIFAS } from './fontes'
import { lerTarifasDoFeed } from './lerFeed'
import { sugerirTarifas } from './sugestoes'

const pedirFeed = noServidor<typeof import('../../servidor/tarifasDaPrefeitura.funcao')>('tarifasDaPrefeitura')

const sugerir = (feed: FeedDeTarifas, tabela: readonly TarifaVt[]) =>
  sugerirTarifas(lerTarifasDoFeed(feed.fareAttributes, feed.usos), tabela, feed.dataFeed, hoje(), feed)

/** As sugestões se refazem com a tabela: quem a edita com o painel aberto vê a que linha o preço vai. */
export function useTarifasDaPrefeitura(tabela: readonly TarifaVt[]) {
  const [buscando, setBuscando] = useState(false)
  const [feed, setFeed] = useState<FeedDeTarifas | null>(null)
  const [falha, setFalha] = useState<ReturnType<typeof mensagemDoErroDoFeed> | null>(null)
  // Marks are kept by mode, not by suggestion, so they still apply when the table changes and the
  // suggestions are rebuilt.
  const [marcados, setMarcados] = useState<readonly ModoDeTransporte[]>([])
  const { sugestoes = [], erro, aviso } = feed ? sugerir(feed, tabela) : {}

  async function buscarTarifasDaPrefeitura(forcar = false) {
    setBuscando(true)
    setFalha(null)
    setFeed(null)
    try {
      const resposta = await pedirFeed({ fonte: FONTE_PADRAO, forcar })
      // Runs before setFeed, so if reading the answer throws, the failure is shown and feed stays
      // null.
      const { sugestoes: novas, exigeConferencia } = sugerir(resposta, tabela)
      setFeed(resposta)
      // A suspect change starts unmarked, and an old or undated file marks nothing.
      setMarcados(novas.filter(({ suspeita }) => !suspeita && !exigeConferencia).map(({ modo }) => modo))
    } catch (recusa) {
      setFalha(mensagemDoErroDoFeed(recusa))
    } finally {
      setBuscando(false)
    }
  }

  // A failed request takes precedence over an error found in the file, and the page falls back
  // from the failure to the feed to the fixed source.
  return {
    buscando,
    feed,
    sugestoes,
    aviso,
    erro: falha?.texto ?? erro,
    pagina: falha?.pagina || feed?.pagina || FONTES_DAS_TARIFAS[FONTE_PADRAO].pagina,
    escolhidas: sugestoes.filter(({ modo }) => marcados.includes(modo)),
    marcar: (modo: ModoDeTransporte, marcado: boolean) =>
      setMarcados(antes => (marcado ? [...antes, modo] : antes.filter(outro => outro !== modo))),
    buscarTarifasDaPrefeitura,
    fechar: () => setFeed(null),
  }
}
