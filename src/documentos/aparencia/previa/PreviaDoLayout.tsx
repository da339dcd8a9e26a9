/*
 * Shows a live preview of the layout being edited and prints a test sheet with it. The middle of
 * the page is either the real paper filled with invented data, where the report has one, or one of
 * the generic samples. The chosen middle is local state, and the HTML is rebuilt from it and from
 * the unsaved layout and texts in the props.
 */
import { Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { abrirPapel } from '@/data/papel/abrir'
import { comCorpoProvisorio } from '@/data/papel/corpo'
import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { comLayoutProvisorio, type MarcaDoPapel } from '@/data/papel/layouts'
import { QuadroDoPapel } from '@/data/papel/QuadroDoPapel'
import { comTextosProvisorios } from '@/data/papel/textosDosPapeis'
import { useToast } from '@/data/ui/avisos/toasts'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { MudancaDosTextos } from '../textos/salvarTextosDoPapel'
import { exemploDoPapel } from './papeisComExemplo'
import {
  exemploSeguro,
  FORMATOS_DO_EXEMPLO,
  type FormatoDoExemplo,
  papelDeExemplo,
  SELO_DO_EXEMPLO,
} from './papelDeExemplo'

/**
 * as const keeps valor as the literal 'de-verdade', which the type of miolo needs when this joins
 * the other options.
 */
const DE_VERDADE = {
  valor: 'de-verdade',
  rotulo: 'Este papel',
  titulo: 'O próprio papel, com dados inventados',
} as const

interface Props {
  relatorio: string
  /** O miolo com que a prévia começa. */
  formato: FormatoDoExemplo
  titulo: string
  marca: MarcaDoPapel
  layout: DesenhoDoLayout | null
  /** Os textos como estão sendo escritos. */
  textos: MudancaDosTextos
}

export function PreviaDoLayout({ relatorio, formato, titulo, marca, layout, textos }: Props) {
  const notify = useToast()
  // Null when the report has no paper of its own to show; the extra option is then left out of the
  // selector.
  const montarDeVerdade = useMemo(() => exemploDoPapel(relatorio), [relatorio])
  // formato and montarDeVerdade count just for the first render; later prop changes do not move
  // the selection.
  const [miolo, setMiolo] = useState<FormatoDoExemplo | 'de-verdade'>(montarDeVerdade ? 'de-verdade' : formato)
  const html = useMemo(() => {
    // The generic samples take the layout as an argument, so they need none of the provisional
    // wrappers.
    if (miolo !== 'de-verdade') return papelDeExemplo({ relatorio, formato: miolo, titulo, marca, layout })
    // montarDeVerdade receives nothing but the brand, so the unsaved layout, texts and body reach
    // it through the three nested wrappers. The builder has to run inside the innermost one;
    // called outside, it would not get the drafts. A throw anywhere within becomes an error page
    // in the frame.
    return exemploSeguro(() =>
      comLayoutProvisorio(relatorio, layout, () =>
        comTextosProvisorios(relatorio, textos.textos, () =>
          comCorpoProvisorio(relatorio, textos.corpo, () => montarDeVerdade?.(marca)),
        ),
      ),
    )
  }, [relatorio, miolo, titulo, marca, layout, textos.textos, textos.corpo, montarDeVerdade])

  // Prints a generic sample even while the real paper is on screen: 'de-verdade' falls back to the
  // format from the props.
  function imprimir() {
    const folha = papelDeExemplo({
      relatorio,
      formato: miolo === 'de-verdade' ? formato : miolo,
      titulo,
      marca,
      layout,
      numero: 'Folha de teste',
      selo: SELO_DO_EXEMPLO,
      tituloJanela: `Teste de layout — ${titulo}`,
    })
    // A truthy result is the problem in words, ready for the toast.
    const problema = abrirPapel(folha, 'a folha de teste')
    if (problema) notify(problema, 'error')
  }

  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-3">
        <Segmentos
          rotulo="Miolo de exemplo"
          valor={miolo}
          opcoes={montarDeVerdade ? [DE_VERDADE, ...FORMATOS_DO_EXEMPLO] : FORMATOS_DO_EXEMPLO}
          aoMudar={setMiolo}
        />
        <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
          Imprimir uma folha de teste
        </Botao>
      </div>
      <p className="text-sm text-slate-600">
        O cabeçalho, o rodapé e o estilo são os seus, iguais ao que sai na impressora. O miolo é de exemplo.
      </p>
      <QuadroDoPapel
        titulo="Prévia do papel"
        html={html}
        className="h-[900px] max-h-[85dvh] w-full max-w-[860px] rounded-lg border border-slate-200 bg-slate-100"
      />
    </div>
  )
}
