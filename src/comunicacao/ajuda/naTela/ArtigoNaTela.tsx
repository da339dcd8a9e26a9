/*
 * Draws a help article: title and summary, then tasks with numbered steps, then questions and
 * problems. Each task, question and problem carries a key made of its kind and position, and that
 * same key is what `foco` names. The chosen part gets a ring from `parteCom`, while
 * `useFocoNoArtigo` receives the article's element, the key and the article id to deal with the
 * focus. Texts that may quote a label go through TextoComRotulos.
 */
import { CircleCheck, Lightbulb } from 'lucide-react'
import { useRef } from 'react'
import type { Artigo, TarefaDoArtigo } from '@/data/salas/artigo'
import { juntarClasses } from '@/data/texto/basico'
import { useFocoNoArtigo } from './focoNoArtigo'
import { FotoDaTela } from './foto/FotoDaTela'
import { TextoComRotulos } from './TextoComRotulos'

/**
 * The positions in `foco` count from 0, so "pergunta-1" is the second question. Reordering the
 * parts of an article changes what links already shared point to.
 */
interface PropsDoArtigo {
  artigo: Artigo
  /** Para lugares estreitos. */
  compacto?: boolean
  /** A parte a mostrar: "tarefa-0", "pergunta-1", "problema-0". */
  foco?: string
}

/**
 * Added only to the part whose key equals `foco`; with no `foco`, or one that matches nothing, no
 * part is ringed.
 */
const FOCADO = 'ring-2 ring-marca-500 ring-offset-4 ring-offset-white'

/** O que se foca ao chegar por um link, sem entrar na ordem do Tab. */
const parteCom = (chave: string, foco: string | undefined, className = '') => ({
  'data-foco': chave,
  tabIndex: -1,
  className: juntarClasses('rounded-md outline-none', className, chave === foco && FOCADO),
})

/**
 * Shows one task, with each photo under the step it belongs to. `passo` in a photo counts from 1
 * and the loop from 0, hence the i + 1: a photo with passo 2 goes under the second step, and one
 * past the last step is not shown. The step's text is its React key, so two steps of a task can't
 * have the same words.
 */
const Tarefa = ({ tarefa, compacto }: { tarefa: TarefaDoArtigo; compacto: boolean }) => (
  <>
    <h3 className={juntarClasses('flex items-start gap-2 font-semibold text-slate-900', !compacto && 'text-base')}>
      <CircleCheck aria-hidden size={18} className="mt-0.5 shrink-0 text-emerald-600" />
      {tarefa.titulo}
    </h3>
    <ol className="mt-2 ml-7 flex list-decimal flex-col gap-2 pl-4 marker:text-slate-500">
      {tarefa.passos.map((passo, i) => (
        <li key={passo} className="pl-1">
          <TextoComRotulos texto={passo} />
          {tarefa.fotos
            ?.filter(foto => foto.passo === i + 1)
            .map(foto => (
              <FotoDaTela key={foto.tela} foto={foto} compacto={compacto} />
            ))}
        </li>
      ))}
    </ol>
    {tarefa.dica && (
      <p className="mt-3 ml-7 flex gap-2 rounded-md bg-amber-50 px-3 py-2 text-slate-700">
        <Lightbulb aria-hidden size={16} className="mt-0.5 shrink-0 text-amber-600" />
        <span>
          <TextoComRotulos texto={tarefa.dica} />
        </span>
      </p>
    )}
  </>
)

/**
 * Titles, questions and symptoms are React keys here, so they must not repeat inside an article.
 * `compacto` makes the headings smaller and is passed on to the photos.
 */
export function ArtigoNaTela({ artigo, compacto = false, foco }: PropsDoArtigo) {
  // The ref is on the whole article, so the marked parts can be found inside it by their
  // `data-foco`.
  const caixa = useRef<HTMLElement>(null)
  useFocoNoArtigo(caixa, foco, artigo.id)
  // Questions and problems are optional; as empty lists they leave out their whole section,
  // heading included.
  const { titulo, resumo, tarefas, perguntas = [], problemas = [] } = artigo
  const secao = juntarClasses('font-semibold text-slate-900', !compacto && 'text-base')
  return (
    <article ref={caixa} className="flex max-w-3xl flex-col gap-6 leading-6 text-slate-700">
      <header>
        <h2 className={juntarClasses('font-semibold text-slate-900', compacto ? 'text-base' : 'text-xl')}>{titulo}</h2>
        <p className="mt-1 text-slate-600">
          <TextoComRotulos texto={resumo} />
        </p>
      </header>
      {tarefas.map((tarefa, i) => (
        <section key={tarefa.titulo} {...parteCom(`tarefa-${i}`, foco)}>
          <Tarefa tarefa={tarefa} compacto={compacto} />
        </section>
      ))}
      {perguntas.length > 0 && (
        <section className="flex flex-col gap-2">
          <h3 className={secao}>Perguntas frequentes</h3>
          {perguntas.map(({ pergunta, resposta }, i) => (
            <details key={pergunta} {...parteCom(`pergunta-${i}`, foco, 'border border-slate-200 px-3 py-2')}>
              <summary className="font-medium text-slate-800">{pergunta}</summary>
              <p className="mt-1.5">
                <TextoComRotulos texto={resposta} />
              </p>
            </details>
          ))}
        </section>
      )}
      {problemas.length > 0 && (
        <section className="flex flex-col gap-3">
          <h3 className={secao}>Se algo der errado</h3>
          {problemas.map(({ sintoma, oQueFazer }, i) => (
            <div key={sintoma} {...parteCom(`problema-${i}`, foco)}>
              <p className="font-medium text-slate-800">
                <TextoComRotulos texto={sintoma} />
              </p>
              <p>
                <TextoComRotulos texto={oQueFazer} />
              </p>
            </div>
          ))}
        </section>
      )}
    </article>
  )
}
