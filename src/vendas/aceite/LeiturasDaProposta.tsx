/*
 * Shows how the client read the presentation: total time, a bar for each slide and the latest
 * openings. Slide names are rebuilt from the paper that was sent, and their count tells
 * `resumirLeituras` how many slides to add up. The readings come from a collection query filtered
 * by proposal. Both results are memoised, and the name list has to stay the same array between
 * renders for the summary to be reused.
 */
import { limitar, onde } from '@nuvem/cliente/banco'
import { Monitor, Smartphone, Tablet } from 'lucide-react'
import { useMemo } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { duracaoEmSegundos } from '@/rondas/cliente/tempos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { montarContextoDoDeck } from '../apresentacao/contexto'
import { lerDeck } from '../apresentacao/deck'
import { titulosDosSlides } from '../apresentacao/slidesDoDeck'
import { layoutsPorId } from '../layouts/catalogo'
import { composicaoDoDocumento } from '../propostas/dadosDoDocumento'
import { lerPapelEnviado } from '../propostas/papelEnviado'
import type { MarcaDaProposta, PapelEnviado } from '../propostas/tipos'
import { resumirLeituras } from './resumoDasLeituras'

/**
 * The figures on screen are summed from the fetched readings, so they cover at most this many.
 */
const MAXIMO_DE_LEITURAS = 300
/**
 * Limits the list only, not the sums: with 11 openings, 8 are listed and the last line says "… e
 * mais 3."
 */
const A_VISTA = 8
/**
 * A device that has no entry here, an empty one included, is drawn with the Monitor icon.
 */
const ICONES: Readonly<Record<string, typeof Monitor>> = { celular: Smartphone, tablet: Tablet }

interface Props {
  propostaId: string
  papelEnviado: PapelEnviado | undefined
  marca: MarcaDaProposta
}

/**
 * Rounds to the nearest second before formatting: 1,499 ms counts as 1 and 1,500 ms as 2.
 */
const duracao = (ms: number): string => duracaoEmSegundos(Math.round(ms / 1_000))

/** Sem os nomes, a leitura ainda se mostra. */
function nomesDosSlides(papelEnviado: Props['papelEnviado'], marca: MarcaDaProposta): string[] {
  try {
    const papel = lerPapelEnviado(papelEnviado)
    const deck = lerDeck(papelEnviado?.apresentacao)
    // An empty list is a valid answer: slides are then labelled by position and the "mais tempo
    // em" part is left out.
    if (!papel || !deck) return []
    return titulosDosSlides(
      montarContextoDoDeck(deck, { ...composicaoDoDocumento(papel.d, papel.r, marca), corDaEmpresa: marca.cor }),
      layoutsPorId,
    )
  } catch (erro) {
    // Rebuilding the deck may throw on data it cannot read. The names are secondary, so the
    // failure goes to the console and the reading times are still shown.
    console.warn('leituras: nomes dos slides', erro)
    return []
  }
}

export function LeiturasDaProposta({ propostaId, papelEnviado, marca }: Props) {
  const { data, carregando, erro } = useCollection(
    'propostas_leituras',
    onde('propostaId', '==', propostaId),
    limitar(MAXIMO_DE_LEITURAS),
  )
  const { empresa, cor, sublinha } = marca
  // The memo depends on the three fields and not on `marca` itself, so a parent that passes a new
  // object with the same values does not cause the deck to be rebuilt.
  const nomes = useMemo(
    () => nomesDosSlides(papelEnviado, { empresa, cor, sublinha }),
    [papelEnviado, empresa, cor, sublinha],
  )
  const enviadaEm = papelEnviado?.em
  // `enviadaEm` separates readings of an earlier send: they still count in the total and in the
  // openings, but not in the time per slide, since their slides may have been others. With nothing
  // read, `maisLido` is -1, which finds no name.
  const { aberturas, totalMs, porSlide, maisLido } = useMemo(
    () => resumirLeituras(data, nomes.length, enviadaEm),
    [data, nomes, enviadaEm],
  )
  // The early returns come after the hooks, because React needs the same hooks to run on every
  // render.
  if (carregando) return null
  if (erro) return <Aviso>{mensagemDeErro(erro, 'ler as aberturas do link')}</Aviso>

  // The longest slide sets the full bar: with times of 5,000 and 2,000 ms the widths are 100% and
  // 40%. The floor of 1 avoids dividing by zero when no slide has any time.
  const maior = Math.max(1, ...porSlide)
  return (
    <section className="flex flex-col gap-3 text-sm text-slate-700">
      <h3 className="font-semibold text-slate-900">Como o cliente leu a apresentação</h3>
      {aberturas.length === 0 ? (
        <p>Ainda ninguém abriu a apresentação pelo link. Quem abrir só o PDF não aparece aqui.</p>
      ) : (
        <>
          <p>
            {pluralizar(aberturas.length, 'abertura', 'aberturas')} · {duracao(totalMs)} de leitura
            {nomes[maisLido] && (
              <>
                {' · mais tempo em '}
                <b className="text-slate-900">{nomes[maisLido]}</b>
              </>
            )}
          </p>
          <ol className="grid gap-x-6 gap-y-1.5 sm:grid-cols-2">
            {porSlide.map((ms, i) => {
              // Index 2 without a name becomes "Slide 3", counting from one as the visible
              // numbering does.
              const nome = nomes[i] ?? `Slide ${i + 1}`
              return (
                <li key={i} className="grid grid-cols-[minmax(0,1fr)_5rem_4.5rem] items-center gap-2">
                  <span className="truncate" title={nome}>
                    {i + 1}. {nome}
                  </span>
                  <span className="h-1.5 rounded-full bg-slate-100">
                    <span
                      className="block h-full rounded-full bg-marca-600"
                      style={{ width: `${Math.round((ms * 100) / maior)}%` }}
                    />
                  </span>
                  <span className="text-right tabular-nums">{ms ? duracao(ms) : '—'}</span>
                </li>
              )
            })}
          </ol>
          <ul className="flex flex-col gap-1 border-t border-slate-200 pt-3">
            {aberturas.slice(0, A_VISTA).map(({ id, inicioEm, aparelho = '', totalMs: lido }) => {
              // `aparelho` defaults to an empty string in the destructuring, so a reading without
              // one can still be looked up here and gets its own wording in the text.
              const Icone = ICONES[aparelho] ?? Monitor
              return (
                <li key={id} className="flex items-center gap-2">
                  <Icone aria-hidden size={16} className="shrink-0 text-slate-500" />
                  {dataHoraBr(inicioEm)} · {aparelho || 'aparelho desconhecido'} · {duracao(lido)}
                </li>
              )
            })}
            {aberturas.length > A_VISTA && <li>… e mais {aberturas.length - A_VISTA}.</li>}
          </ul>
        </>
      )}
    </section>
  )
}
