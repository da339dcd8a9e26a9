/*
 * Reports on the tracing of routes for many people, during the run and after it. While rodando is
 * true it shows the names in hand and a button that calls parar; afterwards a summary takes their
 * place. People left out are listed in both phases, as soon as there is one.
 */
import { LoaderCircle } from 'lucide-react'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Botao } from '@/data/ui/pagina/Botao'
import { resumoDaRoteirizacao } from './roteirizacao'
import type { Roteirizacao } from './useRoteirizacao'

export function PainelDaRoteirizacao({ progresso, rodando, ensaio, parar }: Roteirizacao) {
  // Null progress means there is nothing to report; the check has to come before saidas is read.
  if (!progresso) return null
  // An entry counts as left out when it carries a motivo; those with none, or an empty one, stay
  // off the list.
  const deFora = progresso.saidas.filter(({ motivo }) => motivo)
  return (
    <section aria-label="Roteirização da base" className="cartao flex flex-col gap-2 text-sm text-slate-700">
      <BarraDeAndamento rotulo="Roteirização da base" andamento={progresso} />
      {rodando ? (
        <div className="flex items-center gap-2">
          <LoaderCircle aria-hidden size={16} className="shrink-0 animate-spin" />
          <span className="min-w-0 flex-1 truncate">{progresso.emAndamento.join(', ')}</span>
          <Botao variante="perigo" onClick={parar}>
            Parar
          </Botao>
        </div>
      ) : (
        <p>{resumoDaRoteirizacao(progresso)}</p>
      )}
      {ensaio && <p className="text-amber-800">Rotas de ensaio: a demonstração não consulta o serviço de rotas.</p>}
      {deFora.length > 0 && (
        <details>
          <summary className="cursor-pointer font-medium">{deFora.length} ficaram de fora</summary>
          <ul className="mt-1 max-h-60 overflow-y-auto">
            {deFora.map(({ id, nome, motivo }) => (
              <li key={id}>
                {nome} — {motivo}
              </li>
            ))}
          </ul>
        </details>
      )}
    </section>
  )
}
