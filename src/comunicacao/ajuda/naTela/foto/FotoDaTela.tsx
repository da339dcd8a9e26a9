/*
 * Shows the photo of a screen inside an article, with a frame and a labelled arrow over the place
 * to click or look at. An effect asks carregarRetrato for the photo's data, and the result lands
 * in one of two states, found or failed; with neither, a placeholder is drawn. The mark is placed
 * in percentages of the photo, so it keeps its place at whatever width the photo is shown.
 */
import { ArrowDown, ArrowRight, ArrowUp, type LucideIcon } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { FotoDoPasso } from '@/data/salas/artigo'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { carregarRetrato, type RetratoAchado } from './carregarRetrato'
import { ehDeComputador, type LadoDaEtiqueta, marcaSobreAFoto } from './retratoDaTela'

/**
 * Keyed by the side the label is on, so the arrow points the opposite way: a label on the left has
 * an arrow to the right.
 */
const SETAS: Record<LadoDaEtiqueta, LucideIcon> = { esquerda: ArrowRight, acima: ArrowDown, abaixo: ArrowUp }
/**
 * The translate centres the label on the point computed for it. Above the frame the column is
 * reversed, which puts the arrow under the text, next to the frame.
 */
const ENCAIXES: Record<LadoDaEtiqueta, string> = {
  esquerda: '-translate-y-1/2',
  acima: '-translate-x-1/2 flex-col-reverse',
  abaixo: '-translate-x-1/2 flex-col',
}

function larguraMaxima(deComputador: boolean, compacto: boolean): string {
  if (deComputador) return compacto ? 'max-w-[24rem]' : 'max-w-[36rem]'
  return compacto ? 'max-w-[11rem]' : 'max-w-[15rem]'
}

/**
 * Draws nothing when the photo has neither `botao` nor `realce`. It is hidden from screen readers,
 * which get the image's alternative text instead.
 */
function Marca({ retrato }: Pick<RetratoAchado, 'retrato'>) {
  const marca = marcaSobreAFoto(retrato)
  if (!marca) return null
  const { moldura, lado, etiqueta, texto } = marca
  const Seta = SETAS[lado]
  return (
    <span aria-hidden>
      <span className="absolute rounded-md border-3 border-amber-500" style={moldura} />
      <span
        className={juntarClasses(
          'absolute flex items-center gap-0.5 text-xs leading-4 font-semibold whitespace-nowrap',
          ENCAIXES[lado],
        )}
        style={etiqueta}
      >
        {lado !== 'esquerda' && <Seta size={16} strokeWidth={3} className="text-amber-600" />}
        <span className="rounded-full bg-amber-400 px-2 py-0.5 text-slate-900 shadow-sm">{texto}</span>
        {lado === 'esquerda' && <Seta size={16} strokeWidth={3} className="text-amber-600" />}
      </span>
    </span>
  )
}

/** A tela de verdade, com uma seta para onde se clica ou se olha. */
export function FotoDaTela({ foto: { tela, legenda }, compacto = false }: { foto: FotoDoPasso; compacto?: boolean }) {
  // Only there to run the effect again. A failed index request is not kept by carregarRetrato, so
  // a new attempt makes a new request.
  const [tentativa, setTentativa] = useState(0)
  const [achado, setAchado] = useState<RetratoAchado | null>(null)
  const [erro, setErro] = useState<string | null>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa carrega de novo
  useEffect(() => {
    // Turned off by the cleanup, so a slow answer for an earlier screen or attempt cannot
    // overwrite the current one.
    let vale = true
    // Cleared first, so the previous photo does not stay under the new caption while loading.
    setAchado(null)
    setErro(null)
    carregarRetrato(tela).then(
      chegou => vale && setAchado(chegou),
      (falha: unknown) => vale && setErro(falha instanceof Error ? falha.message : String(falha)),
    )
    return () => {
      vale = false
    }
  }, [tela, tentativa])

  if (erro)
    return (
      <p className="mt-2 text-sm text-slate-600">
        Não consegui carregar a foto da tela ({erro}).{' '}
        <Botao variante="escritorio" onClick={() => setTentativa(n => n + 1)}>
          Tentar de novo
        </Botao>
      </p>
    )
  // The photo's shape is not known yet, so the placeholder takes the phone width.
  if (!achado)
    return (
      <span
        aria-hidden
        className={juntarClasses(
          'mt-2 block aspect-[9/16] w-full animate-pulse rounded-md bg-slate-200',
          larguraMaxima(false, compacto),
        )}
      />
    )
  const { retrato, endereco } = achado
  return (
    <figure className={juntarClasses('mt-2 w-full', larguraMaxima(ehDeComputador(retrato), compacto))}>
      <span className="relative block overflow-hidden rounded-md border border-slate-200">
        <img
          src={endereco}
          alt={legenda || 'Tela do sistema neste passo'}
          width={retrato.largura}
          height={retrato.altura}
          loading="lazy"
          className="block h-auto w-full"
        />
        <Marca retrato={retrato} />
      </span>
      {legenda && <figcaption className="mt-1 text-xs text-slate-600">{legenda}</figcaption>}
    </figure>
  )
}
