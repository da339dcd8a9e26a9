/*
 * Plays a lesson one step at a time, with buttons for its parts, previous and next controls and
 * optional narration. The current place is not kept in state: it is read from the fragment of the
 * address, and moving means navigating to a new fragment, which comes back as a prop. Showing a
 * step records it as seen, and when the voice finishes a step the lesson moves on by the same
 * route as the next button.
 */
import { CircleCheck, Pause, Volume2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useNavegar } from '@/shell/inicio/navegar'
import { TextoComRotulos } from '../../naTela/TextoComRotulos'
import type { Aula } from '../../tipos'
import { midiaDaAula } from '../midiaDaAula'
import { anotarPasso, lerProgressoDasAulas } from '../progressoDasAulas'
import { andar, escreverLugar, type LugarNaAula, lerLugar } from './lugarNaAula'
import { temVoz, useNarracao } from './narrar'

interface PropsDaAula {
  aula: Aula
  /** O "#parte-passo" do endereço. */
  parteDoEndereco: string
  /** Para praticar: a tela de que a aula fala, ou a entrada do sistema. */
  sistema: string
}

export function AulaNaTela({ aula, parteDoEndereco, sistema }: PropsDaAula) {
  const navegar = useNavegar()
  const [falando, setFalando] = useState(false)
  const lugar = lerLugar(parteDoEndereco, aula)
  // The assertions here rely on the lesson having at least one part and that part at least one
  // step; lerLugar keeps the place within range only under that condition.
  const parte = aula.partes[lugar.parte]!
  const texto = parte.passos[lugar.passo - 1]!
  const midia = midiaDaAula(aula)
  const seguinte = andar(lugar, aula, 1)
  const anterior = andar(lugar, aula, -1)

  const { pasta } = midia
  const daMidia = midia.partes[lugar.parte]!
  const { chave, passos } = daMidia
  // The dependencies are the plain values and not daMidia, because midiaDaAula builds new objects
  // on each render and the effect would then write to storage every time.
  useEffect(() => {
    anotarPasso(pasta, { chave, passos }, lugar.passo)
  }, [pasta, chave, passos, lugar.passo])

  // Replacing the history entry lets the back button leave the lesson instead of retracing its
  // steps, and passing the current search keeps the company in the address.
  const ir = (para: LugarNaAula) =>
    navegar({ search: location.search, hash: escreverLugar(para, aula) }, { replace: true })
  // While falando stays on, the new text of the next step starts the next reading; after the last
  // step the narration switches itself off. Changing step by hand cancels the current reading
  // without triggering a second advance.
  useNarracao(texto, falando, () => (seguinte ? void ir(seguinte) : setFalando(false)))

  // Read afresh on each render, so moving to another step picks up what the previous one recorded.
  const vistas = lerProgressoDasAulas()[pasta] ?? {}
  return (
    <>
      <nav aria-label="Partes da aula">
        <ol className="flex flex-wrap gap-2">
          {aula.partes.map(({ chave, titulo, passos }, i) => (
            <li key={chave}>
              <button
                type="button"
                aria-current={i === lugar.parte ? 'step' : undefined}
                onClick={() => void ir({ parte: i, passo: 1 })}
                className={juntarClasses(
                  'alvo-baixo flex items-center gap-1.5 rounded-full border px-3 text-xs font-medium',
                  i === lugar.parte
                    ? 'border-marca-600 bg-marca-50 text-marca-800'
                    : 'border-slate-300 text-slate-700 hover:bg-slate-50',
                )}
              >
                {vistas[chave]?.feita && vistas[chave].de === passos.length && (
                  <CircleCheck role="img" aria-label="Vista:" size={14} className="text-emerald-600" />
                )}
                {titulo}
              </button>
            </li>
          ))}
        </ol>
      </nav>
      <section aria-live="polite" className="min-h-40">
        <p className="text-sm text-slate-600">
          {parte.titulo} · passo {lugar.passo} de {passos}
        </p>
        <p className="mt-2 text-lg leading-8 text-slate-800">
          <TextoComRotulos texto={texto} />
        </p>
      </section>
      <div className="flex flex-wrap items-center gap-2">
        <Botao variante="secundario" disabled={!anterior} onClick={() => anterior && void ir(anterior)}>
          Anterior
        </Botao>
        <Botao disabled={!seguinte} onClick={() => seguinte && void ir(seguinte)}>
          Próximo
        </Botao>
        {temVoz() && (
          <Botao
            variante="fantasma"
            aria-pressed={falando}
            icone={falando ? <Pause aria-hidden size={16} /> : <Volume2 aria-hidden size={16} />}
            onClick={() => setFalando(!falando)}
          >
            {falando ? 'Parar a narração' : 'Ouvir'}
          </Botao>
        )}
      </div>
      {!seguinte && (
        <p className="rounded-md bg-emerald-50 px-3 py-2 text-slate-700">
          Você chegou ao fim da aula. <LinkDeRota to={sistema}>Fazer agora no sistema</LinkDeRota>
        </p>
      )}
    </>
  )
}
