/*
 * Presents one round in the list, with its start button and a row for each execution under way.
 * Whether it can start, and the words for it, arrive already decided in quando; the card only
 * reports taps through aoIniciar and aoContinuar.
 */
import { Play } from 'lucide-react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ExecucaoRonda, Ronda } from '../tipos'
import type { QuandoComecar } from './quandoComecar'

interface Props {
  ronda: Ronda
  quando: QuandoComecar
  /** As que estão a ser feitas agora. */
  emAndamento: readonly ExecucaoRonda[]
  /**
   * Changes only the button's label; it is ocupado that disables it. The page passes ocupado to
   * all the cards, so while one round is being started the others cannot be.
   */
  comecando: boolean
  ocupado: boolean
  aoIniciar: () => void
  aoContinuar: (id: string) => void
}

export function CartaoDaRonda({ ronda, quando, emAndamento, comecando, ocupado, aoIniciar, aoContinuar }: Props) {
  // When pode is false the button still appears, disabled and with dica as its title, but only if
  // nobody is doing the round. With an execution under way it gives its place to "Continuar".
  const { pode, detalhe, destaque, botao, dica } = quando
  return (
    <article aria-label={ronda.nome} className="cartao flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-3">
        <div className="min-w-0 flex-1 basis-48">
          <h3 className="font-semibold text-slate-900">{ronda.nome}</h3>
          <p className="text-sm text-slate-600">{detalhe}</p>
          {destaque && <p className="text-sm font-medium text-emerald-800">{destaque}</p>}
        </div>
        {(pode || !emAndamento.length) && (
          <Botao
            className="min-h-12"
            variante={pode ? 'primario' : 'secundario'}
            icone={pode && <Play aria-hidden size={18} />}
            title={dica}
            disabled={!pode || ocupado}
            onClick={aoIniciar}
          >
            {comecando ? 'Iniciando…' : botao}
          </Botao>
        )}
      </div>
      {emAndamento.map(({ id, funcionarioNome, iniciadaEm }) => (
        <div key={id} className="flex flex-wrap items-center gap-3 border-t border-slate-200 pt-3">
          <p className="min-w-0 flex-1 basis-48 text-sm text-slate-700">
            Em andamento com {funcionarioNome}, desde as {horaDoInstante(iniciadaEm)}
          </p>
          <Botao className="min-h-12" onClick={() => aoContinuar(id)}>
            Continuar
          </Botao>
        </div>
      ))}
    </article>
  )
}
