/*
 * Runs the help search on the typed text and shows a status sentence followed by one button for
 * each topic found. The words searched for are highlighted in the title and the excerpt. Choosing
 * a topic is left to the caller, which receives the whole topic through escolher.
 */
import { ExternalLink } from 'lucide-react'
import { useMemo } from 'react'
import { pluralizar } from '@/data/texto/basico'
import type { TopicoDaAjuda } from '../tipos'
import { buscarTopicos, type TopicoAchado } from '../topicosDaAjuda'
import { ComDestaque } from './ComDestaque'
import { TIPOS_DE_TOPICO } from './tiposDeTopico'

interface PropsDosResultados {
  valor: string
  topicos: readonly TopicoDaAjuda[]
  escolher: (topico: TopicoDaAjuda) => void
  /** O que se diz a quem não achou nada. */
  seNada?: string
}

const NA_CENTRAL = 'Tente com outras palavras — ou use o botão "Ajuda" na própria tela.'

/**
 * Looks only at the first result to judge them all, so it depends on buscarTopicos placing
 * complete matches before partial ones. With no results, ' férias ' gives 'Nada encontrado para
 * "férias".' followed by seNada; a partial first result announces the list as merely similar.
 */
function resumoDos(resultados: readonly TopicoAchado[], valor: string, seNada: string): string {
  const procurado = `"${valor.trim()}"`
  if (!resultados[0]) return `Nada encontrado para ${procurado}. ${seNada}`
  if (!resultados[0].completo) return `Nada com todas as palavras de ${procurado}. Estes são os mais parecidos:`
  return `${pluralizar(resultados.length, 'resultado', 'resultados')} para ${procurado}`
}

export function ResultadosDaAjuda({ valor, topicos, escolher, seNada = NA_CENTRAL }: PropsDosResultados) {
  // The search reruns when the text or the topicos array changes. The array is compared by
  // identity, so a caller that builds a new one on each render loses the benefit.
  const resultados = useMemo(() => buscarTopicos(valor, topicos), [valor, topicos])
  return (
    <section aria-label="Resultados" className="flex max-w-3xl flex-col gap-3">
      <p role="status" className="text-slate-600">
        {resumoDos(resultados, valor, seNada)}
      </p>
      {resultados.map(({ topico }) => {
        // Renamed with a capital because JSX takes a lowercase tag for an HTML element.
        const { rotulo, icone: Icone } = TIPOS_DE_TOPICO[topico.tipo]
        return (
          <button
            key={topico.id}
            type="button"
            onClick={() => escolher(topico)}
            className="cartao flex flex-col gap-1 p-3.5 text-left transition-colors hover:border-slate-300 hover:bg-slate-50"
          >
            <span className="flex items-center gap-1.5 text-xs text-slate-600">
              <Icone aria-hidden size={14} className="shrink-0" />
              <span className="truncate">
                {rotulo} · {topico.onde}
              </span>
              {topico.tipo === 'aula' && (
                <ExternalLink role="img" aria-label="abre em nova aba" size={13} className="shrink-0" />
              )}
            </span>
            <span className="font-medium text-slate-900">
              <ComDestaque texto={topico.titulo} consulta={valor} />
            </span>
            <span className="line-clamp-2 text-slate-600">
              <ComDestaque texto={topico.trecho} consulta={valor} />
            </span>
          </button>
        )
      })}
    </section>
  )
}
