/*
 * Shows the state of the mutirão and the button that starts it; the work itself is in useMutirao.
 * The panel turns the queue into three counts, shows progress while it runs, and then gives the
 * closing sentence with the lists of who failed and who stayed out.
 */
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import type { MotivoDeFicarFora } from './mutirao'
import { useMutirao } from './useMutirao'

/**
 * Partial on purpose: 'ja-tem-v2' has no text here, and the panel uses that absence to keep those
 * faces off the list of who stays out.
 */
const MOTIVOS: Partial<Record<MotivoDeFicarFora, string>> = {
  inativo: 'rosto aposentado',
  'sem-foto': 'sem foto guardada',
}

interface PropsDaLista {
  titulo: string
  /**
   * motivo is already the text for the reader, so failures from the run and translated reasons fit
   * the same list.
   */
  rostos: readonly { id: string; nome: string; motivo: string }[]
}

/**
 * An empty list yields false, which React renders as nothing, so the heading with a zero doesn't
 * appear.
 */
const RostosComMotivo = ({ titulo, rostos }: PropsDaLista) =>
  rostos.length > 0 && (
    <details className="text-sm">
      <summary className="cursor-pointer font-medium text-marca-700">
        {titulo} ({rostos.length})
      </summary>
      <ul className="mt-2 max-h-64 overflow-y-auto text-slate-700">
        {rostos.map(({ id, nome, motivo }) => (
          <li key={id}>
            {nome} <span className="text-slate-500">— {motivo}</span>
          </li>
        ))}
      </ul>
    </details>
  )

export function PainelDoMutirao() {
  const { fila, resultado, erro, andamento, comecar, parar } = useMutirao()
  // Swaps the reason's code for its text and drops the reasons without one. The "de fora" count
  // uses this filtered list, so someone who already has the descriptor is counted in jaTem and not
  // twice. Until the queue arrives the list is empty.
  const fora = (fila?.fora ?? []).flatMap(({ motivo, ...rosto }) =>
    MOTIVOS[motivo] ? [{ ...rosto, motivo: MOTIVOS[motivo] }] : [],
  )
  const botao = (
    <Botao variante="secundario" disabled={!!andamento} onClick={comecar}>
      Rodar o mutirão
    </Botao>
  )
  // The skeleton stands in while there is neither queue nor error; after an error it gives way to
  // the message, as otherwise it would go on suggesting that something is loading.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Lê de novo a foto guardada de quem o segundo motor ainda não conhece." acoes={botao}>
        Mutirão do segundo motor
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-3">
        {fila ? (
          <p className="text-sm text-slate-700 tabular-nums">
            <b>{fila.fila.length}</b> na fila · <b>{fila.jaTem}</b> já têm · <b>{fora.length}</b> de fora
          </p>
        ) : (
          !erro && <Esqueleto linhas={1} altura="h-5" />
        )}
        <BarraDeAndamento rotulo="Recomputando" andamento={andamento} aoParar={parar} />
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        {resultado && (
          <Aviso gravidade={resultado.restantes ? 'atencao' : 'certo'} papel="status">
            {resultado.frase}
          </Aviso>
        )}
        <RostosComMotivo titulo="Não deu" rostos={resultado?.falhas ?? []} />
        <RostosComMotivo titulo="Quem fica de fora" rostos={fora} />
      </div>
    </SecaoDaPagina>
  )
}
