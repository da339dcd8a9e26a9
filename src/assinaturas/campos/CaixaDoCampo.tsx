/*
 * Draws one field over a PDF page and turns pointer and keyboard input into changes to it. The
 * component keeps no copy of the field: it reports a function through aoMudar and is drawn again
 * from the new props. A drag is computed from a snapshot taken at pointer down, while a key press
 * builds on the current field. The label, resize and delete controls appear only on the selected
 * field.
 */
import { Pencil, X } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useRef } from 'react'
import { juntarClasses, primeiroNome } from '@/data/texto/basico'
import { noIntervalo } from '@/data/texto/numeros'
import { SETAS } from '@/data/ui/setas'
import { ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import type { CampoDeAssinatura } from '../tipos'
import {
  caixaEmPixels,
  corDaPessoa,
  type MudancaDoCampo,
  moverCampo,
  redimensionarCampo,
  SEM_PESSOA,
  type TamanhoDaPagina,
} from './gestosDoCampo'
import { ICONES_DOS_CAMPOS } from './icones'

export interface PessoaDoEditor {
  id: string
  nome: string
}

/**
 * aoMudar takes a function instead of a finished field, so whoever owns the list can apply it to
 * the latest value.
 */
export interface AcoesDoCampo {
  aoSelecionar: (id: string) => void
  aoMudar: (id: string, mudar: (campo: CampoDeAssinatura) => CampoDeAssinatura) => void
  aoApagar: (id: string) => void
  aoEditarRotulo: (id: string) => void
}

/**
 * pessoa and posicao are undefined when the field's signer is not in the list; the box then gets
 * the neutral colour.
 */
interface Props extends AcoesDoCampo {
  campo: CampoDeAssinatura
  pagina: TamanhoDaPagina
  selecionado: boolean
  pessoa: PessoaDoEditor | undefined
  posicao: number | undefined
}

/**
 * The pointer position and the field as they were at pointer down. They stay unchanged until the
 * gesture ends.
 */
interface Gesto {
  mudanca: MudancaDoCampo
  x: number
  y: number
  noInicio: CampoDeAssinatura
}

/**
 * Only a text field can show its own label; a null or empty label falls back to the name of the
 * type.
 */
export const nomeDoCampo = ({ tipo, rotulo }: Pick<CampoDeAssinatura, 'tipo' | 'rotulo'>): string =>
  (tipo === 'texto' && rotulo) || ROTULOS_DOS_CAMPOS[tipo]

const APAGAM = new Set(['Delete', 'Backspace'])
const PASSO_PX = 4

const LETRA = { menor: 7, maior: 12 }
const LARGURA_DO_ICONE_PX = 24

/** O texto encolhe até caber: na página do celular, um campo tem menos de cem pontos de largura. */
function tamanhoDaLetra(texto: string, { width, height }: { width: number; height: number }): number {
  const porLetra = (width - LARGURA_DO_ICONE_PX) / texto.length
  // With 20 letters in a box 136 wide and 20 high, each letter has (136 - 24) / 20 = 5.6 pixels,
  // and 5.6 / 0.56 gives size 10, below the height limit of 12. A box narrower than the icon gives
  // a negative number, which is raised to 7, and the text is then truncated.
  return noIntervalo(Math.min(height * 0.6, porLetra / 0.56), LETRA.menor, LETRA.maior)
}

const CANTO =
  'absolute flex size-6 items-center justify-center rounded-full border bg-white shadow-sm after:absolute after:-inset-1.5'

export function CaixaDoCampo({ campo, pagina, selecionado, pessoa, posicao, ...acoes }: Props) {
  const gesto = useRef<Gesto | null>(null)
  const { id, tipo } = campo
  // Position 0 is a valid person, so the test is against undefined and not for a falsy value.
  const cor = posicao === undefined ? SEM_PESSOA : corDaPessoa(posicao)
  const Icone = ICONES_DOS_CAMPOS[tipo]
  const nome = nomeDoCampo(campo)
  const texto = [nome, primeiroNome(pessoa?.nome)].filter(Boolean).join(' · ')
  const lugar = caixaEmPixels(campo, pagina)

  const comecar = (mudanca: MudancaDoCampo) => (evento: PointerEvent<HTMLElement>) => {
    // Only the main button starts a gesture; a right click must not drag the field.
    if (evento.button !== 0) return
    // O dedo que rola a página passa por cima dos campos: só arrasta o que um toque já escolheu.
    if (evento.pointerType === 'touch' && !selecionado) return
    acoes.aoSelecionar(id)
    // With the pointer captured, moves keep reaching this button after the pointer leaves it.
    // Without that, a fast drag would drop the field halfway.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    gesto.current = { mudanca, x: evento.clientX, y: evento.clientY, noInicio: campo }
  }
  const continuar = ({ clientX, clientY }: PointerEvent) => {
    const atual = gesto.current
    if (!atual) return
    const { mudanca, x, y, noInicio } = atual
    // A press without movement is not a change. Once the field has changed, though, coming back to
    // the exact starting point must still be reported, or the field would stay one step away from
    // where it began.
    if (clientX !== x || clientY !== y || campo !== noInicio)
      acoes.aoMudar(id, () => mudanca(noInicio, clientX - x, clientY - y, pagina))
  }
  const acabar = () => {
    gesto.current = null
  }
  const arrastavel = (mudanca: MudancaDoCampo) => ({
    onPointerDown: comecar(mudanca),
    onPointerMove: continuar,
    onPointerUp: acabar,
    onPointerCancel: acabar,
  })

  function aoTeclar(evento: KeyboardEvent) {
    const seta = SETAS[evento.key]
    if (!seta && !APAGAM.has(evento.key)) return
    // Arrows would otherwise scroll the page too. Keys not handled here have already returned, so
    // Tab and Enter keep working.
    evento.preventDefault()
    if (!seta) return acoes.aoApagar(id)
    const [dx, dy] = seta
    const mudanca = evento.shiftKey ? redimensionarCampo : moverCampo
    // Applies to the current field, not to one captured at render, so repeats of a held arrow add
    // up: three presses move it 12 pixels. Shift makes the same arrows resize.
    acoes.aoMudar(id, atual => mudanca(atual, dx * PASSO_PX, dy * PASSO_PX, pagina))
  }

  return (
    <div className={juntarClasses('absolute', selecionado && 'z-2')} style={lugar}>
      <button
        type="button"
        // Quem acabou de o pôr com o teclado continua nele.
        // biome-ignore lint/a11y/noAutofocus: só nasce escolhido o campo que a pessoa acabou de pôr.
        autoFocus={selecionado}
        aria-label={`${nome} de ${pessoa?.nome.trim() || 'pessoa'}`}
        aria-keyshortcuts="Delete ArrowUp ArrowDown ArrowLeft ArrowRight"
        {...arrastavel(moverCampo)}
        onClick={() => acoes.aoSelecionar(id)}
        onKeyDown={aoTeclar}
        className={juntarClasses(
          'flex size-full cursor-move items-center justify-center gap-1 overflow-hidden rounded-xs border-[1.5px] px-1 leading-none font-medium whitespace-nowrap select-none',
          'pointer-coarse:after:absolute pointer-coarse:after:-inset-1.5',
          selecionado ? 'touch-none shadow-lg' : 'touch-manipulation',
        )}
        style={{
          borderColor: cor.borda,
          color: cor.texto,
          background: `linear-gradient(${cor.claro}, ${cor.claro}), rgb(255 255 255 / 86%)`,
          fontSize: tamanhoDaLetra(texto, lugar),
        }}
      >
        <Icone aria-hidden className="size-[1.15em] shrink-0" />
        <span className="truncate">{texto}</span>
      </button>
      {selecionado && (
        <>
          {tipo === 'texto' && (
            <button
              type="button"
              title="Mudar o rótulo"
              aria-label="Mudar o rótulo"
              onClick={() => acoes.aoEditarRotulo(id)}
              className={juntarClasses(CANTO, '-top-7 -left-1 border-slate-300 text-slate-700')}
            >
              <Pencil aria-hidden size={13} />
            </button>
          )}
          <button
            type="button"
            title="Apagar campo"
            aria-label="Apagar campo"
            onClick={() => acoes.aoApagar(id)}
            className={juntarClasses(CANTO, '-top-7 -right-1 border-red-300 text-red-700')}
          >
            <X aria-hidden size={14} />
          </button>
          {/* Com o teclado, redimensiona-se pelo próprio campo. */}
          <button
            type="button"
            tabIndex={-1}
            title="Redimensionar"
            aria-label="Redimensionar"
            {...arrastavel(redimensionarCampo)}
            className="absolute -right-2 -bottom-2 size-4 cursor-nwse-resize touch-none rounded-full border-2 bg-white after:absolute after:-inset-2.5"
            style={{ borderColor: cor.borda }}
          />
        </>
      )}
    </div>
  )
}
