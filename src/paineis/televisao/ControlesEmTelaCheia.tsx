/*
 * Floats the playback buttons over the panel in full screen and fades them out after four seconds
 * without a gesture. The hook listens on the whole window, so movement anywhere brings them back.
 * The buttons hold no playback state; they call what the parent hands in.
 */
import { ArrowLeft, ChevronLeft, ChevronRight, Minimize, Pause, Play } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'

const SEM_NINGUEM_MS = 4_000
const GESTOS = ['mousemove', 'touchstart', 'keydown']

/** Se alguém mexeu na televisão há pouco. */
function useAlguemAqui(): boolean {
  // Starts visible, so whoever has just entered full screen sees how to leave.
  const [alguem, setAlguem] = useState(true)
  useEffect(() => {
    let relogio: ReturnType<typeof setTimeout>
    // Each gesture cancels the pending countdown and starts a new one: moves at 0 s and 3 s hide
    // the controls at 7 s, not at 4 s.
    const chegou = () => {
      setAlguem(true)
      clearTimeout(relogio)
      relogio = setTimeout(() => setAlguem(false), SEM_NINGUEM_MS)
    }
    // Starts the countdown on mount; without this call the controls would stay up until the first
    // gesture.
    chegou()
    for (const gesto of GESTOS) window.addEventListener(gesto, chegou, { passive: true })
    // Clears the timer too, or it would still fire after the component has gone.
    return () => {
      clearTimeout(relogio)
      for (const gesto of GESTOS) window.removeEventListener(gesto, chegou)
    }
  }, [])
  return alguem
}

const Controle = ({ nome, icone, aoClicar }: { nome: string; icone: ReactNode; aoClicar: () => void }) => (
  <button
    type="button"
    title={nome}
    aria-label={nome}
    onClick={aoClicar}
    className="alvo-quadrado inline-flex items-center justify-center rounded-full p-2 hover:bg-(--tv-trilho) [&_svg]:size-5"
  >
    {icone}
  </button>
)

interface Props {
  /** Ausente com uma tela só. */
  rodizio?: { pausado: boolean; alternar: () => void; andar: (passo: 1 | -1) => void }
  aoSair: () => void
  aoVoltar: () => void
}

export function ControlesEmTelaCheia({ rodizio, aoSair, aoVoltar }: Props) {
  // While hidden, the controls stay mounted but let clicks through to the panel beneath.
  const alguem = useAlguemAqui()
  return (
    <div
      className={juntarClasses(
        'fixed right-4 bottom-4 z-10 flex gap-1 rounded-full border border-(--tv-borda) bg-(--tv-cartao) p-1 text-(--tv-texto) transition-opacity',
        !alguem && 'pointer-events-none opacity-0',
      )}
    >
      {rodizio && (
        <>
          <Controle nome="Tela anterior" icone={<ChevronLeft />} aoClicar={() => rodizio.andar(-1)} />
          <Controle
            nome={rodizio.pausado ? 'Continuar' : 'Pausar'}
            icone={rodizio.pausado ? <Play /> : <Pause />}
            aoClicar={rodizio.alternar}
          />
          <Controle nome="Próxima tela" icone={<ChevronRight />} aoClicar={() => rodizio.andar(1)} />
        </>
      )}
      <Controle nome="Sair da tela cheia" icone={<Minimize />} aoClicar={aoSair} />
      <Controle nome="Voltar ao painel" icone={<ArrowLeft />} aoClicar={aoVoltar} />
    </div>
  )
}
