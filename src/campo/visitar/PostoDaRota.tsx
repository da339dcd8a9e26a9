/*
 * Draws the card of one post, from the closed line with its situation to the steps of the visit.
 * It keeps no state: what is open, whether the person is inside the fence and which step is being
 * saved arrive as props, and taps go back to the parent as gestures. `faltasDaVisita` guides the
 * person, its first entry choosing the highlighted step and the full list forming the "Falta"
 * sentence. Steps appear once there is an arrival time, but work only with the visit in course and
 * the person inside.
 */
import { Camera, ChevronDown, ClipboardCheck, Navigation, PenLine, Play, ScrollText, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { formatarDistancia } from '@/data/mapa/rastro'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDoPasso } from './BotaoDoPasso'
import {
  assinaturaFeita,
  checklistFeito,
  ehInstanteValido,
  faltasDaVisita,
  fotosDoItem,
  horaDaVisita,
  momentoDaConclusao,
  type ParadaDaRota,
  textoDasFaltas,
  type VisitaAoPosto,
  visitaCompleta,
  visitaEmCurso,
} from './visitaEstado'

/**
 * The order matters: complete wins over in course. An arrival with neither of the two is a visit
 * left halfway, and no arrival at all is a post not visited.
 */
function situacaoDe(visita: VisitaAoPosto): { tom: Tom; texto: string } {
  if (visitaCompleta(visita)) return { tom: 'ok', texto: `Concluída às ${horaDaVisita(momentoDaConclusao(visita))}` }
  if (visitaEmCurso(visita)) return { tom: 'aCaminho', texto: `No posto desde ${horaDaVisita(visita.chegadaEm)}` }
  return visita.chegadaEm ? { tom: 'atencao', texto: 'Ficou pela metade' } : { tom: 'neutro', texto: 'Não visitado' }
}

/**
 * No gesture says which post it belongs to, so the parent has to bind each set to its own post.
 */
export interface GestosDoPosto {
  aoIr: () => void
  aoIniciar: () => void
  /**
   * Receives the position in `visita.obrigacoes`, so that order must be the same on both sides.
   */
  aoFotografar: (obrigacao: number) => void
  aoAbrirChecklist: () => void
  /**
   * True while the question about occurrences has no answer yet, even if some are already
   * registered.
   */
  aoRegistrarOcorrencia: (respondendo: boolean) => void
  /**
   * 'nao' is offered only with no occurrence registered, and 'sim' only with at least one, as the
   * confirmation that the list is finished.
   */
  aoResponderOcorrencia: (resposta: 'sim' | 'nao') => void
  aoResumir: () => void
  aoAssinar: () => void
}

interface Props extends GestosDoPosto {
  parada: ParadaDaRota
  visita: VisitaAoPosto
  /**
   * Unlocks the steps and decides which button stands out before the visit: start when inside, go
   * there when outside. Starting is not blocked from outside.
   */
  dentro: boolean
  /**
   * Null leaves the distance out of the line; 0 is a real distance and is shown. When `dentro` is
   * true, "você está aqui" takes its place.
   */
  distanciaM: number | null
  /**
   * Null means no minimum stay to announce. The number is only displayed here and locks no step.
   */
  permanenciaMinMin: number | null
  aberto: boolean
  aoAbrir: () => void
  /** O passo que se está gravando, ou "". */
  ocupado: string
  /** O que vem depois de uma visita completa. */
  rodape?: ReactNode
}

/**
 * The answer and the list are separate things. No answer and no items offers "Não houve"; no
 * answer with items offers "São só estas"; once answered, only registering remains. Since
 * registering stays available after a 'nao', the line "Sem ocorrência no posto." also checks that
 * the list is empty.
 */
function Ocorrencias({ visita, podeFazer, ocupado, ...gestos }: Props & { podeFazer: boolean }) {
  const { ocorrencia, observacoes = [] } = visita
  const respondendo = !ocorrencia
  // `as const` keeps 'secundario' as a literal; widened to string, it would no longer fit a
  // `variante` that accepts fixed names.
  const outro = { variante: 'secundario', className: 'min-h-12 flex-1', disabled: !podeFazer || !!ocupado } as const
  return (
    <section
      className={juntarClasses(
        'flex flex-col gap-2 rounded-lg border px-4 py-3',
        ocorrencia ? 'border-emerald-300 bg-emerald-50' : 'border-slate-300',
      )}
    >
      <h4 className="flex items-center gap-2 font-medium text-slate-900">
        <TriangleAlert aria-hidden size={18} /> {respondendo ? 'Houve alguma ocorrência?' : 'Ocorrências'}
      </h4>
      {ocorrencia?.resposta === 'nao' && !observacoes.length && (
        <p className="text-sm text-slate-700">Sem ocorrência no posto.</p>
      )}
      {observacoes.map(achado => (
        <div key={achado.em} className="flex flex-col gap-1 text-sm text-slate-800">
          <p className="break-words">
            {horaDaVisita(achado.em)} · {achado.texto}
          </p>
          <Fotos caminhos={fotosDoItem(achado)} titulo={achado.texto} />
        </div>
      ))}
      <div className="flex flex-wrap gap-2">
        {respondendo && !observacoes.length && (
          <Botao {...outro} onClick={() => gestos.aoResponderOcorrencia('nao')}>
            Não houve
          </Botao>
        )}
        {respondendo && observacoes.length > 0 && (
          <Botao {...outro} onClick={() => gestos.aoResponderOcorrencia('sim')}>
            São só estas
          </Botao>
        )}
        <Botao {...outro} onClick={() => gestos.aoRegistrarOcorrencia(respondendo)}>
          Registrar ocorrência
        </Botao>
      </div>
    </section>
  )
}

/**
 * An empty list yields false, which React does not draw, so no empty box takes up space in the
 * column. The path is the key and must not repeat within a list.
 */
const Fotos = ({ caminhos, titulo }: { caminhos: readonly string[]; titulo: string }) =>
  caminhos.length > 0 && (
    <div className="flex flex-wrap gap-2">
      {caminhos.map((caminho, i) => (
        <FotoGuardada key={caminho} caminho={caminho} alt={`${titulo}: foto ${i + 1}`} className="size-16" />
      ))}
    </div>
  )

function Passos(props: Props) {
  const { visita, dentro, ocupado, permanenciaMinMin } = props
  // Leaving the fence locks the steps without hiding them, and coming back unlocks them.
  const podeFazer = visitaEmCurso(visita) && dentro
  // Undefined when nothing is missing, and then no step is highlighted.
  const falta = faltasDaVisita(visita)[0]
  // Any step being saved disables them all, but only the one with the same name shows as busy:
  // 'o1' locks every button and marks the second obligation. The names here must match those the
  // parent puts in `ocupado`.
  const comum = (oQue: string) => ({ disabled: !podeFazer || !!ocupado, ocupado: ocupado === oQue })
  // A visit without a checklist gets no button for it. With one, its own `disabled` comes after
  // the spread of `comum` and overrides it, so a finished checklist cannot be opened again, while
  // photos, summary and signature can be redone.
  const { checklist, assinaturaResponsavel: assinatura, resumo } = visita
  // Keeps the highlight on a single obligation: with the first done and two pending this is 1, and
  // only the second stands out. With all done it is -1, which matches no position.
  const primeiraFoto = visita.obrigacoes.findIndex(({ feitaEm }) => !ehInstanteValido(feitaEm))
  return (
    <div className="flex flex-col gap-2">
      {visitaEmCurso(visita) && !dentro && (
        <p className="text-sm text-amber-800">Volte para dentro da cerca do posto para registrar os passos.</p>
      )}
      {visitaEmCurso(visita) && permanenciaMinMin !== null && (
        <p className="text-sm text-slate-600">Fique pelo menos {permanenciaMinMin} min neste posto.</p>
      )}
      {visita.obrigacoes.map((obrigacao, i) => {
        // Counted apart from `feitaEm`: photos may be listed under an obligation whose time is not
        // valid, and it still shows as not done.
        const fotos = fotosDoItem(obrigacao)
        return (
          <div key={i} className="flex flex-col gap-2">
            <BotaoDoPasso
              {...comum(`o${i}`)}
              icone={<Camera aria-hidden size={22} />}
              feito={ehInstanteValido(obrigacao.feitaEm)}
              destaque={falta?.tipo === 'obrigacao' && i === primeiraFoto}
              apoio={fotos.length > 0 && pluralizar(fotos.length, 'foto', 'fotos')}
              onClick={() => props.aoFotografar(i)}
            >
              {obrigacao.nome || 'Foto'}
            </BotaoDoPasso>
            <Fotos caminhos={fotos} titulo={obrigacao.nome} />
          </div>
        )
      })}
      {checklist && (
        <BotaoDoPasso
          {...comum('checklist')}
          disabled={!podeFazer || !!ocupado || checklistFeito(visita)}
          icone={<ClipboardCheck aria-hidden size={22} />}
          feito={checklistFeito(visita)}
          destaque={falta?.tipo === 'checklist'}
          apoio={typeof checklist.pct === 'number' && `${checklist.pct}% de conformidade`}
          onClick={props.aoAbrirChecklist}
        >
          {checklist.nome || 'Checklist da visita'}
        </BotaoDoPasso>
      )}
      <Ocorrencias {...props} podeFazer={podeFazer} />
      <BotaoDoPasso
        {...comum('resumo')}
        icone={<ScrollText aria-hidden size={22} />}
        feito={!!resumo?.trim()}
        destaque={falta?.tipo === 'resumo'}
        apoio={resumo?.trim() && <span className="line-clamp-2">{resumo}</span>}
        onClick={props.aoResumir}
      >
        Resumo da visita
      </BotaoDoPasso>
      <BotaoDoPasso
        {...comum('assinatura')}
        icone={<PenLine aria-hidden size={22} />}
        feito={assinaturaFeita(visita)}
        destaque={falta?.tipo === 'assinatura'}
        apoio={assinatura && [assinatura.nome, assinatura.cargo].filter(Boolean).join(' · ')}
        onClick={props.aoAssinar}
      >
        Assinatura do responsável
      </BotaoDoPasso>
    </div>
  )
}

/**
 * The header is always there and the rest depends on `aberto`. The buttons to start and to go
 * appear while the visit is neither in course nor complete, and the first reads "Retomar a visita"
 * if there was an arrival before. `rodape` needs the card open and the visit complete.
 */
export function PostoDaRota(props: Props) {
  const { parada, visita, dentro, distanciaM, aberto, aoAbrir, ocupado, rodape } = props
  const { postoNome, clienteNome, ordem } = parada
  const { tom, texto } = situacaoDe(visita)
  const completa = visitaCompleta(visita)
  const emCurso = visitaEmCurso(visita)
  // Worked out on each render but shown only after an arrival and before completion, so a post not
  // yet visited does not list everything as missing.
  const faltas = textoDasFaltas(faltasDaVisita(visita))
  return (
    <article aria-label={postoNome} className="cartao flex flex-col gap-3">
      <button
        type="button"
        aria-expanded={aberto}
        onClick={aoAbrir}
        className="-m-2 flex items-center gap-3 rounded-lg p-2 text-left hover:bg-slate-50"
      >
        <span className="grid size-8 shrink-0 place-items-center rounded-full bg-slate-100 text-sm font-semibold tabular-nums">
          {ordem}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-slate-900">{postoNome}</span>
          <span className="block text-sm text-slate-600">
            {[clienteNome, dentro ? 'você está aqui' : distanciaM !== null && `a ${formatarDistancia(distanciaM)}`]
              .filter(Boolean)
              .join(' · ')}
          </span>
          <Selo tom={tom}>{texto}</Selo>
        </span>
        <ChevronDown aria-hidden size={18} className={juntarClasses('shrink-0', aberto && 'rotate-180')} />
      </button>
      {aberto && (
        <>
          {!emCurso && !completa && (
            <div className="flex flex-wrap gap-2">
              <Botao
                className="min-h-12 flex-1"
                variante={dentro ? 'primario' : 'secundario'}
                icone={<Play aria-hidden size={18} />}
                disabled={!!ocupado}
                onClick={props.aoIniciar}
              >
                {visita.chegadaEm ? 'Retomar a visita' : 'Iniciar a visita'}
              </Botao>
              <Botao
                className="min-h-12 flex-1"
                variante={dentro ? 'secundario' : 'primario'}
                icone={<Navigation aria-hidden size={18} />}
                onClick={props.aoIr}
              >
                Ir até o posto
              </Botao>
            </div>
          )}
          {visita.chegadaEm && !completa && <p className="text-sm text-slate-700">Falta: {faltas}.</p>}
          {visita.chegadaEm && <Passos {...props} />}
          {completa && rodape}
        </>
      )}
    </article>
  )
}
